/*
 * Keeps the cells of one list section in step with a provider, which makes and binds them, and a
 * layout, which counts the items and places them. BindSection gives it a layout, from markup if
 * none was set; UpdateLayout then returns the length of the items, or of what stands in for them.
 * Cells enter through InstantiateCell and leave through RecycleCell, either to wait for another
 * item of the same type or to be disposed. The selection and the visible cells refer to items by
 * index, so InsertCells and RemoveCells shift both before they tell the layout, and only during
 * PerformUpdates.
 */
#include "ui/lists/UICollectionCells.h"

#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "device/Screen.h"
#include "ui/KeyboardFocus.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/IRecyclableCell.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

using Engine::VisualElement;

namespace {

// Reads one attribute into a member of FromMarkup. The text is parsed into a temporary first, so
// what cannot be read leaves the former value as it was.
template <auto Member>
bool Read(VisualElement& element, std::string_view text) {
  auto& value = static_cast<UICollectionCells&>(element).FromMarkup.*Member;
  std::remove_cvref_t<decltype(value)> read{};
  if constexpr (requires { read.value(); }) {
    return Engine::ReadAttribute(text, read.emplace()) && (value = read, true);
  } else {
    return Engine::ReadAttribute(text, read) && (value = std::move(read), true);
  }
}
using Markup = UICollectionCells::LayoutMarkup;

// "3:4" is 0.75; anything that is no ratio is none.
std::optional<float> ParseRatio(std::string_view text) {
  const auto parts = Split(text, ':');
  if (parts.size() != 2) return std::nullopt;
  const auto width = Parse<float>(parts[0]), height = Parse<float>(parts[1]);
  // Written as !(x > 0), so that NaN is refused along with zero and negative numbers; "3:0" never
  // gets to the division.
  if (!width || !height || !(*width > 0) || !(*height > 0)) return std::nullopt;
  return *width / *height;
}

}  // namespace

// Attributes only fill FromMarkup. The layout is made from it in BindSection and again when the
// screen turns, so a value that changes in between has no effect at once.
ELEMENT_CLASS(UICollectionCells, VisualElement, {"layout", &Read<&Markup::layout>},
              {"orientation-layout", &Read<&Markup::isByOrientation>},
              {"layout-estimated-size", &Read<&Markup::estimatedSize>}, {"layout-spacing", &Read<&Markup::spacing>},
              {"layout-window-inset-multiplier", &Read<&Markup::windowInsetMultiplier>},
              {"layout-columns", &Read<&Markup::columns>},
              {"layout-columns-landscape", &Read<&Markup::columnsLandscape>},
              {"fixed-height", &Read<&Markup::fixedHeight>}, {"center-content", &Read<&Markup::centerContent>},
              {"layout-auto-spacing", &Read<&Markup::autoSpacing>},
              {"cell-aspect-ratio", &Read<&Markup::cellAspectRatio>})

UICollectionCells::UICollectionCells() : UICollectionCells(nullptr) {}
UICollectionCells::UICollectionCells(Ref<UICollectionLayout> layout) : _layout(std::move(layout)) {
  AddToClassList(UssClassName);
}
UICollectionCells::~UICollectionCells() {
  // The back pointer is cleared before Unbind, so the provider cannot reach a half-destroyed
  // container, and a failure there must not leave a destructor.
  if (_layout) _layout->Unbind();
  if (!_provider) return;
  _provider->_cells = nullptr;
  Guarded([&] { _provider->Unbind(); });
}

// The order counts: SetProvider(nullptr) still needs the layout to remove the items, and the
// selection handler goes last so that it hears of the items deselected on the way.
void UICollectionCells::Dispose() {
  _orientation.Close();
  if (_provider) _provider->Dispose();
  SetProvider(nullptr);
  SetCellLayout(nullptr);
  CellSelectionChanged = nullptr;
}

// --- Layout

