/*
 * Lists the worn pieces as rows that can be tapped off and on or dragged to another layer. _items
 * runs from back to front while the rows run from front to back, so row r shows _items[size - 1 -
 * r], and every move has to change both. UpdateContent rebuilds the rows from the editor; during a
 * drag or a toggle only their look is updated, as the list itself already has the right order. A
 * drag goes through Begin, then Drag and Scroll, which both use MoveTo, and ends in End.
 */
#include "screens/closet/UIOutfitLayers.h"

#include <ranges>

#include "device/gestures/FollowDrag.h"
#include "items/ClothingItem.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "screens/closet/Wardrobe.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/lists/UIScrollView.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIOutfitLayerCell, UIView)
VIEW_CLASS(UIOutfitLayerCellList, UIView)

Ref<UIOutfitLayerCell> UIOutfitLayerCell::Instantiate(const Ref<ClothingItem>& item, const Wardrobe& wardrobe) {
  auto cell = UIView::Instantiate<UIOutfitLayerCell>();
  cell->_item = item;
  LoadItemImage(*cell->_image, *item->ToGameItem(1),
                {.colors = wardrobe.Editor.Colors(), .color = item->ActivePalette, .styleIndex = item->StyleIndex});
  cell->_nameLabel->SetPrelocalizedText(item->Name());
  SetRarityClass(*cell, item->Rarity());
  return cell;
}

namespace {

// A short touch scrolls the list, one that stays takes the row.
struct HoldToDrag final : IDragGestureHelper {
  bool CanStartTrackingGesture(DragGesture& gesture, Vector2) override { return gesture.HasReachedDuration(0.3); }
} s_holdToDrag;

}  // namespace

Ref<UIOutfitLayerCellList> UIOutfitLayerCellList::Instantiate(Ref<Wardrobe> wardrobe) {
  auto list = UIView::Instantiate<UIOutfitLayerCellList>();
  list->_wardrobe = std::move(wardrobe);
  return list;
}

void UIOutfitLayerCellList::Bind() {
  RegisterGesture(*this, std::make_shared<DragGesture>(s_holdToDrag, 5.0f));
  FollowDrag(*this, {.begin = [this](auto& drag) { Begin(drag.StartPosition.y); },
                     .move = [this](auto& drag) { Drag(drag.Position.y); },
                     .end = [this](auto&) { End(); }});
}

void UIOutfitLayerCellList::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (!_wardrobe) return;
  WhileDisplayed(_wardrobe->Editor.Changed.Add([this] {
    // Rebuilding would dispose of the row under the finger, or move a piece that is just being put
    // back.
    if (!_dragged && !_isChanging) UpdateContent();
    else UpdateWorn();
  }));
  // Pieces taken off during an earlier display are forgotten, so only what is worn now is listed.
  _items.clear();
  UpdateContent();
}

void UIOutfitLayerCellList::OnDisplayEnd() {
  UIView::OnDisplayEnd();
  // A drag that is cut short would otherwise leave the scroll view locked and the frame callback
  // running.
  End();
}

// --- What it shows

UIOutfitLayerCellList::Items UIOutfitLayerCellList::Merge(const Items& now, const Items& before,
                                                          const std::function<bool(const ClothingItem&)>& isWorn) {
  // If A, B, C were listed and B was taken off, the worn ones are A, C. Before C is added, the old
  // pieces up to its place are gone through and B is kept, which gives A, B, C again.
  Items merged;
  size_t next = 0;  // of those before
  auto takeOff = [&](size_t end) {
    for (; next < end; ++next) {
      // Old pieces that are still worn are skipped, since they come from the new list.
      if (!isWorn(*before[next])) merged.push_back(before[next]);
    }
  };
  for (auto& item : now) {
    const auto old = std::ranges::find(before, item->Key(), [](auto& each) { return each->Key(); });
    const auto place = size_t(old - before.begin());
    // A piece that moved back behind ones already passed doesn't turn next back, or those between
    // would be added twice.
    if (old != before.end() && place >= next) {
      takeOff(place);
      next = place + 1;
    }
    merged.push_back(item);
  }
  takeOff(before.size());
  return merged;
}

void UIOutfitLayerCellList::UpdateContent() {
  auto worn = _wardrobe->Editor.WornItems();
  std::erase_if(worn, [](auto& item) {
    const auto descriptor = item->Descriptor();
    // Bodies and pieces that need no ownership aren't listed.
    return descriptor->ClothingType == ClothingType::Body || !descriptor->RequiresOwnership;
  });
  _items = Merge(worn, _items, [this](auto& item) { return _wardrobe->Editor.IsWorn(item); });
  ClearAndDisposeChildren(*_rows);
  // The frontmost piece is last in _items and becomes the first row.
  for (auto& item : std::views::reverse(_items)) {
    auto row = UIOutfitLayerCell::Instantiate(item, *_wardrobe);
    BindPress(*row, [this, item] { Toggle(item); });
    _rows->Add(std::move(row));
  }
  UpdateWorn();
}

void UIOutfitLayerCellList::UpdateWorn() {
  for (auto& child : _rows->Children()) {
    const auto& item = static_cast<UIOutfitLayerCell&>(*child).Item();
    child->EnableInClassList("outfit-layer-cell--off", !_wardrobe->Editor.IsWorn(*item));
  }
}

Ref<ClothingItem> UIOutfitLayerCellList::WornBelow(size_t place) const {
  // Starts just below the given place and skips pieces that are off: with A worn and B off, place
  // 2 gives A.
  while (place > 0) {
    if (_wardrobe->Editor.IsWorn(*_items[--place])) return _items[place];
  }
  return nullptr;
}

