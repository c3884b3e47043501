/*
 * Switches a list between placeholders and real cells, and starts the pulse of a placeholder one
 * pass after it is bound.
 */
#include "ui/lists/UICollectionSkeletonProvider.h"

#include "ui/lists/UICollection.h"

namespace Vaziza::UI {

void SkeletonCells::SetShown(bool shown) {
  _areShown = shown;
  _animator->StopAnimation();
}

void SkeletonCells::Bind(UIView& cell) {
  // In the next pass it has its place, on which the pulse depends
  cell.Schedule([&cell, weak = Weak<SkeletonLoadingAnimator>(_animator), this] {
    const auto animator = weak.lock();
    if (animator && _areShown) animator->AddAnimation(SkeletonLoadingAnimator::GetAnimatableElements({cell.Share()}));
  }).Keep();
}

void UICollectionSkeletonProvider::ShowSkeletons(bool show) {
  // Switched before the cells are exchanged, because the provider's cell methods ask this flag
  // which kind to make and bind.
  _skeletons.SetShown(show);
  PerformUpdates([&] {
    Cells()->RemoveAllCells();
    if (show) Cells()->AddCells(NumberOfSkeletonCells());
  });
}

void UICollectionSkeletonProvider::HideSkeletonsAndAddCellsWithAnimation(int newCellsCount,
                                                                         std::function<void()> callback) {
  ChangeBehindFade(
      [this, newCellsCount] {
        ShowSkeletons(false);
        AddCells(newCellsCount);
      },
      std::move(callback));
}

}  // namespace Vaziza::UI
