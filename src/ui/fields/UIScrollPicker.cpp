/*
 * Runs a wheel of texts on top of a scroll view. A jump waits in _scrollToIndex until the wheel is
 * displayed and long enough; an animated turn scrolls there and keeps its goal in _turnsTo. While
 * it scrolls, UpdateVisibleCells chooses what passes the middle, and at the end Snap settles on a
 * whole item. Both go through Choose, which tells listeners only when the name differs.
 */
#include "ui/fields/UIScrollPicker.h"

#include "device/Taptic.h"
#include "device/gestures/GestureEvents.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UICollectionProvider.h"
#include "ui/lists/UICollectionSection.h"
#include "ui/lists/UIScrollView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIScrollPickerCell, UIRecyclableCell)
VIEW_CLASS(UIScrollPicker, UIView)

void UIScrollPickerCell::BindItem(Ref<const IScrollPickerItem> item) {
  _item = std::move(item);
  _label->SetPrelocalizedText(_item->DisplayName());
}

const Ref<UIScrollView>& UIScrollPicker::ScrollView() const { return _section->Collection()->ScrollView(); }

void UIScrollPicker::Bind() {
  auto& scrollView = *ScrollView();
  scrollView.DecelerationRate = 0.97f;
  scrollView.OnScrollEnd = [this] { Snap(); };
  scrollView.IsScrollWheelEnabled = false;
  RegisterCallback<Engine::WheelEvent>([this](Engine::WheelEvent& wheel) { Turn(wheel); }).Keep();
  RegisterCallback<Engine::KeyDownEvent>([this](Engine::KeyDownEvent& key) { Turn(key); }).Keep();
  RegisterPressCallback(*this, [this](PressEvent& press) {
    for (auto& info : std::vector(_section->Cells()->VisibleCells())) {
      auto& cell = static_cast<UIScrollPickerCell&>(*info.Cell);
      if (cell.WorldBound().Contains(press.Position)) return SetItemSelected(*cell.Item(), true);
    }
  }, PressEffect::NONE);
  // Whoever goes on clicking means each click, and doesn't hold the wheel, which is there at once.
  RegisterCallback<Engine::PointerDownEvent>([this] {
    // Trickling down, this comes before the children get the event, so the jump to the goal is
    // asked for before the press is compared with the bounds of the cells.
    if (!_turnsTo) return;
    CancelAnimation();
    SetIndexSelected(*std::exchange(_turnsTo, std::nullopt), false);
  }, Engine::TrickleDown::TrickleDown).Keep();
  SetFocusable(true);
  // The order matters: KeepSelected requests the chosen item, ScrollToRequested goes there if it
  // can, and UpdateCells leaves the cells alone as long as a request waits.
  _resized = scrollView.OnScrollableSizeChanged.Add([this](float) {
    KeepSelected();
    ScrollToRequested();
    UpdateCells();
  });
  _scrolling = scrollView.RegisterValueChangedCallback([this](auto&) { UpdateCells(); });
}

void UIScrollPicker::BindItems(std::vector<Ref<const IScrollPickerItem>> items) {
  _items = std::move(items);
  auto& cells = *_section->Cells();
  cells.SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIView::Instantiate<UIScrollPickerCell>(); },
      [this](UIView& cell, int index) {
        static_cast<UIScrollPickerCell&>(cell).BindItem(_items[index]);
        UpdateCellsSoon();
      }));
  _section->Collection()->PerformUpdates([&] { cells.AddCells(static_cast<int>(_items.size())); });
}

void UIScrollPicker::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  KeepSelected();
  ScrollToRequested();
  UpdateCells();
}

void UIScrollPicker::SetItemSelected(const IScrollPickerItem& item, bool animated) {
  // Compares names, not pointers, so an equal item from elsewhere will do. Of several with one
  // name the first is found; an unknown name changes nothing.
  const auto found =
      std::ranges::find(_items, item.DisplayName(), [](auto& each) { return each->DisplayName(); });
  if (found != _items.end()) SetIndexSelected(static_cast<int>(found - _items.begin()), animated);
}

void UIScrollPicker::SetIndexSelected(int index, bool animated) {
  if (index < 0) return;
  _scrollToIndex.reset();
  // A turn only starts the scroll here, and the choice follows as cells pass the middle. A wheel
  // that isn't displayed can't turn, so it gets a request instead.
  if (animated && IsDisplayed()) return TurnTo(index);
  _scrollToIndex = index;
  ScrollToRequested();
}

void UIScrollPicker::ScrollToIndex(int index, bool animated) {
  const float offset = _section->Cells()->CellLayout()->GetCellOffset(index);
  // Within half a unit nothing scrolls, so a Snap on a wheel that already rests on its item starts
  // no new movement.
  if (std::abs(ScrollView()->Value() - offset) > 0.5f) ScrollView()->ScrollToOffset(offset, animated ? 0.3f : 0);
}

// Waits until the wheel is there and long enough.
void UIScrollPicker::ScrollToRequested() {
  if (!_scrollToIndex || !IsDisplayed() || _items.empty()) return;
  // An index past the end means the last item: of 10 items, a request for 12 leads to 9.
  const int index = std::min(*_scrollToIndex, static_cast<int>(_items.size()) - 1);
  const float offset = _section->Cells()->CellLayout()->GetCellOffset(index);
  // The request stays if the wheel can't scroll that far yet, say to 400 of 300, and is tried
  // again when the scrollable size changes.
  if (offset > ScrollView()->ScrollableSize() + 0.5f) return;
  // Cleared before the scroll, since UpdateVisibleCells does nothing while a request waits.
  _scrollToIndex.reset();
  ScrollToIndex(index, false);
  Choose(_items[index]);
  UpdateCells();
}