Ref<UICollectionLayout> UICollectionCells::MakeLayout() const {
  const bool isLandscape = Screen::IsLandscape();
  const auto& markup = FromMarkup;
  // orientation-layout wins over the layout attribute, which is then not looked at.
  const std::string name = markup.isByOrientation ? isLandscape ? "grid" : "stack" : ToLowerAscii(markup.layout);
  if (name == "grid") {
    return std::make_shared<UICollectionGridLayout>(UICollectionGridLayout::Options{
        .spacing = markup.spacing,
        .columns = isLandscape ? markup.columnsLandscape.value_or(markup.columns) : markup.columns,
        .fixedHeight = markup.fixedHeight,
        .autoSpacing = markup.autoSpacing,
        .centerContent = markup.centerContent,
        .cellAspectRatio = ParseRatio(markup.cellAspectRatio),
        .windowInsetMultiplier = markup.windowInsetMultiplier,
    });
  }
  // An unknown name gives no layout: CellCount stays 0 and InsertCells throws.
  if (name != "stack") return nullptr;
  return std::make_shared<UICollectionStackLayout>(UICollectionStackLayout::Options{
      .estimatedItemSize = markup.estimatedSize,
      .spacing = markup.spacing,
      .windowInsetMultiplier = markup.windowInsetMultiplier,
  });
}

void UICollectionCells::FollowOrientation() {
  // Only layouts that depend on the orientation are followed. Those given in code never get here,
  // because BindSection calls this just for one it has made itself.
  if (!FromMarkup.isByOrientation && !FromMarkup.columnsLandscape) return;
  _orientation = Signal::AddListener<Signals::RootGeometryChanged>(
      [this, made = _layout.get(), wasLandscape = Screen::IsLandscape()](auto&) mutable {
        const bool isLandscape = Screen::IsLandscape();
        // The orientation is remembered even if nothing else happens. The pointer is only
        // compared: once somebody has set another layout, that one is left alone.
        if (std::exchange(wasLandscape, isLandscape) == isLandscape || _layout.get() != made) return;
        auto change = [&] {
          auto layout = MakeLayout();
          // The new layout gets as many items as the old one has before it takes over, so indexes
          // in the selection and the provider stay valid: 30 items remain 30.
          layout->Insert(0, _layout->Count());
          SetCellLayout(std::move(layout));
        };
        if (auto* collection = Collection()) {
          collection->KeepPlace();
          collection->PerformUpdates(change);
        } else {
          change();
        }
        // Without this the next turn would take the new layout for somebody else's and ignore it.
        made = _layout.get();
      });
}

// The cells go with the layout that has placed them: each leaves other marks on them.
void UICollectionCells::SetCellLayout(Ref<UICollectionLayout> layout) {
  // The member is empty while the old layout gives up its cells. If a handler sets another layout
  // meanwhile, the next round takes that down too, and the one passed in wins.
  while (const auto old = std::exchange(_layout, nullptr)) {  // whoever hears of it may set another one
    old->RecycleAllItems();
    old->Unbind();
    // The empty callback is there for what it captures: it holds the layout until the next frame,
    // so it is not destroyed while one of its own methods is still running.
    Async::RunNextFrameOnMainThread([old] {});  // it may be in the middle of something
    _visibleCells.clear();
  }
  DisposeScrapped();
  _layout = std::move(layout);
  // Without a section the layout is only stored; BindSection binds it later.
  if (_section && _layout) _layout->Bind(*this);
}

void UICollectionCells::BindSection(UICollectionSection& section) {
  if (!_section && !_layout) {
    _layout = MakeLayout();
    FollowOrientation();
  }
  _section = &section;
  if (_layout) _layout->Bind(*this);
}

UICollection* UICollectionCells::Collection() const { return _section ? _section->Collection() : nullptr; }

