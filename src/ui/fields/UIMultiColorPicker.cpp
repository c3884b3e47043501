/*
 * Shows the chosen colours in a row and lets a popover page change them. The page works on its own
 * copy of the selection: each press goes from an item through OnColorSelection to Toggled, and the
 * row learns of it only when the apply button calls OnSelectionChange. The row then stores the
 * selection, redraws and tells its owner.
 */
#include "ui/fields/UIMultiColorPicker.h"

#include "commands/PopupCommands.h"
#include "l10n/strings/ui/fields.h"
#include "social/FilterTypes.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

using FilterTypes::ColorType;

VIEW_CLASS(UIMultiColorPicker, UIView)
VIEW_CLASS(UIMultiColorPickerItem, UIView)
VIEW_CLASS(UIMultiColorPickerSetColors, UIView)

// --- The row

void UIMultiColorPicker::Bind() {
  _label->SetText(Strings::color);
  BindPress(*_button, [this] { OnPress(); });
  UpdateUI();
}

// Doesn't call OnColorSelection, unlike a selection that comes from the page.
void UIMultiColorPicker::ClearFilter() {
  _selectedColors = {ColorType::All};
  UpdateUI();
}

void UIMultiColorPicker::OnSelection(const ColorSelection& selection) {
  _selectedColors = selection;
  UpdateUI();
  if (OnColorSelection) OnColorSelection(_selectedColors);
}

void UIMultiColorPicker::UpdateUI() {
  const bool isFiltered = std::ranges::count(_selectedColors, ColorType::All) == 0;
  _label->SetDisplay(!isFiltered);
  _container->SetDisplay(isFiltered);
  // The swatches are rebuilt each time, so they follow the order of the selection and none is left
  // from the last one.
  _container->Clear();
  for (auto color : _selectedColors) {
    auto swatch = Engine::Make<VisualElement>();
    swatch->AddToClassList("multi-color-picker-small-item");
    swatch->Style().SetBackgroundColor(FilterTypes::ToColor(color));
    _container->Add(std::move(swatch));
  }
  SetCheckedPseudoState(isFiltered);
}

void UIMultiColorPicker::OnPress() {
  auto page = UIMultiColorPickerSetColors::Instantiate(_selectedColors);
  // The page is a separate view and may outlast the row that the callback captures.
  page->OnSelectionChange = WhileThere(*this, [this](const ColorSelection& selection) { OnSelection(selection); });
  ScheduleCommand(OpenPopover{
      .View = page, .Origin = Share(), .ParentView = PresentationParent, .Config = PopupConfig::ActionSheet()});
}

// --- The page

Ref<UIMultiColorPickerSetColors> UIMultiColorPickerSetColors::Instantiate(ColorSelection selection) {
  auto page = UIView::Instantiate<UIMultiColorPickerSetColors>();
  page->_selectedColors = std::move(selection);
  // Relies on the values of ColorType running from 0 to ColorTypeCount - 1 without gaps.
  for (int i = 0; i < FilterTypes::ColorTypeCount; ++i) {
    auto item = UIMultiColorPickerItem::Instantiate(static_cast<ColorType>(i));
    // A plain pointer, because the page owns the item and the item owns this callback: a Ref would
    // close a cycle and keep all of them alive.
    item->OnSelection = [page = page.get()](ColorType color) { page->OnColorSelection(color); };
    page->_container->Add(std::move(item));
  }
  page->UpdateSelection();
  BindPress(*page->_applyButton, [page = page.get()] {
    if (page->OnSelectionChange) page->OnSelectionChange(page->_selectedColors);
    ClosePopupOrNavigateBack(*page);
  });
  return page;
}

ColorSelection Toggled(ColorSelection selection, ColorType color) {
  constexpr size_t most = 3;
  std::erase(selection, ColorType::All);
  if (color == ColorType::All) return {};
  // Removal comes before the check of the limit, so taking one of three colours back doesn't cost
  // another. With A, B, C chosen, pressing B gives A, C, while pressing D drops the oldest and
  // gives B, C, D.
  if (std::erase(selection, color) > 0) return selection;
  if (selection.size() >= most) selection.erase(selection.begin());
  selection.push_back(color);
  return selection;
}

void UIMultiColorPickerSetColors::OnColorSelection(ColorType color) {
  _selectedColors = Toggled(std::move(_selectedColors), color);
  // Toggled returns an empty selection for All and for the last colour taken back; both end as All
  // here.
  if (_selectedColors.empty()) _selectedColors.push_back(ColorType::All);
  UpdateSelection();
}

void UIMultiColorPickerSetColors::UpdateSelection() {
  for (auto& child : _container->Children()) {
    // The cast holds because Instantiate adds nothing but these items to the container.
    auto& item = static_cast<UIMultiColorPickerItem&>(*child);
    item.SetSelected(std::ranges::count(_selectedColors, item.Color()) > 0);
  }
}

Ref<UIMultiColorPickerItem> UIMultiColorPickerItem::Instantiate(ColorType color) {
  auto item = UIView::Instantiate<UIMultiColorPickerItem>();
  item->_color = color;
  item->_image->SetDisplay(color == ColorType::All);
  item->Style().SetBackgroundColor(FilterTypes::ToColor(color));
  item->EnableInClassList("multi-color-picker-item--white", color == ColorType::White);
  BindPress(*item, [item = item.get()] {
    if (item->OnSelection) item->OnSelection(item->_color);
  });
  return item;
}

}  // namespace Vaziza::UI
