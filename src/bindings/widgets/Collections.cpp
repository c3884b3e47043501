/*
 * Binds lists, their sections, cells and layouts for Lua scripts. Indexes and counts come straight
 * from scripts, so helpers clamp runs to what exists, cap growth, and raise NullUse where a needed
 * list or layout is absent. Insertions go straight to the cells during an update and are otherwise
 * handed to the list for later, while removals and updates of cells go through at once. SetLayout
 * records which cells a layout was given to, and RequireList reads that record back before a
 * layout does work that needs a list.
 */
#include "ui/lists/UICollection.h"

#include "engine/MissingArgument.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"

namespace Vaziza::Lua {

namespace {

using Engine::VisualElement;
using UI::UICollection;
using UI::UICollectionCells;
using UI::UICollectionGridLayout;
using UI::UICollectionLayout;
using UI::UICollectionSection;
using UI::UICollectionStackLayout;
using UI::UIView;
using Flag = std::optional<bool>;
using Padding = std::optional<float>;

// Caps the columns of a grid as well as the cells of a list.
constexpr int MostCells = 100'000;

// Elements come from the world's WorldElements, unlike the layouts further down, which are made
// with make_shared.
template <class T>
Ref<T> Make() { return WorldElements::Here().Make<T>(); }

const Bound collection = Bind<UICollection, UIView>("UICollection")
    .New<&Make<UICollection>, [](Ref<UI::UIScrollView> scrollView) {
      return WorldElements::Here().Make<UICollection>(std::move(scrollView));
    }>()
    .Getter<"isPerformingUpdates", &UICollection::IsPerformingUpdates>()
    .Getter<"isReversed", &UICollection::IsReversed>().Getter<"scrollView", &UICollection::ScrollView>()
    .Field<"recycleOnHide", &UICollection::RecycleOnHide>()
    .Method<"InitializeSections", &UICollection::InitializeSections>()
    .Method<"PerformUpdates", [](UICollection& collection, Fn<void()> updates) {
      // Tested before the list begins its update, so a nil function leaves the list as it was.
      if (!updates) throw Error("updates need a function");
      collection.PerformUpdates(updates);
    }>()
    .Method<"Rebuild", [](UICollection& collection, Flag sections) { collection.Rebuild(sections.value_or(false)); }>()
    .Method<"ScrollTo", [](UICollection& collection, UICollectionCells* cells, int index, Padding padding) {
      if (!cells) throw Engine::MissingArgument("cells");
      // Cells that exist but are in no section raise a different error from cells that were not
      // given.
      if (!cells->Section()) throw NullUse();
      collection.ScrollTo(*cells, index, padding.value_or(0));
    }>()
    .Method<"ScrollToBeginning", [](UICollection& collection) { collection.ScrollToBeginning(); },
            [](UICollection& collection, float seconds) { collection.ScrollToBeginning(seconds); }>()
    .Method<"ScrollToEnd", &UICollection::ScrollToEnd>()
    .Getter<"gesturePriority", &UICollection::GesturePriority>();

const Bound section = Bind<UICollectionSection, VisualElement>("UICollectionSection")
    .New<&Make<UICollectionSection>, [](Ref<UICollectionCells> cells) {
      return WorldElements::Here().Make<UICollectionSection>(std::move(cells));
    }>()
    .Getter<"cells", &UICollectionSection::Cells>().Getter<"collection", &UICollectionSection::Collection>()
    .Method<"InvalidateLayout", &UICollectionSection::InvalidateLayout>()
    .Method<"Rebuild", &UICollectionSection::Rebuild>().Method<"UpdateLayout", &UICollectionSection::UpdateLayout>();

// ---- Cells

UICollection& ListOf(UICollectionCells& cells) {
  // Some callers, such as Remove, want just the check and ignore the list that is returned.
  if (auto* list = cells.Collection()) return *list;
  throw NullUse();
}
// Serves callers that need a layout but no list, such as Update and cellCount. Cells may have
// either one without the other, so a method has to pick the guard for what it uses.
UICollectionLayout& LayoutOf(UICollectionCells& cells) {
  if (auto* layout = cells.CellLayout()) return *layout;
  throw NullUse();
}

// Scripts may name any numbers. What there is of them:
struct Run {
  // As Within fills it, index lies between 0 and the number of items, count is not negative, and
  // the run ends no later than the last item.
  int index, count;
};
// Cuts a run down to the items there are. Of 10 items, index 8 and count 5 give 8 and 2; index -2
// and count 5 give 0 and 3, as the part before the start is lost and not shifted. Index 12 gives
// 10 and 0, and a negative count gives 0. The end is summed in 64 bits, so a huge count cannot
// overflow.
Run Within(int items, int index, int count) {
  const int begin = std::clamp(index, 0, items);
  return {begin, int(std::clamp(int64_t(index) + count, int64_t(begin), int64_t(items))) - begin};
}

void Insert(UICollectionCells& cells, int index, int count) {
  // With 99,990 cells, ten more pass and eleven are refused. The test comes first, so too large a
  // count is refused even for cells that are in no list.
  RequireAtMost(double(cells.CellCount()) + count, MostCells, "cells of a list");
  if (count <= 0) return;
  auto& list = ListOf(cells);
  // Within an update the call goes through directly. Putting it off would let a later removal in
  // the same update run before it and hit other indexes than the script meant.
  if (list.IsPerformingUpdates()) return cells.InsertCells(index, count);  // in order with what is removed
  // Functions of cells run while the list is laid out, when it takes none.
  auto shared = std::static_pointer_cast<UICollectionCells>(cells.Share());
  // The captured reference keeps the cells alive until the list runs this. Until then cellCount
  // may still give the old number, even though the script's call has returned.
  list.UpdateSoon([shared, index, count] { shared->InsertCells(index, count); });
}
// Takes effect at once, unlike Insert outside an update. A run that lies wholly beyond the cells
// is passed on with a count of 0.
void Remove(UICollectionCells& cells, int index, int count) {
  ListOf(cells);
  const auto run = Within(cells.CellCount(), index, count);
  cells.RemoveCells(run.index, run.count);
}
// Measures the run against the count of the layout and not that of the cells, so it needs a layout
// but does not ask for a list.
void Update(UICollectionCells& cells, int index, int count) {
  const auto run = Within(LayoutOf(cells).Count(), index, count);
  cells.UpdateCells(run.index, run.count);
}
// Gives -1 for a nil cell, which Choice, Deselect and IsSelected then treat like any other index
// that was not found.
int IndexOf(UICollectionCells& cells, UIView* cell) { return cell ? cells.IndexOf(*cell) : -1; }

// A cell is chosen by its number, or by what shows it now. What shows none leaves nothing chosen.
template <void (UICollectionCells::*choose)(int, bool)>
struct Choice {
  static void ByIndex(UICollectionCells& cells, int index, Flag add) {
    // Called for its check alone: choosing by index without a layout raises NullUse. A missing add
    // flag counts as false.
    LayoutOf(cells);
    (cells.*choose)(index, add.value_or(false));
  }
  static void ByCell(UICollectionCells& cells, UIView* cell, Flag add) {
    // Select with nil clears the selection, and with nil and true it leaves the selection alone.
    // The same holds for Toggle, and for a cell that shows no index at the moment. Neither of
    // these cases asks for a layout.
    if (const int index = IndexOf(cells, cell); index >= 0) ByIndex(cells, index, add);
    else if (!add.value_or(false)) cells.DeselectAll();
  }
};

void Enumerate(UICollectionCells& cells, Fn<bool(Ref<UIView>, int, bool)> call) {
  if (!call) throw Error("cells are told to a function");
  for (size_t i = 0; i < cells.VisibleCells().size(); ++i) {  // it may change the list
    // The entry is copied, so the cell stays valid through the call even if the script takes it
    // out of the list. The size is read anew each round, which ends the loop in time when the list
    // has shrunk.
    const auto [cell, index] = cells.VisibleCells()[i];
    // The script ends the walk early by returning false.
    if (!call(cell, index, cells.IsSelected(index))) return;
  }
}

// The cells that each layout of a script places.
struct Placed {
  // The layout is just a key here and is not dereferenced through the map. The cells are held
  // weakly, so an entry does not keep an element alive.
  std::map<const UICollectionLayout*, Weak<VisualElement>> cells;
};
template <class L>
void SetLayout(UICollectionCells& cells, Ref<L> layout) {
  auto& placed = ScriptWorld::Here().Part<Placed>().cells;
  // Entries of cells that are gone are swept on each call, which keeps the map from growing with
  // every layout a script has used.
  std::erase_if(placed, [](auto& each) { return each.second.expired(); });
  // Must come before the move below, which empties the reference. A nil layout gets no entry. The
  // entry of the layout used before stays, and RequireList sees that it is out of date.
  if (layout) placed[layout.get()] = cells.Share();
  cells.SetCellLayout(std::move(layout));
}
// Only in a list is there room, and somebody who makes cells.
void RequireList(const UICollectionLayout& layout) {
  auto& placed = ScriptWorld::Here().Part<Placed>().cells;
  const auto found = placed.find(&layout);
  // The cast holds because SetLayout stores nothing but UICollectionCells in this map.
  const auto cells = found == placed.end() ? nullptr : std::static_pointer_cast<UICollectionCells>(found->second.lock());
  // Finding an entry is not enough. If cells were given layout A and then B, A still leads to
  // them, but their CellLayout is B, so A is refused. The same comparison catches an old entry
  // whose address a new layout has taken over.
  if (!cells || cells->CellLayout() != &layout || !cells->Collection()) throw NullUse();
}

const Bound cells = Bind<UICollectionCells, VisualElement>("UICollectionCells")
    .New<&Make<UICollectionCells>>()
    .Getter<"cellCount", [](UICollectionCells& cells) { return LayoutOf(cells).Count(); }>()
    .Getter<"collection", [](UICollectionCells& cells) {
      // Without a section this raises an error; in a section that is in no list, the script gets
      // nil.
      if (!cells.Section()) throw NullUse();
      return cells.Collection();
    }>()
    .Getter<"hasLayout", [](UICollectionCells& cells) { return cells.CellLayout() != nullptr; }>()
    .Getter<"section", &UICollectionCells::Section>()
    .Property<"loading", &UICollectionCells::Loading, [](UICollectionCells& cells, bool loading) {
      // Turning loading off, or turning it on without a provider, needs no list.
      if (loading && cells.Provider()) ListOf(cells);
      cells.SetLoading(loading);
    }>()
    .Property<"provider", &UICollectionCells::Provider, &UICollectionCells::SetProvider>()
    .Getter<"selection", &UICollectionCells::Selection>()
    .Getter<"selectionCount", [](UICollectionCells& cells) { return int(cells.Selection().size()); }>()
    .Getter<"visibleCells", [](UICollectionCells& cells) {
      std::vector<Ref<UIView>> visible;
      for (auto& info : cells.VisibleCells()) visible.push_back(info.Cell);
      return visible;
    }>()

