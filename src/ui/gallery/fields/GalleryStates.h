#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIDropdownField;
class UISwitchToggle;
class UITextField;
class UITextFieldCounter;

// What the user cannot use, or not yet, and what explains itself
class GalleryStates : public UIView {
  VIEW(GalleryStates)

 protected:
  void Bind() override;

 private:
  BIND(UITextField, _tooLong);
  BIND(UITextFieldCounter, _counter);
  BIND(VisualElement, _disabled);
  BIND(UIDropdownField, _dropdown);
  BIND(UISwitchToggle, _on);
  BIND(VisualElement, _explained);
};

}  // namespace Vaziza::UI
