/*
 * Gives three popup pickers the same title and choices, then sets two of them apart: one takes
 * several choices, one has a color. The list of choices and a set of colors are also placed
 * directly in the view.
 */
#include "ui/gallery/fields/GalleryPickers.h"

#include "social/FilterTypes.h"
#include "ui/fields/UIMultiColorPicker.h"
#include "ui/fields/UIPopupPicker.h"
#include "ui/fields/UIPopupPickerView.h"

namespace Vaziza::UI {

VIEW_CLASS(GalleryPickers, UIView)

void GalleryPickers::Bind() {
  // The list needs one pointer type, so the color picker is cast to its base.
  for (auto* picker : {_any.Get().get(), _several.Get().get(), static_cast<UIPopupPicker*>(_color.Get().get())}) {
    picker->SetTitle("Rarity");
    picker->SetChoiceKeys({"All", "Common", "Uncommon", "Rare", "Legendary"});
  }
  _several->MaxSelectionCount = 3;
  _several->SetSubtitle("Up to three");
  _several->SetValue({1, 3});
  _color->SetIndex(1);
  _color->SetSelectedColor(FilterTypes::ToColor(FilterTypes::ColorType::Orange));

  auto choices = UIView::Instantiate<UIPopupPickerView>();
  // Bound after the picker has its choices and value.
  choices->BindPicker(_several.Get());
  _choices->Add(choices);
  using enum FilterTypes::ColorType;
  _colors->Add(UIMultiColorPickerSetColors::Instantiate({Blue, White}));
}

}  // namespace Vaziza::UI
