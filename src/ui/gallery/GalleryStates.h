#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIDropdownField;
class UISwitchToggle;
class UITextField;

// What the user cannot use, and a text that is too long
class GalleryStates : public UIView {
  VIEW(GalleryStates)

 protected:
  void Bind() override;

 private:
  BIND(UITextField, _tooLong);
  BIND(VisualElement, _disabled);
  BIND(UIDropdownField, _dropdown);
  BIND(UISwitchToggle, _on);
};

}  // namespace Vaziza::UI
