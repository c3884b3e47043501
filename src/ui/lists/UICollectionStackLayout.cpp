/*
 * Stacks items along one axis, keeping a length for each that is a guess until its cell has been
 * measured. Update walks these lengths to find the items in and near the window, recycles the
 * cells outside and makes the ones that are needed. A measured length that differs from the guess
 * is told to the host. Making and recycling cells runs code of others that may change the list
 * meanwhile, so indices and counts are checked again after such calls.
 */
#include "ui/lists/UICollectionStackLayout.h"

#include "engine/FrameLoop.h"
#include "ui/lists/IPreloadedCell.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

constexpr float Infinity = std::numeric_limits<float>::infinity();
constexpr std::string_view MeasuredInKey = "measured-in";  // a property of cells: that frame

void UICollectionLayout::TellVisible(UIView& cell, bool isVisible) {
  auto* preloaded = dynamic_cast<IPreloadedCell*>(&cell);
  if (!preloaded) return;
  Guarded([&] {
    if (isVisible) preloaded->WillDisplay();
    else preloaded->WillEndDisplaying();
  });
}

void UICollectionLayout::RecycleCell(int index, const Ref<UIView>& cell, bool wasVisible) {
  if (wasVisible) TellVisible(*cell, false);
  if (_host) _host->RecycleCell(index, cell);
  else cell->Dispose();  // the list took another layout when the cell before heard that it goes
}

// No value means that the layout has no host, or that the list changed while the cell was made, so
// the cell may belong to another item and goes back. A null cell inside a value means that the
// host made none.
std::optional<Ref<UIView>> UICollectionLayout::InstantiateCell(int index) {
  const auto host = _host;
  const int count = Count();
  if (!host) return std::nullopt;
  auto cell = host->InstantiateCell(index);
  if (_host == host && Count() == count && !GetVisibleCell(index)) return cell;
  if (cell) host->RecycleCell(index, cell);
  return std::nullopt;
}

bool UICollectionStackLayout::IsVertical() const {
  return !_host || !_host->Collection() || _host->Collection()->IsVertical();
}

// Each item carries one spacing, but there is one gap fewer than items: three of 40 with a spacing
// of 10 sum up to 150, and 140 is returned. Without items it is 0.
float UICollectionStackLayout::EstimatedSizeWithSpacing() const {
  return std::max(static_cast<float>(_size) - _options.spacing, 0.0f);
}

float UICollectionStackLayout::Estimate(int index) const {
  const float guess = _host && _host->Provider() ? _host->Provider()->EstimatedSizeForIndex(index) : -1;
  return (guess >= 0 ? guess : _options.estimatedItemSize) + _options.spacing;
}

float UICollectionStackLayout::Measure(UIView& cell) const {
  const Vector2 size = cell.CalculateSize(IsVertical());
  return (IsVertical() ? size.y : size.x) + _options.spacing;
}

// Lengths change only here, which keeps _size the sum of all items without adding them up again.
void UICollectionStackLayout::Resize(Item& item, float size, bool isMeasured) {
  _size += static_cast<double>(size) - item.size;
  item.size = size;
  item.isMeasured = isMeasured;
}

void UICollectionStackLayout::Insert(int index, int count) {
  index = std::min(index, Count());
  _items.insert(_items.begin() + index, static_cast<size_t>(std::max(count, 0)), Item());
  for (int i = index; i < index + count; ++i) Resize(_items[i], Estimate(i), false);
  // The range of cells moves with its items. With cells from 3 up to 8, two items inserted at 5
  // make it 3 up to 10, and inserted at 1 they make it 5 up to 10.
  if (index < _cellsEnd) _cellsEnd += count;
  if (index < _cellsBegin) _cellsBegin += count;
}

