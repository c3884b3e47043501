#pragma once
#include "ui/lists/SkeletonLoadingAnimator.h"
#include "ui/lists/UICollectionProvider.h"

namespace Vaziza::UI {

// The placeholders of a list: cells of grey shapes that pulse.
class SkeletonCells {
 public:
  static constexpr int CellType = -1;  // no real cell may have it

  bool AreShown() const { return _areShown; }
  void SetShown(bool shown);
  void Bind(UIView& cell);  // one of them came into view

 private:
  const Ref<SkeletonLoadingAnimator> _animator = std::make_shared<SkeletonLoadingAnimator>();
  bool _areShown = false;
};

// Shows a number of placeholders until it is told that its data is there.
class UICollectionSkeletonProvider : public UICollectionProvider {
 public:
  void ShowSkeletons(bool show);  // or no cells at all
  void HideSkeletonsAndAddCellsWithAnimation(int newCellsCount, std::function<void()> callback = nullptr);

  void Dispose() override { _skeletons.SetShown(false); }

 protected:
  virtual Ref<UIView> SkeletonCell() = 0;  // a new one
  virtual int NumberOfSkeletonCells() = 0;
  virtual Ref<UIView> CellFor(int index) = 0;
  virtual int TypeFor(int /*index*/) { return 0; }
  virtual void Bind(UIView& cell, int index) = 0;
  using UICollectionProvider::Bind;

 private:
  Ref<UIView> CellForIndex(int index) final { return _skeletons.AreShown() ? SkeletonCell() : CellFor(index); }
  int TypeForIndex(int index) final { return _skeletons.AreShown() ? SkeletonCells::CellType : TypeFor(index); }
  void BindCell(UIView& cell, int index) final {
    if (_skeletons.AreShown()) _skeletons.Bind(cell);
    else Bind(cell, index);
  }
  SkeletonCells _skeletons;
};

}  // namespace Vaziza::UI
