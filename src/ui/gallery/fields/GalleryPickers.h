/*
 * A view with three bound pickers and two elements, _choices and _colors, that Bind() fills with
 * views it makes.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIPopupColorPicker;
class UIPopupPicker;

class GalleryPickers : public UIView {
  VIEW(GalleryPickers)

 protected:
  void Bind() override;

 private:
  BIND(UIPopupPicker, _any);
  BIND(UIPopupPicker, _several);
  BIND(UIPopupColorPicker, _color);
  BIND(VisualElement, _choices);
  BIND(VisualElement, _colors);
};

}  // namespace Vaziza::UI
