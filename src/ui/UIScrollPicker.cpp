/*
 * A scrolling list in which the item under the middle line is the selected one. Each scroll change
 * goes to UpdateVisibleCells, which scales the cells and passes the middle one to Choose, and
 * Choose reports a new item through OnChange. When scrolling ends, Snap brings the selected item
 * into place. The selection is kept as a display name, so names have to be unique among the items.
 */
#include "ui/UIScrollPicker.h"

#include "app/Taptic.h"
#include "engine/ui/Panel.h"
#include "ui/UICollection.h"
#include "ui/UICollectionCells.h"
#include "ui/UICollectionProvider.h"
#include "ui/UICollectionSection.h"
#include "ui/UILabel.h"
#include "ui/UIScrollView.h"

namespace Vaziza::UI {

VIEW_CLASS(UIScrollPickerCell, UIRecyclableCell)
VIEW_CLASS(UIScrollPicker, UIView)

void UIScrollPickerCell::BindItem(Ref<const IScrollPickerItem> item) {
  // Kept because Choose asks the cell for its item when it reaches the middle.
  _item = std::move(item);
  _label->SetPrelocalizedText(_item->DisplayName());
}

const Ref<UIScrollView>& UIScrollPicker::ScrollView() const { return _section->Collection()->ScrollView(); }

void UIScrollPicker::Bind() {
  auto& scrollView = *ScrollView();
  scrollView.DecelerationRate = 0.97f;
  scrollView.OnScrollEnd = [this] { Snap(); };
  _scrolling = scrollView.RegisterValueChangedCallback([this](Engine::FloatChangeEvent&) {
    UpdateVisibleCells();
    // Cells that just came in may have no layout during the event and are skipped there, so a
    // second pass is scheduled.
    _newCells = Schedule([this] { UpdateVisibleCells(); });  // those that have no place yet
  });
}

void UIScrollPicker::BindItems(std::vector<Ref<const IScrollPickerItem>> items) {
  // Set before the cells are added, since the provider looks items up here by index. Its cast is
  // valid because its first function makes nothing but UIScrollPickerCell.
  _items = std::move(items);
  auto& cells = *_section->Cells();
  cells.SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIView::Instantiate<UIScrollPickerCell>(); },
      [this](UIView& cell, int index) { static_cast<UIScrollPickerCell&>(cell).BindItem(_items[index]); }));
  _section->Collection()->PerformUpdates([&] { cells.AddCells(static_cast<int>(_items.size())); });
}

void UIScrollPicker::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // The exchange clears the waiting index, so it is applied once and a later display doesn't undo
  // the user's scrolling.
  if (const auto index = std::exchange(_scrollToIndex, std::nullopt)) {
    // Cell offsets depend on the layout, which may not be done when the display begins.
    GetPanel()->ValidateLayout();
    ScrollToIndex(*index, false);
  }
  UpdateVisibleCells();
}

void UIScrollPicker::SetItemSelected(const IScrollPickerItem& item, bool animated) {
  // Matches by name, not by identity, so an equal item from another list works; an unknown name
  // changes nothing.
  const auto found =
      std::ranges::find(_items, item.DisplayName(), [](auto& each) { return each->DisplayName(); });
  if (found != _items.end()) SetIndexSelected(static_cast<int>(found - _items.begin()), animated);
}

void UIScrollPicker::SetIndexSelected(int index, bool animated) {
  if (index < 0) return;
  if (IsDisplayed()) ScrollToIndex(index, animated);
  else _scrollToIndex = index;
}

void UIScrollPicker::ScrollToIndex(int index, bool animated) {
  const float offset = _section->Cells()->CellLayout()->GetCellOffset(index);
  // Within half a unit the list counts as in place, so Snap starts no needless scroll.
  if (std::abs(ScrollView()->Value() - offset) > 0.5f) ScrollView()->ScrollToOffset(offset, animated ? 0.3f : 0);
}

void UIScrollPicker::CancelAnimation() { ScrollView()->CancelAnimation(); }

void UIScrollPicker::Snap() {
  const auto found = std::ranges::find(_items, _selected, [](auto& each) { return each->DisplayName(); });
  if (found != _items.end()) ScrollToIndex(static_cast<int>(found - _items.begin()), true);
}

// Items away from the middle are smaller.
void UIScrollPicker::UpdateVisibleCells() {
  const float center = Layout().height / 2;
  // A copy, because Choose calls OnChange, and a handler that changes the list would otherwise
  // disturb the loop.
  for (auto& info : std::vector(_section->Cells()->VisibleCells())) {
    auto& cell = static_cast<UIScrollPickerCell&>(*info.Cell);
    const Rect place = WorldToLocal(cell.WorldBound());
    // Skips cells without a usable layout. The negated test of center also catches not-a-number
    // and prevents a division by zero below.
    if (!std::isfinite(place.y + place.height) || place.height <= 0 || !(center > 0)) continue;
    const bool isSelected = place.y <= center && place.Max().y >= center;
    cell.SetCheckedPseudoState(isSelected);
    if (isSelected) Choose(cell);
    const float distance = std::abs(center - place.Center().y) / center;
    // With a height of 200, a cell centred at 40 is 0.6 away from the middle at 100 and gets scale
    // 0.4, or MinScale if that is larger.
    const float scale = isSelected ? 1 : std::max(MinScale, 1 - distance);
    cell.Content().Style().SetScale(Engine::Scale(Vector2{scale, scale}));
  }
}

void UIScrollPicker::Choose(const UIScrollPickerCell& cell) {
  const auto item = cell.Item();
  // A cell that stays in the middle through many scroll events is reported once. The first pass on
  // display goes through here too, so OnChange can come without any touch.
  if (!item || _selected == item->DisplayName()) return;
  // Stored before OnChange runs, so a handler that leads back here with the same item stops at the
  // check above.
  _selected = item->DisplayName();
  Taptic::PlayHapticFeedback(HapticFeedbackType::Selection);
  if (OnChange) OnChange(*item);
}

}  // namespace Vaziza::UI
