#pragma once
#include "ui/UIView.h"

namespace Vaziza::FilterTypes {
enum class ColorType : int32_t;
}

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;

// In the order of choice; All stands alone, and is at first.
using ColorSelection = std::vector<FilterTypes::ColorType>;
// With the colour, or without it if it was there. At most three are chosen; none of them stands for all.
ColorSelection Toggled(ColorSelection selection, FilterTypes::ColorType color);

// Filters items by their colours: shows those that are chosen, and opens a page to choose others.
class UIMultiColorPicker : public UIView {
  VIEW(UIMultiColorPicker)

 public:
  std::function<void(const ColorSelection&)> OnColorSelection;  // the user has applied one
  Weak<VisualElement> PresentationParent;                       // that the page opens in

  const ColorSelection& SelectedColors() const { return _selectedColors; }
  void ClearFilter();

 protected:
  void Bind() override;

 private:
  void OnPress();
  void OnSelection(const ColorSelection& selection);
  void UpdateUI();

  BIND(UIButton, _button);
  BIND(UILabel, _label);
  BIND(VisualElement, _container);
  ColorSelection _selectedColors{FilterTypes::ColorType{}};
};

class UIMultiColorPickerItem : public UIView {
  VIEW(UIMultiColorPickerItem)

 public:
  static Ref<UIMultiColorPickerItem> Instantiate(FilterTypes::ColorType color);

  std::function<void(FilterTypes::ColorType)> OnSelection;
  FilterTypes::ColorType Color() const { return _color; }
  void SetSelected(bool selected) { SetCheckedPseudoState(selected); }

 private:
  BIND(UIImage, _image);
  FilterTypes::ColorType _color{};
};

// The page with all colours; up to three can be chosen.
class UIMultiColorPickerSetColors : public UIView {
  VIEW(UIMultiColorPickerSetColors)

 public:
  static Ref<UIMultiColorPickerSetColors> Instantiate(ColorSelection selection);

  std::function<void(const ColorSelection&)> OnSelectionChange;  // when it is applied
  void OnColorSelection(FilterTypes::ColorType color);

 private:
  void UpdateSelection();

  BIND(VisualElement, _container);
  BIND(UIButton, _applyButton);
  ColorSelection _selectedColors;
};

}  // namespace Vaziza::UI