    .Method<"AddCell", [](UICollectionCells& cells) { Insert(cells, -1, 1); }>()
    .Method<"AddCells", [](UICollectionCells& cells, int count) { Insert(cells, -1, count); }>()
    .Method<"InsertCell", [](UICollectionCells& cells, int index) { Insert(cells, index, 1); }>()
    .Method<"InsertCells", &Insert>()
    .Method<"RemoveCell", [](UICollectionCells& cells, int index) { Remove(cells, index, 1); }>()
    .Method<"RemoveCells", &Remove>()
    .Method<"RemoveAllCells", [](UICollectionCells& cells) {
      ListOf(cells);
      cells.RemoveAllCells();
    }>()
    .Method<"UpdateCell", [](UICollectionCells& cells, int index) { Update(cells, index, 1); }>()
    .Method<"UpdateCells", &Update>()

    .Method<"Select", &Choice<&UICollectionCells::Select>::ByCell, &Choice<&UICollectionCells::Select>::ByIndex>()
    .Method<"Toggle", &Choice<&UICollectionCells::Toggle>::ByCell, &Choice<&UICollectionCells::Toggle>::ByIndex>()
    .Method<"Deselect", [](UICollectionCells& cells, UIView* cell) { cells.Deselect(IndexOf(cells, cell)); },
            [](UICollectionCells& cells, int index) { cells.Deselect(index); }>()
    .Method<"DeselectAll", &UICollectionCells::DeselectAll>()
    .Method<"IsSelected", [](UICollectionCells& cells, UIView* cell) { return cells.IsSelected(IndexOf(cells, cell)); },
            [](UICollectionCells& cells, int index) { return cells.IsSelected(index); }>()
    .Method<"SelectionIndexOf", [](UICollectionCells& cells, int index) {
      // Gives the place within the selection, not in the list: with 7 and 2 selected in that
      // order, index 2 gives 1. An index that is not selected gives -1.
      auto found = std::ranges::find(cells.Selection(), index);
      return found == cells.Selection().end() ? -1 : int(found - cells.Selection().begin());
    }>()