void UICollectionCells::DisposeScrapped() {
  // The list is emptied before anything is disposed, so a call that comes back here finds nothing
  // to dispose twice.
  for (auto& cell : std::exchange(_scrappedCells, {})) Guarded([&] { cell->Dispose(); });
}

// --- Provider

void UICollectionCells::SetProvider(Ref<UICollectionProvider> provider) {
  if (provider == _provider) return;
  _isLoading = false;
  for (auto* placeholder : {&_endCell, &_emptyCell}) {
    if (auto cell = std::exchange(*placeholder, nullptr)) cell->Dispose();
  }
  DisposeScrapped();
  if (const auto old = _provider) {
    // Recycling is off for this: type numbers belong to one provider, and a cell kept from the old
    // one could be handed to the new one under the same number.
    auto clear = [&] { RemoveAllCells(false); };
    if (auto* collection = Collection()) collection->PerformUpdates(clear);
    else clear();
    old->Unbind();
    old->_cells = nullptr;
  }
  _provider = std::move(provider);
  // The local reference keeps the provider alive through Bind, even if that sets another one. It
  // must know its cells before, since Bind may already use them.
  if (const auto bound = _provider) {
    bound->_cells = this;
    bound->Bind();
  }
  if (_section) {
    _section->Rebuild();
    if (auto* collection = Collection()) collection->UpdateVisibleRange();
  }
}

// --- Items

void UICollectionCells::RequireUpdates(std::string_view operation, std::string_view purpose) const {
  auto* collection = Collection();
  if (!collection || !collection->IsPerformingUpdates()) {
    throw Error(fmt::format("{} must be called from with a call to PerformUpdates", operation));
  }
  if (!_layout) throw Error(fmt::format("Layout required to {} cells", purpose));
}

void UICollectionCells::InsertCells(int index, int count) {
  RequireUpdates("InsertCells", "insert");
  if (count <= 0) return;
  // Everything out of range means the end; AddCells relies on that with its -1.
  if (index < 0 || index > CellCount()) index = CellCount();
  // With 2 and 5 selected, inserting 3 items at 5 makes that 2 and 8. Visible cells shift alike,
  // without being bound again.
  for (int& selected : _selection) selected += selected >= index ? count : 0;
  for (auto& cell : _visibleCells) cell.Index += cell.Index >= index ? count : 0;
  _layout->Insert(index, count);
}

void UICollectionCells::RemoveCells(int index, int count) {
  RequireUpdates("RemoveCells", "remove");
  // The end is taken from the index as it was given, then both are clamped: of 10 items, (8, 5)
  // removes the last two and (-2, 5) the first three.
  const int end = std::min(index + count, CellCount());
  index = std::max(index, 0);
  if (index >= end) return;
  // Goes through a copy, because SetSelected erases from the selection and its handler may change
  // it further.
  for (int selected : std::vector(_selection)) {
    if (selected >= index && selected < end) SetSelected(selected, false);
  }
  // Removing 2 to 4 turns a selected 7 into 4. Cells of the removed items keep their index until
  // RecycleCell takes them out.
  for (int& selected : _selection) selected -= selected >= end ? end - index : 0;
  for (auto& cell : _visibleCells) cell.Index -= cell.Index >= end ? end - index : 0;
  _layout->Remove(index, end - index);
}

void UICollectionCells::RemoveAllCells(bool recycle) {
  if (recycle) RequireUpdates("RemoveAllCells", "remove");
  DeselectAll();
  // The former setting comes back at the end of the scope, also if the layout throws.
  const bool wasEnabled = std::exchange(_isRecyclingEnabled, recycle);
  const Connection restore([&] { _isRecyclingEnabled = wasEnabled; });
  if (_layout) _layout->RemoveAll();
}

void UICollectionCells::UpdateCells(int index, int count) {
  if (_layout) _layout->UpdateSize(index, count);
}

void UICollectionCells::ScrollTo(int index, float padding) {
  if (auto* collection = Collection()) collection->ScrollTo(*this, index, padding);
}