void UICollectionStackLayout::Remove(int index, int count) {
  const int end = std::min(Count(), index + count);
  if (index >= end) return;
  std::vector<Item> gone(std::make_move_iterator(_items.begin() + index), std::make_move_iterator(_items.begin() + end));
  _items.erase(_items.begin() + index, _items.begin() + end);
  // A bound behind the removed items moves back by their number, and one among them falls to the
  // first. Removing items 1 and 2 turns the range 3 to 8 into 1 to 6.
  auto shift = [&](int& bound) { bound = bound >= end ? bound - (end - index) : std::min(bound, index); };
  shift(_cellsBegin);
  shift(_cellsEnd);
  for (auto& item : gone) Resize(item, 0, false);
  for (int i = end; i-- > index;) RecycleItem(gone[i - index], i);  // whoever hears of it may change the list again
}

float UICollectionStackLayout::Update(float min, float max) {
  // An empty window, one that ends before the first item or one that starts behind the last needs
  // no cells.
  if (max - min <= 0 || max <= 0 || _size <= min) {
    RecycleAllItems();
    return EstimatedSizeWithSpacing();
  }
  const float ahead = std::abs(_options.windowInsetMultiplier) * _options.estimatedItemSize;
  // A position is where the item before ends, and the cell starts one spacing later. With a
  // spacing of 10 and cells of 40 the positions are -10, 40, 90 and the cells start at 0, 50, 100.
  float position = -_options.spacing;
  int begin = 0;
  while (begin < Count() && position + _items[begin].size < min - ahead) position += _items[begin++].size;

  // What leaves comes first, so that its cells serve what arrives
  int end = begin;
  for (float p = position; end < Count() && p < max + ahead; ++end) p += _items[end].size;
  RecycleOutside(begin, end);

  int index = begin;
  // Measuring may change the lengths on which the first pass relied, so this loop finds its own
  // end. If items turn out longer than guessed, it stops earlier and the last call recycles the
  // cells left behind it.
  for (; index < Count() && position < max + ahead; ++index) {
    CreateCell(index, position);
    if (index >= Count()) break;
    const float next = position + _items[index].size;
    // Cells made ahead of the window exist already, but stay transparent and are not told that
    // they are displayed.
    SetVisible(_items[index], next >= min && position <= max);
    position = next;
  }
  RecycleOutside(begin, index);
  return EstimatedSizeWithSpacing();
}

void UICollectionStackLayout::CreateCell(int index, float position) {
  const bool isVertical = IsVertical();
  const float start = position + _options.spacing;
  const auto place = isVertical ? Engine::Translate{0, start} : Engine::Translate{start, 0};
  if (auto& cell = _items[index].cell) {
    cell->Style().SetTranslate(place);
    return;
  }
  if (_items[index].hasFailed) return;
  const auto made = InstantiateCell(index);
  if (!made) return;
  const auto cell = _items[index].cell = *made;
  _items[index].hasFailed = !cell;
  // An empty range may have stopped anywhere. It starts again at this item, or it would stretch
  // over all items in between.
  if (_cellsBegin == _cellsEnd) _cellsBegin = _cellsEnd = index;
  _cellsBegin = std::min(_cellsBegin, index);
  _cellsEnd = std::max(_cellsEnd, index + 1);
  if (!cell) return;  // its place stays free
  auto& style = cell->Style();
  style.SetPosition(Engine::Position::Absolute);
  style.SetTop(0);
  style.SetLeft(0);
  if (isVertical) style.SetRight(0);
  else style.SetBottom(0);
  style.SetTranslate(place);
  if (_items[index].isMeasured) return;

  if (auto* selfSizing = dynamic_cast<ISelfSizingCell*>(cell.get())) {
    selfSizing->PreCalculateSize(isVertical ? _host->Collection()->Layout().width : Infinity, Infinity);
  }
  const float before = _items[index].size;
  Resize(_items[index], Measure(*cell), true);
  cell->SetUserProperty(MeasuredInKey, Engine::FrameLoop::Current().Time().frame);
  // The host hears by how much the guess was wrong: 60 if an item taken for 40 measures 100.
  _host->ItemSizeChanged(position, _items[index].size - before);
}

void UICollectionStackLayout::SetVisible(Item& item, bool isVisible) {
  if (!item.cell) return;
  item.cell->Style().SetOpacity(isVisible ? 1.0f : 0.0f);
  if (std::exchange(item.isVisible, isVisible) != isVisible) TellVisible(*item.cell, isVisible);
}

