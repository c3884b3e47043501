/*
 * Lays items out in rows of equally sized cells and keeps cells for the rows near the visible
 * stretch. Update drives it: it derives the width from the container, has UpdateCellSize work out
 * columns and pitch when that width is new, recycles what lies outside the window and places the
 * rest through PlaceCell, which gets its cells from MakeCell. The range from _cellsBegin to
 * _cellsEnd bounds the items that may hold a cell, so recycling need not walk the whole list.
 * Listeners may change the list during a loop, so bounds are read again in each round.
 */
#include "ui/lists/UICollectionGridLayout.h"

#include "l10n/RightToLeft.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

bool UICollectionGridLayout::IsVertical() const {
  return !_host || !_host->Collection() || _host->Collection()->IsVertical();
}

// --- Items

void UICollectionGridLayout::Insert(int index, int count) {
  index = std::min(index, Count());
  _items.insert(_items.begin() + index, static_cast<size_t>(std::max(count, 0)), Item());
  // Cells behind the new items move back, so the range stretches with them: with cells from 4 up
  // to 8, two items put in at 5 make it 4 up to 10.
  if (index < _cellsEnd) _cellsEnd += count;
}

void UICollectionGridLayout::Remove(int index, int count) {
  const int end = std::min(Count(), index + count);
  if (index >= end) return;
  std::vector<Item> gone(std::make_move_iterator(_items.begin() + index), std::make_move_iterator(_items.begin() + end));
  _items.erase(_items.begin() + index, _items.begin() + end);
  // Cells behind the gap move forward, at the furthest to index, so the range has to begin there
  // at the latest.
  _cellsBegin = std::min(_cellsBegin, index);
  _cellsEnd = std::min(_cellsEnd, Count());
  if (_items.empty()) {
    _width = -1;  // the next items may be of another kind
    _desired.reset();
  }
  for (int i = end; i-- > index;) RecycleItem(gone[i - index], i);  // whoever hears of it may change the list again
}

void UICollectionGridLayout::RecycleAllItems() { RecycleOutside(0, 0); }

// Clears hasFailed even if there is no cell, which gives a failed item another try. The cell is
// taken out before RecycleCell, and item is not touched afterwards, because a listener may have
// changed the list by then.
void UICollectionGridLayout::RecycleItem(Item& item, int index) {
  item.hasFailed = false;
  const auto cell = std::exchange(item.cell, nullptr);
  if (cell) RecycleCell(index, cell, std::exchange(item.isVisible, false));
}

void UICollectionGridLayout::RecycleOutside(int begin, int end) {
  for (int i = _cellsBegin; i < std::min(begin, _cellsEnd); ++i) RecycleItem(_items[i], i);
  for (int i = std::max(end, _cellsBegin); i < _cellsEnd; ++i) RecycleItem(_items[i], i);
  _cellsBegin = std::min(begin, Count());
  _cellsEnd = std::min(end, Count());
}

// --- Sizes

Ref<UIView> UICollectionGridLayout::MakeCell(int index) {
  if (_items[index].cell || _items[index].hasFailed) return _items[index].cell;
  const auto made = InstantiateCell(index);
  // No value means that index may belong to another item by now, so nothing is written. A null
  // pointer inside the value means that this item has failed.
  if (!made) return nullptr;
  const auto cell = _items[index].cell = *made;
  _items[index].hasFailed = !cell;
  // _sizeIteration starts at 1 and counts up, so 0 makes PlaceCell size the new cell.
  _items[index].sizeIteration = 0;
  // The range takes in a failed item as well, or RecycleOutside would not reach it to clear
  // hasFailed.
  _cellsBegin = std::min(_cellsBegin, index);
  _cellsEnd = std::max(_cellsEnd, index + 1);
  if (!cell) return nullptr;  // its place stays free
  auto& style = cell->Style();
  style.SetPosition(Engine::Position::Absolute);
  style.SetTop(0);
  style.SetLeft(0);
  return cell;
}

void UICollectionGridLayout::MeasureFirstCell() {
  constexpr float Fallback = 32, Most = std::numeric_limits<float>::max();
  constexpr int MostAttempts = 10;
  Ref<UIView> cell;
  // If none of these items yields a cell, _desired stays empty and UpdateCellSize returns before
  // it stores the width, so the next Update tries again.
  for (int i = 0; !cell && i < std::min(Count(), MostAttempts); ++i) cell = MakeCell(i);
  if (!cell) return;
  cell->Style().SetWidth(Engine::StyleKeyword::Null);  // it may have served another list
  cell->Style().SetHeight(Engine::StyleKeyword::Null);
  const Vector2 size = cell->CalculateSize();
  const auto style = cell->ResolvedStyle();
  auto positive = [](float value, float otherwise) { return value > 0 ? value : otherwise; };
  _desired = FromAxes({positive(size.x, Fallback), positive(size.y, Fallback)});
  _min = FromAxes({positive(style.MinWidth(), 0), positive(style.MinHeight(), 0)});
  _max = FromAxes({positive(style.MaxWidth(), Most), positive(style.MaxHeight(), Most)});
}