// It comes back to where it was, in the same step.
void UIOutfitLayerCellList::Toggle(const Ref<ClothingItem>& item) {
  // Changes that the editor reports meanwhile then leave _items alone, and the old place of the
  // piece can still be read from it.
  _isChanging = true;
  auto& editor = _wardrobe->Editor;
  const bool wasWorn = editor.IsWorn(*item);
  // Only a piece that was really put on needs its place back.
  if (editor.Toggle(*item) && !wasWorn) {
    const auto below = WornBelow(size_t(std::ranges::find(_items, item) - _items.begin()));
    editor.PlaceLayer(item->Key(), below ? &below->Key() : nullptr, true);
  }
  _isChanging = false;
}

// --- Under the finger

int UIOutfitLayerCellList::RowAt(float panelY) const {
  const float y = panelY - _rows->WorldBound().y;
  // Rows are taken to be exactly Height high: 150 below the upper edge is row 2. Positions outside
  // give the first or last row, and an empty list gives 0.
  return std::clamp(int(std::floor(y / UIOutfitLayerCell::Height)), 0, std::max(int(_items.size()) - 1, 0));
}

void UIOutfitLayerCellList::Begin(float panelY) {
  const auto bound = _rows->WorldBound();
  // Without a dragged row, the later Drag and End do nothing.
  if (_items.empty() || panelY < bound.y || panelY > bound.y + bound.height) return;
  const int row = RowAt(panelY);
  _dragged = std::static_pointer_cast<UIOutfitLayerCell>(_rows->Children()[size_t(row)]);
  _dragged->AddToClassList("outfit-layer-cell--dragged");
  _finger = panelY;
  // Taken at 150, row 2 begins at 136, so the grip is 14. It keeps the row from jumping under the
  // finger.
  _grip = panelY - bound.y - float(row) * UIOutfitLayerCell::Height;
  _joinsStep = false;
  _scrollView->IsScrollOffsetLocked = true;
  // A finger at rest near the edge sends no moves, so scrolling needs a callback of its own in
  // each frame.
  _scrolling = Engine::FrameLoop::Current().Add(Engine::Phase::Update, "UIOutfitLayerCellList", [this] { Scroll(); });
}

void UIOutfitLayerCellList::Drag(float panelY) {
  if (!_dragged) return;
  _finger = panelY;
  MoveTo(RowAt(panelY));
}

void UIOutfitLayerCellList::MoveTo(int row) {
  const auto& rows = _rows->Children();
  const int from = int(std::ranges::find(rows, std::static_pointer_cast<VisualElement>(_dragged)) - rows.begin());
  if (from != row) {
    const auto item = _dragged->Item();
    std::erase(_items, item);
    // The size is the one without the piece. With A, B, C, D, moving D from row 0 to row 2 gives
    // place 3 - 2 = 1 and so A, D, B, C, where D is again row 2 from the front.
    const size_t place = _items.size() - size_t(row);
    _items.insert(_items.begin() + std::ptrdiff_t(place), item);
    _rows->Insert(row, _dragged);
    // A piece that is off has no layer in the editor and moves only in this list.
    if (_wardrobe->Editor.IsWorn(*item)) {
      const auto below = WornBelow(place);
      // Once a placement has succeeded, later ones of the same drag join its step, so the drag is
      // one step however many rows it crosses.
      _joinsStep |= _wardrobe->Editor.PlaceLayer(item->Key(), below ? &below->Key() : nullptr, _joinsStep);
    }
  }
  const float top = float(row) * UIOutfitLayerCell::Height;
  // The row already lies at its new place, so only the rest of the way to the finger is added.
  // This is needed even when the row hasn't changed.
  _dragged->Style().SetTranslate(Engine::Translate{0, _finger - _grip - _rows->WorldBound().y - top});
}

// The list moves on while the finger is near its edge.
void UIOutfitLayerCellList::Scroll() {
  const auto bound = _scrollView->WorldBound();
  constexpr float edge = UIOutfitLayerCell::Height / 2, fastest = 500;
  const float above = bound.y + edge - _finger, below = _finger - (bound.y + bound.height - edge);
  // The speed grows from 0 to 1 over half a row: 17 into the edge zone gives 0.5, or 250 a second.
  const float speed = above > 0 ? -std::min(above / edge, 1.0f) : below > 0 ? std::min(below / edge, 1.0f) : 0;
  const float offset = std::clamp(_scrollView->Value() + speed * fastest * float(Engine::FrameLoop::Current().Time().delta),
                                  0.0f, std::max(_scrollView->ScrollableSize(), 0.0f));
  if (speed == 0 || offset == _scrollView->Value()) return;
  // The lock is lifted just for this step, as it is there to keep the touch itself from scrolling.
  _scrollView->IsScrollOffsetLocked = false;
  _scrollView->SetValue(offset);
  _scrollView->IsScrollOffsetLocked = true;
  // The rows have moved under a finger that may be still, so another row may now be the right one.
  MoveTo(RowAt(_finger));
}

void UIOutfitLayerCellList::End() {
  if (!_dragged) return;
  _dragged->RemoveFromClassList("outfit-layer-cell--dragged");
  _dragged->Style().SetTranslate(Engine::Translate{0, 0});
  _dragged = nullptr;
  _scrolling = {};
  _scrollView->IsScrollOffsetLocked = false;
}

}  // namespace Vaziza::UI