// --- Cells

int UICollectionCells::IndexOf(const UIView& cell) const {
  auto found = std::ranges::find(_visibleCells, &cell, [](auto& info) { return info.Cell.get(); });
  return found == _visibleCells.end() ? -1 : found->Index;
}

// One that cannot be made or bound keeps none of the others from the screen.
Ref<UIView> UICollectionCells::InstantiateCell(int index) {
  Ref<UIView> cell;
  Guarded([&] { cell = MakeCell(index); });
  return cell;
}

Ref<UIView> UICollectionCells::MakeCell(int index) {
  if (!_provider) return nullptr;
  const auto provider = _provider;
  const int type = provider->TypeForIndex(index);
  // The cast to a reference would throw for other cells, but RecycleCell puts only recyclable ones
  // on this list.
  auto typeOf = [](auto& cell) { return dynamic_cast<IRecyclableCell&>(*cell).CellType(); };
  Ref<UIView> cell;
  const auto scrapped = std::ranges::find(_scrappedCells.rbegin(), _scrappedCells.rend(), type, typeOf);
  const bool isReused = scrapped != _scrappedCells.rend();
  if (isReused) {
    cell = *scrapped;
    // A reverse iterator's base lies one element further on, hence the step: for the last of three
    // cells this erases position 2, not the end.
    _scrappedCells.erase(std::next(scrapped).base());
    // It may be from before the list has turned, when that was mirrored.
    if (!Collection()->ScrollView()->IsLayoutInverted()) cell->Style().SetScale(Engine::StyleKeyword::Null);
  } else {
    cell = provider->CellForIndex(index);
    if (!cell) throw Error(fmt::format("the provider of a list has no cell for item {}", index));
    UIView::BindHierarchy(cell.get());
  }
  Collection()->Unmirror(*cell);
  auto* recyclable = dynamic_cast<IRecyclableCell*>(cell.get());
  // A hidden cell has never left the hierarchy and only needs to be shown; the others were taken
  // out or are new.
  if (isReused && recyclable->RecycleStrategy() == CellRecycleStrategy::Hide) cell->SetDisplay(true);
  else Add(cell);
  // Disposes the cell if BindCell throws. It is not among the visible cells until after that, so
  // no trace of it remains.
  Connection dispose([&] { Guarded([&] { cell->Dispose(); }); });  // if it cannot be bound
  cell->SetCheckedPseudoState(false);
  provider->BindCell(*cell, index);
  dispose.Keep();

  // Set so that the cell can be found for items of this type once it is scrapped.
  if (recyclable) recyclable->SetCellType(type);
  _visibleCells.push_back({cell, index});
  if (IsSelected(index)) cell->SetCheckedPseudoState(true);
  if (auto* resizeable = dynamic_cast<IResizeableCell*>(cell.get())) {
    // The cell itself holds this function, so a strong reference to it would keep it alive for
    // good. The index is looked up only when the update runs, since items may have moved or the
    // cell may have been recycled by then.
    resizeable->OnCellSizeUpdate = [container = Weak<VisualElement>(Share()), resized = Weak<UIView>(cell)] {
      auto* cells = static_cast<UICollectionCells*>(container.lock().get());
      if (!cells || !cells->Collection()) return;
      cells->Collection()->UpdateSoon([container, resized] {
        const auto cells = std::static_pointer_cast<UICollectionCells>(container.lock());
        const auto cell = resized.lock();
        if (const int index = cells && cell ? cells->IndexOf(*cell) : -1; index >= 0) cells->UpdateCells(index, 1);
      });
    };
  }
  return cell;
}