// A list that is laid out anew may move, but only who turns the wheel chooses something else.
void UIScrollPicker::KeepSelected() {
  // A request that waits already outranks the old choice, and a moving wheel must not be pulled
  // back.
  if (_scrollToIndex || ScrollView()->IsScrolling()) return;
  if (const int index = SelectedIndex(); index >= 0) _scrollToIndex = index;
}

void UIScrollPicker::CancelAnimation() { ScrollView()->CancelAnimation(); }

// In a slow frame, the wheel goes further than there are cells yet.
void UIScrollPicker::Snap() {
  // The turn is over, so further steps count from the chosen item again.
  _turnsTo.reset();
  const float height = ItemHeight();
  if (_items.empty() || !(height > 0)) return;
  const int last = static_cast<int>(_items.size()) - 1;
  // With items 40 high, a value of 130 gives 3.25 and thus index 3. The clamp catches a wheel that
  // went past either end.
  const int index = std::clamp(static_cast<int>(std::lround(ScrollView()->Value() / height)), 0, last);
  ScrollToIndex(index, true);
  Choose(_items[index]);
}

float UIScrollPicker::ItemHeight() const {
  // The first cell that is laid out stands for them all, so items have to be equally high.
  for (auto& info : _section->Cells()->VisibleCells()) {
    if (const float height = info.Cell->Layout().height; height > 0) return height;
  }
  return 0;
}

int UIScrollPicker::SelectedIndex() const {
  // Without a choice, _selected equals no name and the result is -1, as it is when a new list
  // lacks the chosen name.
  const auto found = std::ranges::find(_items, _selected, [](auto& each) { return each->DisplayName(); });
  return found == _items.end() ? -1 : static_cast<int>(found - _items.begin());
}

// Each notch leads to the next item, however far it scrolls elsewhere.
void UIScrollPicker::Turn(Engine::WheelEvent& wheel) {
  wheel.StopPropagation();
  // Three parts of 0.4 make 1.2: one step is taken and 0.2 stays for later. The cast cuts towards
  // zero, so it works alike in both directions.
  _notches += wheel.delta.y / wheel.ScrollDeltaPerTick;
  const int steps = static_cast<int>(_notches);
  _notches -= static_cast<float>(steps);
  if (steps != 0) Turn(steps);
}

void UIScrollPicker::Turn(Engine::KeyDownEvent& key) {
  constexpr int page = 5;  // as many as are seen
  const int all = static_cast<int>(_items.size());
  // Home and End ask for as many steps as there are items, which Turn(int) clamps to the first or
  // last.
  const std::pair<Engine::Key, int> ways[] = {{Engine::Key::Up, -1},        {Engine::Key::Down, 1},
                                              {Engine::Key::PageUp, -page}, {Engine::Key::PageDown, page},
                                              {Engine::Key::Home, -all},    {Engine::Key::End, all}};
  const auto way = std::ranges::find(ways, key.key, &std::pair<Engine::Key, int>::first);
  if (way == std::end(ways) || key.modifiers != Engine::Modifiers()) return;
  key.StopPropagation();
  Turn(way->second);
}

void UIScrollPicker::Turn(int steps) {
  // Steps add up from the goal, not from what is passing the middle: on the way to 4, two more
  // presses of Down lead to 6.
  const int from = _turnsTo.value_or(SelectedIndex());
  if (from < 0) return;
  TurnTo(std::clamp(from + steps, 0, static_cast<int>(_items.size()) - 1));
}

void UIScrollPicker::TurnTo(int index) {
  ScrollToIndex(index, true);
  // Kept only if the view scrolls; otherwise no end of a scroll might come to clear it.
  _turnsTo = ScrollView()->IsScrolling() ? std::optional(index) : std::nullopt;
}

void UIScrollPicker::UpdateCells() {
  UpdateVisibleCells();
  UpdateCellsSoon();
}

// New ones have no place yet.
void UIScrollPicker::UpdateCellsSoon() {
  _newCells = Schedule([this] { UpdateVisibleCells(); });
}

// Items away from the middle are smaller.
void UIScrollPicker::UpdateVisibleCells() {
  // Until the request is met, the position says nothing about the choice, and choosing by it would
  // replace what was asked for.
  if (_scrollToIndex) return;
  const bool isTurning = ScrollView()->IsScrolling() || !_selected;
  const float center = Layout().height / 2, height = ItemHeight();
  if (!(center > 0) || !(height > 0)) return;
  const float middle = ScrollView()->Value() / height;
  // Walks a copy, because Choose calls listeners, who may bind other items meanwhile.
  for (auto& info : std::vector(_section->Cells()->VisibleCells())) {
    auto& cell = static_cast<UIScrollPickerCell&>(*info.Cell);
    const float distance = std::abs(static_cast<float>(info.Index) - middle);
    const bool isSelected = distance <= 0.5f;
    cell.SetCheckedPseudoState(isSelected);
    if (isSelected && isTurning) Choose(cell.Item());
    // With cells 40 high and a center at 100, the next item gets 1 - 0.4 = 0.6; the one after it
    // would get 0.2 and is held at MinScale.
    const float scale = isSelected ? 1 : std::max(MinScale, 1 - distance * height / center);
    cell.Content().Style().SetScale(Engine::Scale(Vector2{scale, scale}));
  }
}

void UIScrollPicker::Choose(Ref<const IScrollPickerItem> item) {
  if (!item || _selected == item->DisplayName()) return;
  // Stored before listeners are called, so one that chooses the same item again from OnChange
  // stops at the check above.
  _selected = item->DisplayName();
  Taptic::PlayHapticFeedback(HapticFeedbackType::Selection);
  if (OnChange) OnChange(*item);
}

}  // namespace Vaziza::UI
