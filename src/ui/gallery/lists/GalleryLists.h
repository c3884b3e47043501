#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UIPullToRefresh;

// A list with everything that lists can have: cells of mixed heights, a grid, another list across, a refresh.
class GalleryLists : public UIView {
  VIEW(GalleryLists)

 protected:
  void Bind() override;

 private:
  BIND(UIPullToRefresh, _refresh);
  BIND(UICollectionCells, _people);
  BIND(UICollectionCells, _items);
  BIND(UICollectionCells, _messages);
};

}  // namespace Vaziza::UI
