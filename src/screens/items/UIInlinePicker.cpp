/*
 * Runs two pickers whose choices are all in sight, one for a single text and one for several
 * colours. Both keep the choice in _selected and draw the marks from it. A tap also calls
 * OnSelectionChange, while SetSelectedIndex and SetSelectedColors stay silent.
 */
#include "screens/items/UIInlinePicker.h"

#include "l10n/strings/screens/items.h"
#include "social/FilterTypes.h"
#include "ui/VisualElementExtensions.h"
#include "ui/fields/UIMultiColorPicker.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using FilterTypes::ColorType;

VIEW_CLASS(UIInlinePicker, UIView)
VIEW_CLASS(UIInlineColorPicker, UIView)

void UIInlinePicker::SetTitle(const std::string& title) { _label->SetPrelocalizedText(title); }

void UIInlinePicker::SetChoices(const std::vector<std::string>& texts) {
  _choiceContainer->Clear();
  for (int i = 0; i < std::ssize(texts); ++i) {
    const auto& text = texts[size_t(i)];
    auto choice = UILabel::PreLocalized(i == 0 ? Strings::default_filter.Format(text) : text);
    choice->AddToClassList("pill");
    BindPress(*choice, [this, i] { SetIndex(i); });
    _choiceContainer->Add(std::move(choice));
  }
  // The new pills carry no mark yet, so the kept index is applied again. One beyond the new texts
  // leaves them all unmarked.
  SetSelectedIndex(_selected);
}

void UIInlinePicker::SetSelectedIndex(int index) {
  _selected = index;
  int place = 0;
  for (auto& choice : _choiceContainer->Children()) choice->SetCheckedPseudoState(place++ == _selected);
}

void UIInlinePicker::SetIndex(int index) {
  // With 2 selected, a tap on 2 gives 0 and a tap on 3 gives 3. A tap on 0 while it is selected
  // stays at 0, and still calls back.
  SetSelectedIndex(index == _selected ? 0 : index);
  if (OnSelectionChange) OnSelectionChange(_selected);
}

void UIInlinePicker::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnSelectionChange = nullptr;
}

void UIInlineColorPicker::Bind() {
  for (int i = 0; i < FilterTypes::ColorTypeCount; ++i) {
    auto swatch = UIMultiColorPickerItem::Instantiate(ColorType(i));
    swatch->OnSelection = [this](ColorType color) {
      _selected = Toggled(_selected, color);
      Refresh();
      if (OnSelectionChange) OnSelectionChange(_selected);
    };
    _container->Add(std::move(swatch));
  }
  Refresh();
}

void UIInlineColorPicker::SetSelectedColors(Colors colors) {
  _selected = std::move(colors);
  Refresh();
}

void UIInlineColorPicker::Refresh() {
  // The cast below isn't checked, so the container may hold nothing but the swatches that Bind
  // adds. An empty selection marks the swatch for All.
  for (auto& child : _container->Children()) {
    auto& swatch = static_cast<UIMultiColorPickerItem&>(*child);
    const bool isAll = swatch.Color() == ColorType::All;
    swatch.SetSelected(isAll ? _selected.empty() : std::ranges::count(_selected, swatch.Color()) > 0);
  }
}

void UIInlineColorPicker::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnSelectionChange = nullptr;
}

}  // namespace Vaziza::UI