void UICollectionGridLayout::UpdateSpacing(float cellWidth) {
  _spacing = _options.spacing;
  _margin = 0;
  // With one column there is no gap to divide by. For example, three columns of 100 in a width of
  // 340 leave 40: with a spacing of 10, centring gives a margin of 10, otherwise each gap becomes
  // 20.
  if (!_options.autoSpacing || _columnCount < 2) return;
  const auto gaps = static_cast<float>(_columnCount - 1);
  const float left = _width - static_cast<float>(_columnCount) * cellWidth;
  if (_options.centerContent) _margin = std::max(0.0f, left - _spacing * gaps) / 2;
  else _spacing = left / gaps;
}

void UICollectionGridLayout::UpdateCellSize(float width) {
  if (width == _width) return;
  // With a provider the three sizes are equal, so the clamp below pins the cell width to what it
  // returned.
  if (CellSizeProvider) _desired = _min = _max = FromAxes(CellSizeProvider(width));
  else if (!_desired) MeasureFirstCell();
  if (!_desired) return;
  _width = width;
  ++_sizeIteration;

  const float desired = _desired->width, spacing = _options.spacing;
  _columnCount = _options.columns;
  if (_columnCount < 1) {
    // Counts the columns after the first: a width of 320, cells of 100 and a spacing of 10 give
    // 220 / 110 = 2, so three columns.
    const float others = (width - desired) / (desired + spacing);
    _columnCount = std::isfinite(others) ? Saturate<int>(std::max(0.0f, others)) + 1 : 1;
  }
  float cellWidth = (width - spacing * static_cast<float>(_columnCount - 1)) / static_cast<float>(_columnCount);
  cellWidth = std::max(std::min(cellWidth, _max.width), _min.width);
  UpdateSpacing(cellWidth);
  const float height = _options.fixedHeight      ? _desired->height
                       : _options.cellAspectRatio ? cellWidth / *_options.cellAspectRatio
                       : desired > 0              ? cellWidth * _desired->height / desired
                                                  : _desired->height;
  _pitch = {cellWidth + _spacing, height + _spacing};
}

// --- Cells

float UICollectionGridLayout::Update(float min, float max) {
  if (!_host || !_host->Collection()) return 0;
  const auto padding = _host->Section()->ResolvedStyle().Padding();
  const Size room = FromAxes(_host->Collection()->ContentContainer().Layout().Size());
  const float width = room.width - (IsVertical() ? padding.left + padding.right : padding.top + padding.bottom);
  // The negated comparison also catches NaN, which a plain "width <= 0" would let through.
  if (!(width > 0) || _items.empty()) {
    RecycleAllItems();
    return 0;
  }
  UpdateCellSize(width);
  if (max - min <= 0 || _columnCount < 1 || !(_pitch.height > 0)) {
    RecycleAllItems();
    return Length();
  }
  const float ahead = _pitch.height * std::abs(_options.windowInsetMultiplier);
  auto rowAt = [&](float position) { return std::clamp(Saturate<int>(position / _pitch.height), 0, RowCount()); };
  // With a pitch of 60, a spacing of 10, three columns and nothing ahead, positions 130 to 300
  // give rows 2 to 5, so items 6 up to 18.
  const int begin = rowAt(min - ahead - _spacing) * _columnCount;
  const int end = std::min(Count(), (rowAt(max + ahead) + 1) * _columnCount);
  RecycleOutside(begin, end);

  const bool isRightToLeft = Localization::RightToLeft::IsEnabled() && IsVertical();
  for (int i = begin; i < std::min(end, Count()); ++i) {
    const int column = isRightToLeft ? _columnCount - 1 - i % _columnCount : i % _columnCount;
    PlaceCell(i, {_margin + static_cast<float>(column) * _pitch.width,
                  static_cast<float>(i / _columnCount) * _pitch.height});
  }
  return Length();
}

void UICollectionGridLayout::PlaceCell(int index, Size position) {
  const auto cell = MakeCell(index);
  if (!cell) return;
  const Vector2 place = ToAxes(position);
  cell->Style().SetTranslate(Engine::Translate{place.x, place.y});
  // Cells keep their size while the iteration is the same; a new width or InvalidateAllItemSizes
  // raises it.
  if (std::exchange(_items[index].sizeIteration, _sizeIteration) != _sizeIteration) {
    const Vector2 size = ToAxes({_pitch.width - _spacing, _pitch.height - _spacing});
    if (auto* selfSizing = dynamic_cast<ISelfSizingCell*>(cell.get())) selfSizing->PreCalculateSize(size.x, size.y);
    cell->Style().SetWidth(size.x);
    cell->Style().SetHeight(size.y);
  }
  // Comes last, because a listener may change the list and index may then mean another item.
  if (!std::exchange(_items[index].isVisible, true)) TellVisible(*cell, true);
}

void UICollectionGridLayout::UpdateSize(int index, int count) {
  for (int i = std::max(index, 0); i < std::min(index + count, Count()); ++i) {
    const auto cell = _items[i].cell;
    // The cast of a null pointer gives null, so items without a cell are passed over.
    if (auto* updatable = dynamic_cast<IUpdatableCell*>(cell.get())) Guarded([&] { updatable->UpdateCell(); });
  }
}

float UICollectionGridLayout::GetCellOffset(int index) {
  return _columnCount > 0 ? _pitch.height * static_cast<float>(index / _columnCount) : 0;
}

Ref<UIView> UICollectionGridLayout::GetVisibleCell(int index) const {
  return index >= 0 && index < Count() ? _items[index].cell : nullptr;
}

}  // namespace Vaziza::UI
