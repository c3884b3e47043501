#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollectionCells;

// A cell that wants to know the size that it gets, before it is laid out for the first time.
class ISelfSizingCell {
 public:
  virtual ~ISelfSizingCell() = default;
  virtual void PreCalculateSize(float width, float height) = 0;  // infinite: as large as it needs
};

// Places the items of one container along the axis in which its list scrolls, and decides which of them need a cell.
// Positions and lengths are those in the container.
class UICollectionLayout {
 public:
  virtual ~UICollectionLayout() = default;
  virtual void Bind(UICollectionCells& host) { _host = &host; }  // again when the axis changes
  void Unbind() { _host = nullptr; }                             // whoever holds it may go on

  virtual int Count() const = 0;
  virtual void Insert(int index, int count) = 0;  // at the end if there are not so many
  virtual void Remove(int index, int count) = 0;  // those that exist
  virtual void RemoveAll() = 0;

  // Gives cells to what lies between the two positions, or near them, and to nothing else. The length of all items.
  virtual float Update(float min, float max) = 0;
  virtual void UpdateSize(int index, int count) = 0;  // their content has changed
  virtual void InvalidateAllItemSizes() = 0;          // for cells that are made from now on
  virtual void RecycleAllItems() = 0;
  virtual float GetCellOffset(int index) = 0;
  virtual Ref<UIView> GetVisibleCell(int index) const = 0;  // none if it has no cell

 protected:
  // Who hears of cells that come and go may change the list: so layouts write down first what is different.
  static void TellVisible(UIView& cell, bool isVisible);
  void RecycleCell(int index, const Ref<UIView>& cell, bool wasVisible);
  std::optional<Ref<UIView>> InstantiateCell(int index);  // none if the list is another one by now

  UICollectionCells* _host = nullptr;
};

}  // namespace Vaziza::UI
