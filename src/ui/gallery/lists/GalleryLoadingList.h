#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UICollectionCells;
class UIPullToRefresh;

// A list that is being refreshed and shows placeholders meanwhile.
class GalleryLoadingList : public UIView {
  VIEW(GalleryLoadingList)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UIPullToRefresh, _refresh);
  BIND(UICollectionCells, _cells);
};

}  // namespace Vaziza::UI
