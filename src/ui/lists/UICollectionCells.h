#pragma once
#include "ui/lists/UICollectionGridLayout.h"
#include "ui/lists/UICollectionProvider.h"
#include "ui/lists/UICollectionStackLayout.h"

namespace Vaziza::UI {

class UICollection;
class UICollectionSection;

// The cells of one section of a list. Its provider says what they show, its layout where they are; only those that are
// visible exist, and they are used again and again.
class UICollectionCells final : public Engine::VisualElement {
  ELEMENT(UICollectionCells)

 public:
  static constexpr std::string_view UssClassName = "collection-cells";

  // Markup says how they are laid out. In code the layout is given here or set; otherwise it is a stack.
  UICollectionCells();
  explicit UICollectionCells(Ref<UICollectionLayout> layout);
  ~UICollectionCells() override;
  void Dispose();  // with its provider and all cells

  UICollectionSection* Section() const { return _section; }
  void BindSection(UICollectionSection& section);
  UICollection* Collection() const;  // none before it is in a list

  const Ref<UICollectionProvider>& Provider() const { return _provider; }
  void SetProvider(Ref<UICollectionProvider> provider);
  UICollectionLayout* CellLayout() const { return _layout.get(); }
  void SetCellLayout(Ref<UICollectionLayout> layout);  // which has no items yet

  // --- Items. They come and go within UICollection::PerformUpdates.

  int CellCount() const { return _layout ? _layout->Count() : 0; }
  bool IsEmpty() const { return CellCount() == 0 && !_emptyCell && (!_endCell || _isLoading); }
  void AddCells(int count) { InsertCells(-1, count); }
  void InsertCells(int index, int count);  // -1: at the end
  void RemoveCells(int index, int count);
  void RemoveAllCells() { RemoveAllCells(true); }
  void UpdateCells(int index, int count);  // their content has changed

  bool Loading() const { return _isLoading; }  // shows at its end that more is to come
  void SetLoading(bool loading);
  void SetEndCell(Ref<UIView> cell);  // after the last item; it goes when the next page is loading

  // --- Cells that exist

  struct CellInfo {
    Ref<UIView> Cell;
    int Index;  // of the item that it shows
  };
  const std::vector<CellInfo>& VisibleCells() const { return _visibleCells; }
  int IndexOf(const UIView& cell) const;  // -1 if it shows no item
  Ref<UIView> GetVisibleCell(int index) const { return _layout ? _layout->GetVisibleCell(index) : nullptr; }
  void ScrollTo(int index, float padding = 0);  // the item begins so far below the list's upper edge

  // --- Selection: items whose cells are checked. It follows them when others come and go.

  std::function<void(UIView& cell, int index, bool selected)> CellSelectionChanged;  // for cells that exist
  const std::vector<int>& Selection() const { return _selection; }  // the latest last
  bool IsSelected(int index) const { return std::ranges::find(_selection, index) != _selection.end(); }
  void Select(int index, bool add = false);  // alone, or with the others; throws if there is no such item
  void Deselect(int index);
  void DeselectAll();
  void Toggle(int index, bool add = false);

  // --- For layouts, sections and lists

  Ref<UIView> InstantiateCell(int index);  // none if that fails
  void RecycleCell(int index, const Ref<UIView>& cell);
  void RecycleAllCells();
  void InvalidateSizes();  // the list is wider or narrower
  void ItemSizeChanged(float position, float delta);  // what is below it stays where it is, if it begins above the list
  float UpdateLayout(float min, float max);           // the length of everything

  // What markup says of the layout, which is made when the container gets into a list.
  struct LayoutMarkup {
    std::string layout = "stack";  // or "grid"
    bool isByOrientation = false;  // a grid in landscape, a stack otherwise
    float estimatedSize = 40, spacing = 0, windowInsetMultiplier = 1;
    int columns = 0;
    std::optional<int> columnsLandscape;
    bool fixedHeight = false, centerContent = true, autoSpacing = true;
    std::string cellAspectRatio;  // "3:4"
  };
  LayoutMarkup FromMarkup;

 private:
  Ref<UICollectionLayout> MakeLayout() const;
  void FollowOrientation();
  Ref<UIView> MakeCell(int index);
  void RequireUpdates(std::string_view operation, std::string_view purpose) const;
  void RemoveAllCells(bool recycle);
  void DisposeScrapped();
  void SetSelected(int index, bool selected);
  float UpdateEndCell(float start);
  void AddPlaceholder(UIView& cell);
  float MeasurePlaceholder(UIView& cell);

  Ref<UICollectionProvider> _provider;
  Ref<UICollectionLayout> _layout;  // scripts go on using theirs
  std::vector<CellInfo> _visibleCells;
  std::vector<Ref<UIView>> _scrappedCells;  // that wait for another item
  std::vector<int> _selection;
  Ref<UIView> _emptyCell, _endCell;
  bool _isRecyclingEnabled = true, _isLoading = false;
  UICollectionSection* _section = nullptr;
  Connection _orientation;
};

}  // namespace Vaziza::UI