void UICollectionCells::RecycleCell(int, const Ref<UIView>& cell) {
  std::erase_if(_visibleCells, [&](auto& info) { return info.Cell == cell; });
  if (auto* resizeable = dynamic_cast<IResizeableCell*>(cell.get())) {
    resizeable->OnCellSizeUpdate = nullptr;
    resizeable->CellSizeUpdateInProgress = false;  // nobody will measure it for this item any more
  }
  auto* recyclable = dynamic_cast<IRecyclableCell*>(cell.get());
  // Disposal is the default; only a cell that gets through every step below is kept.
  Connection dispose([&] {
    Guarded([&] { cell->RemoveFromHierarchy(); });
    Guarded([&] { cell->Dispose(); });
  });
  if (!recyclable || !_isRecyclingEnabled || !_provider || cell->IsDisposed()) return;
  // A cell being typed in is not reused, or the focus and keyboard would carry over to a different
  // item.
  if (cell->HasFocus() || cell->GetUserProperty(KeysReturnKey)) return;  // they would be on another item all at once
  Guarded([&] {  // what it does when it leaves the screen may fail: then it is not used again
    if (recyclable->RecycleStrategy() == CellRecycleStrategy::Hide) cell->SetDisplay(false);
    else cell->RemoveFromHierarchy();
    recyclable->PrepareForReuse();
    _scrappedCells.push_back(cell);
    dispose.Keep();
  });
}

void UICollectionCells::RecycleAllCells() {
  if (_layout) _layout->RecycleAllItems();
}

void UICollectionCells::ItemSizeChanged(float position, float delta) {
  auto* collection = Collection();
  if (!collection) return;
  auto& scrollView = *collection->ScrollView();
  const float start = collection->PositionOf(*_section) + _section->CellsOffset() + position;
  // Scrolled to 500, an item that begins at 340 and grows by 20 moves the offset to 520, so what
  // is in view stays put. At the very beginning of the list nothing is adjusted.
  if (scrollView.Value() > std::max(start, 0.0f)) scrollView.AdjustScrollOffset(delta);
}

// --- Empty and loading

float UICollectionCells::UpdateLayout(float min, float max) {
  // The empty cell goes as soon as there are items, an end cell or loading. Only after that is it
  // asked for again, and not before the provider is known to have nothing.
  if (_emptyCell && (CellCount() > 0 || _endCell || _isLoading)) std::exchange(_emptyCell, nullptr)->Dispose();
  if (CellCount() > 0) return UpdateEndCell(_layout->Update(min, max));
  if (_endCell || _isLoading) return UpdateEndCell(0);
  if (!_emptyCell && _provider && _provider->IsKnown() && (_emptyCell = _provider->EmptyCell())) {
    AddPlaceholder(*_emptyCell);
  }
  if (!_emptyCell) return 0;
  // Where nothing is listed there is nothing to scroll to either.
  if (auto& collection = *Collection(); collection.IsVertical()) {
    const float around = _section->CellsOffset() + _section->ResolvedStyle().Padding().bottom;
    const float room = collection.ScrollView()->ViewportSize() - collection.PositionOf(*_section) - around;
    const auto known = _emptyCell->Style().MaxHeight();
    // A keyword means that no height has been set yet. With 800 in view, a section at 100 and 80
    // around the cell, the room is 620; the size is cleared only when that changes, so it isn't
    // measured in every layout.
    if (room > 0 && (known.Keyword() != Engine::StyleKeyword::Undefined || !Approximately(known.Value().Value(), room))) {
      _emptyCell->Style().SetMaxHeight(room);
      collection.ClearElementSize(*_emptyCell);
    }
  }
  return MeasurePlaceholder(*_emptyCell);
}

float UICollectionCells::UpdateEndCell(float start) {
  if (!_endCell) return start;
  // SetEndCell does not add the cell; this does, in the first layout that needs it.
  if (!_endCell->PhysicalParent()) AddPlaceholder(*_endCell);
  _endCell->Style().SetTranslate(Collection()->Along(start));
  return start + MeasurePlaceholder(*_endCell);
}

