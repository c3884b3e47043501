/*
 * A view with a dropdown and an element that Bind() fills with picker pages.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIDropdownField;

class GalleryChoices : public UIView {
  VIEW(GalleryChoices)

 protected:
  void Bind() override;

 private:
  BIND(UIDropdownField, _dropdown);
  BIND(VisualElement, _pages);
};

}  // namespace Vaziza::UI