    .Method<"EnumerateVisibleCells", &Enumerate>().Method<"GetVisibleCell", &UICollectionCells::GetVisibleCell>()
    .Method<"IndexOf", &IndexOf>()
    .Method<"InstantiateCell", &UICollectionCells::InstantiateCell>()
    .Method<"RecycleCell", [](UICollectionCells& cells, int index, Ref<UIView> cell) {
      if (cell) cells.RecycleCell(index, cell);
    }>()
    .Method<"RecycleAllCells", [](UICollectionCells& cells) { LayoutOf(cells).RecycleAllItems(); }>()
    .Method<"ItemSizeChanged", [](UICollectionCells& cells, int, float position, float delta) {
      // The index that scripts pass first is ignored; the position and the change in size are all
      // that is handed on.
      cells.ItemSizeChanged(position, delta);
    }>()
    .Method<"ScrollTo", [](UICollectionCells& cells, int index, std::optional<int> padding) {
      // Padding is a whole number here, while ScrollTo of the list itself takes a float.
      ListOf(cells).ScrollTo(cells, index, float(padding.value_or(0)));
    }>()
    .Method<"SetLayout", &SetLayout<UICollectionGridLayout>, &SetLayout<UICollectionStackLayout>>()
    .Method<"UpdateLayout", [](UICollectionCells& cells, float min, float max) {
      // Called for its check; the layout it returns is not used.
      LayoutOf(cells);
      return cells.UpdateLayout(min, max);
    }>()
    .Method<"Dispose", &UICollectionCells::Dispose>();

// ---- Layouts

template <class L>
Binding<L> BindLayout(const char* name) {
  // Holds what both kinds of layout share. Each caller adds its own methods to the returned
  // binding.
  auto binding = Bind<L>(name);
  // A cellSizeProvider reads as nil and ignores what is set, and Rebuild does nothing, so scripts
  // that use them run on without an error. Dispose just removes all items, which leaves the layout
  // usable.
  binding.template Getter<"count", [](L& layout) { return layout.Count(); }>()
      .template Property<"cellSizeProvider", [](L&) -> OrNil<bool> { return {}; }, [](L&, OrNil<bool>) {}>()
      .template Method<"Dispose", [](L& layout) { layout.RemoveAll(); }>()
      .template Method<"GetCellOffset", [](L& layout, int index) {
        // A grid answers without a list, and so does a stack for index 0 or below. A later offset
        // in a stack is asked for only when the layout is in a list.
        if (std::is_same_v<L, UICollectionStackLayout> && index > 0) RequireList(layout);
        return layout.GetCellOffset(index);
      }>()
      .template Method<"GetVisibleCell", [](L& layout, int index) { return layout.GetVisibleCell(index); }>()
      .template Method<"Insert", [](L& layout, int index, int count) {
        RequireAtMost(double(layout.Count()) + count, MostCells, "cells of a list");
        // A negative index counts as 0 here, whereas Insert for cells passes -1 on as it is.
        if (count > 0) layout.Insert(std::max(index, 0), count);
      }>()
      .template Method<"Remove", [](L& layout, int index, int count) {
        const auto run = Within(layout.Count(), index, count);
        layout.Remove(run.index, run.count);
      }>()
      .template Method<"RemoveAll", [](L& layout) { layout.RemoveAll(); }>()
      .template Method<"InvalidateAllItemSizes", [](L& layout) { layout.InvalidateAllItemSizes(); }>()
      .template Method<"RecycleAllItems", [](L& layout) { layout.RecycleAllItems(); }>()
      .template Method<"Rebuild", [](L&) {}>()
      .template Method<"Update", [](L& layout, float min, float max) {
        // Needed for both kinds of layout, since updating is what calls for cells to be made.
        RequireList(layout);
        return layout.Update(min, max);
      }>()
      .template Method<"UpdateSize", [](L& layout, int index, int count) {
        // Applies to stacks; the size of grid items can be updated outside a list.
        if (std::is_same_v<L, UICollectionStackLayout>) RequireList(layout);
        const auto run = Within(layout.Count(), index, count);
        layout.UpdateSize(run.index, run.count);
      }>();
  return binding;
}

// Turns a missing, negative, infinite or NaN value into the fallback. Zero passes as a size.
float Sane(std::optional<float> value, float otherwise) {  // what is no size counts as not given
  return value && std::isfinite(*value) && *value >= 0 ? *value : otherwise;
}

const Bound grid = BindLayout<UICollectionGridLayout>("UICollectionGridLayout")
    .New<[](std::optional<float> spacing, std::optional<int> columns, Flag fixedHeight, Flag centerContent,
            std::optional<float> aspectRatio) {
      // Zero gets through Sane, so the options below replace a ratio of 0 with 1 too.
      const float ratio = Sane(aspectRatio, 1);
      return std::make_shared<UICollectionGridLayout>(
          UICollectionGridLayout::Options{.spacing = Sane(spacing, 0),
                                          .columns = std::min(columns.value_or(0), MostCells),
                                          .fixedHeight = fixedHeight.value_or(false),
                                          .centerContent = centerContent.value_or(true),
                                          .cellAspectRatio = ratio > 0 ? ratio : 1});
    }>()
    .Method<"EnforceColumnCount", [](UICollectionGridLayout& layout, int count) {
      // The same upper bound as for the columns given to New.
      layout.EnforceColumnCount(std::min(count, MostCells));
    }>();

const Bound stack = BindLayout<UICollectionStackLayout>("UICollectionStackLayout")
    .New<[](std::optional<float> estimatedSize, std::optional<float> spacing, std::optional<float> windowInset) {
      // The sign of the inset is dropped before the check, so -12 counts as 12, whereas a negative
      // spacing falls back to 0. An estimated size that is missing or invalid becomes 40.
      return std::make_shared<UICollectionStackLayout>(UICollectionStackLayout::Options{
          Sane(estimatedSize, 40), Sane(spacing, 0), Sane(std::abs(windowInset.value_or(0)), 0)});
    }>()
    .Getter<"estimatedItemSize", &UICollectionStackLayout::EstimatedItemSize>()
    .Property<"spacing", &UICollectionStackLayout::Spacing, &UICollectionStackLayout::SetSpacing>();

}  // namespace

}  // namespace Vaziza::Lua