void UICollectionStackLayout::RecycleItem(Item& item, int index) {
  item.hasFailed = false;
  // The item gives up its cell before anyone is told, so that code called from there no longer
  // finds it in the list.
  const auto cell = std::exchange(item.cell, nullptr);
  if (!cell) return;
  // From its first layout a cell learns where its text is cut. What goes before that, as at a jump, is measured anew.
  const auto* measuredIn = item.isMeasured ? cell->GetUserProperty(MeasuredInKey) : nullptr;
  if (measuredIn && std::any_cast<int>(*measuredIn) == Engine::FrameLoop::Current().Time().frame) item.isMeasured = false;
  cell->Style().SetOpacity(0.0f);
  RecycleCell(index, cell, std::exchange(item.isVisible, false));
}

// Cells from 3 up to 8 with 5 and 7 given: 3, 4 and 7 are recycled, and 5 up to 7 remains. With 0
// and 0 all of them go. The bounds are read anew in each round, as recycling a cell may change the
// list.
void UICollectionStackLayout::RecycleOutside(int begin, int end) {
  for (int i = _cellsBegin; i < std::min(begin, _cellsEnd); ++i) RecycleItem(_items[i], i);
  for (int i = std::max(end, _cellsBegin); i < _cellsEnd; ++i) RecycleItem(_items[i], i);
  begin = std::min(begin, Count());
  _cellsBegin = std::max(_cellsBegin, begin);
  _cellsEnd = std::max(_cellsBegin, std::min(_cellsEnd, end));
}

// Starts at the first item even for a later index, because positions are sums of the lengths
// before them. An item without a cell gets a new guess and counts as not measured.
void UICollectionStackLayout::UpdateSize(int index, int count) {
  float end = -_options.spacing;
  for (int i = 0; i < std::min(index + count, Count()); ++i) {
    const float before = _items[i].size;
    end += before;
    if (i < index) continue;
    const auto cell = _items[i].cell;
    if (auto* updatable = dynamic_cast<IUpdatableCell*>(cell.get())) Guarded([&] { updatable->UpdateCell(); });
    Resize(_items[i], cell ? Measure(*cell) : Estimate(i), cell != nullptr);
    const float delta = _items[i].size - before;
    // An item that can be seen grows downwards. One that ends where the list begins can't.
    if (_host && delta != 0) _host->ItemSizeChanged(end - 0.5f, delta);
    end += delta;
  }
  // Until the next layout somebody may ask where they are.
  float position = -_options.spacing;
  for (int i = 0; i < _cellsEnd; position += _items[i++].size) {
    if (_items[i].cell) CreateCell(i, position);
  }
}

// Cells stay in place. CreateCell measures an item again when it next gets a new cell.
void UICollectionStackLayout::InvalidateAllItemSizes() {
  for (int i = 0; i < Count(); ++i) {
    const float guess = _host && _host->Provider() ? _host->Provider()->EstimatedSizeForIndex(i) : -1;
    Resize(_items[i], guess >= 0 ? guess + _options.spacing : _items[i].size, false);  // else what it was is closest
  }
}

// Makes the cell of the item before, so that its length is measured and not guessed; earlier items
// count with the lengths they have. With a spacing of 10 and cells of 40, index 2 gives 40 + 50 +
// 10 = 100. If the list shrinks below the index meanwhile, the result is 0.
float UICollectionStackLayout::GetCellOffset(int index) {
  index = std::min(index, Count());
  if (index < 1) return 0;
  float position = -_options.spacing;
  for (int i = 0; i < index - 1; ++i) position += _items[i].size;
  CreateCell(index - 1, position);
  return index > Count() ? 0 : position + _items[index - 1].size + _options.spacing;
}

Ref<UIView> UICollectionStackLayout::GetVisibleCell(int index) const {
  return index >= 0 && index < Count() ? _items[index].cell : nullptr;
}

}  // namespace Vaziza::UI
