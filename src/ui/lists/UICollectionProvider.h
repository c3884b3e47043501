#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollectionCells;

// Tells a container of cells what to show:
//
//   class FriendsProvider : public UICollectionProvider {
//     void Bind() override { AddCells(friends.size()); }
//     Ref<UIView> CellForIndex(int) override { return UIView::Instantiate<UIFriendCell>(); }
//     void BindCell(UIView& cell, int index) override { static_cast<UIFriendCell&>(cell).Show(friends[index]); }
//   };
//   _friends->SetProvider(std::make_shared<FriendsProvider>());
//
// Cells that are an IRecyclableCell serve one item after another: BindCell sets everything that they show. Whatever a
// cell loads for its item it loads with RunAsync, which is cancelled when the cell goes on to another.
class UICollectionProvider : public std::enable_shared_from_this<UICollectionProvider> {
 public:
  virtual ~UICollectionProvider() = default;
  UICollectionProvider() = default;
  UICollectionProvider(const UICollectionProvider&) = delete;

  virtual Ref<UIView> CellForIndex(int index) = 0;  // a new one
  virtual void BindCell(UIView& /*cell*/, int /*index*/) {}
  virtual int TypeForIndex(int /*index*/) { return 0; }  // cells are used again for items of the same type
  virtual float EstimatedSizeForIndex(int /*index*/) { return -1; }  // along the axis; negative: nobody knows
  virtual Ref<UIView> EmptyCell() { return nullptr; }  // a new one for a list without items
  virtual bool IsKnown() const { return true; }  // before that nobody can say that it has none
  virtual Ref<UIView> LoadingCell();                  // a new one for its end, while more is loading

  virtual void Bind() {}     // it has got its container: add cells, listen to what may change them
  virtual void Unbind() {}   // it loses it; the cells have gone already, and Cells() too if nobody has disposed it
  virtual void Dispose() {}  // the container is disposed

  UICollectionCells* Cells() const { return _cells; }  // none while it is in no container

  void PerformUpdates(const std::function<void()>& updates);  // of the list
  void AddCells(int count);
  void InsertCell(int index);
  void RemoveCell(int index);
  void RebuildCell(int index);  // binds it again, and measures it
  void UpdateCell(int index);   // lets it look at its item again, unless nobody sees it
  void UpdateCellIgnoreVisibility(int index);
  void ReloadAllCellsWithAnimation(int newCellsCount);  // fades the old ones out and the new ones in

 protected:
  // What `change` does to the cells happens while they are out of sight.
  void ChangeBehindFade(std::function<void()> change, std::function<void()> onShown = nullptr);

 private:
  friend class UICollectionCells;
  UICollectionCells* _cells = nullptr;
};

// One that is made of functions, for simple lists.
class UICollectionDelegateProvider final : public UICollectionProvider {
 public:
  explicit UICollectionDelegateProvider(std::function<Ref<UIView>(int index)> cellFromIndex,
                                        std::function<void(UIView& cell, int index)> bindCell = nullptr)
      : _cellFromIndex(std::move(cellFromIndex)), _bindCell(std::move(bindCell)) {}
  Ref<UIView> CellForIndex(int index) override { return _cellFromIndex(index); }
  void BindCell(UIView& cell, int index) override {
    if (_bindCell) _bindCell(cell, index);
  }

 private:
  const std::function<Ref<UIView>(int)> _cellFromIndex;
  const std::function<void(UIView&, int)> _bindCell;
};

// For a part of a list that is one view.
class UISingleCellProvider final : public UICollectionProvider {
 public:
  explicit UISingleCellProvider(std::function<Ref<UIView>()> cellFactory,
                                std::function<void(UIView& cell)> bindCell = nullptr)
      : _cellFactory(std::move(cellFactory)), _bindCell(std::move(bindCell)) {}
  void Bind() override { AddCells(1); }
  Ref<UIView> CellForIndex(int) override { return _cellFactory(); }
  void BindCell(UIView& cell, int) override {
    if (_bindCell) _bindCell(cell);
  }
  void UpdateSingleCell();                      // binds the view again
  void RebuildSingleCell() { RebuildCell(0); }  // with another view

 private:
  const std::function<Ref<UIView>()> _cellFactory;
  const std::function<void(UIView&)> _bindCell;
};

}  // namespace Vaziza::UI