void UICollectionCells::AddPlaceholder(UIView& cell) {
  UIView::BindHierarchy(&cell);
  auto& style = cell.Style();
  style.SetPosition(Engine::Position::Absolute);
  style.SetLeft(0);
  style.SetTop(0);
  // Pinned on both sides across the axis, it fills the list's width or height, while its length
  // along the axis stays open to be measured.
  if (Collection()->IsVertical()) style.SetRight(0);
  else style.SetBottom(0);
  Collection()->Unmirror(cell);
  Add(cell.Share());
}

// Measured once, when it is on the screen for the first time.
float UICollectionCells::MeasurePlaceholder(UIView& cell) {
  auto& collection = *Collection();
  // A size of 0 stands for not measured. Until the cell is in a panel it counts with its margins
  // alone, and those may still be NaN.
  if (collection.GetElementSize(cell) == 0 && cell.GetPanel()) {
    const Vector2 size = cell.CalculateSize(collection.IsVertical());
    collection.SetElementSize(cell, collection.IsVertical() ? size.y : size.x);
  }
  const auto margin = cell.ResolvedStyle().Margin();
  const float margins = collection.IsVertical() ? margin.top + margin.bottom : margin.left + margin.right;
  return collection.GetElementSize(cell) + (std::isnan(margins) ? 0 : margins);
}

void UICollectionCells::SetLoading(bool loading) {
  if (!_provider) throw Error("The Loading property cannot be set before a Provider is set");
  // Only a change does anything, so SetLoading(false) while nothing is loading leaves another end
  // cell in place.
  if (std::exchange(_isLoading, loading) != loading) SetEndCell(loading ? _provider->LoadingCell() : nullptr);
}

// It gets its place in the next layout, when the list knows this container.
void UICollectionCells::SetEndCell(Ref<UIView> cell) {
  if (const auto old = std::exchange(_endCell, std::move(cell))) old->RemoveFromHierarchy();
  Schedule([this] {
    if (auto* collection = Collection()) collection->UpdateVisibleRange();
  }).Keep();
}

void UICollectionCells::InvalidateSizes() {
  // Sizes are forgotten and the cells given back, so the next layout measures all of them at the
  // new width.
  if (_layout) _layout->InvalidateAllItemSizes();
  RecycleAllCells();
  for (auto& placeholder : {_endCell, _emptyCell}) {
    if (placeholder && Collection()) Collection()->ClearElementSize(*placeholder);
  }
}

// --- Selection

void UICollectionCells::SetSelected(int index, bool selected) {
  const auto found = std::ranges::find(_selection, index);
  if (selected == (found != _selection.end())) return;
  if (selected) _selection.push_back(index);
  else _selection.erase(found);
  // The selection has changed by now, so items without a cell are selected too, but the handler
  // hears only of those with one.
  const auto cell = GetVisibleCell(index);
  if (!cell) return;
  cell->SetCheckedPseudoState(selected);
  // Called through a copy, so a handler may replace or clear itself while it runs.
  if (const auto tell = CellSelectionChanged) tell(*cell, index, selected);
}

void UICollectionCells::Select(int index, bool add) {
  // Checked before the others are deselected, so a wrong index leaves the selection as it was.
  if (index < 0 || index >= CellCount()) throw Error(fmt::format("there is no item {} to be selected", index));
  if (!add) DeselectAll();
  SetSelected(index, true);
}
void UICollectionCells::Deselect(int index) { SetSelected(index, false); }
// Looks at the selection anew in each round, as handlers may change it.
void UICollectionCells::DeselectAll() {
  while (!_selection.empty()) SetSelected(_selection.back(), false);
}
// With 1 and 3 selected, Toggle(3) leaves 1, but Toggle(5) leaves only 5 unless add is set.
void UICollectionCells::Toggle(int index, bool add) {
  if (IsSelected(index)) Deselect(index);
  else Select(index, add);
}

}  // namespace Vaziza::UI
