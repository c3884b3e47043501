/*
 * Passes a provider's changes on to the cells of its container, wrapped in the list's own
 * PerformUpdates. Outside a container there is no cells pointer: PerformUpdates and
 * ChangeBehindFade then throw, while UpdateCell and UpdateSingleCell do nothing. A change behind a
 * fade waits until the hiding tween stops, and the showing tween follows it.
 */
#include "ui/lists/UICollectionProvider.h"

#include "ui/UIAnimation.h"
#include "ui/lists/IResizeableCell.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UILoadingCell.h"

namespace Vaziza::UI {

Ref<UIView> UICollectionProvider::LoadingCell() { return UILoadingCell::Create(); }

void UICollectionProvider::PerformUpdates(const std::function<void()>& updates) {
  if (!_cells || !_cells->Collection()) throw Error("the provider is in no list");
  _cells->Collection()->PerformUpdates(updates);
}

void UICollectionProvider::AddCells(int count) {
  PerformUpdates([&] { _cells->AddCells(count); });
}
void UICollectionProvider::InsertCell(int index) {
  PerformUpdates([&] { _cells->InsertCells(index, 1); });
}
void UICollectionProvider::RemoveCell(int index) {
  PerformUpdates([&] { _cells->RemoveCells(index, 1); });
}
void UICollectionProvider::RebuildCell(int index) {
  // Both steps share one update and one index, so the items after it keep their numbers: of five
  // items four are left for a moment, then five again.
  PerformUpdates([&] {
    _cells->RemoveCells(index, 1);
    _cells->InsertCells(index, 1);
  });
}
void UICollectionProvider::UpdateCell(int index) {
  if (_cells && _cells->IsHierarchyDisplayed()) UpdateCellIgnoreVisibility(index);
}
void UICollectionProvider::UpdateCellIgnoreVisibility(int index) {
  const auto cell = _cells->GetVisibleCell(index);
  if (cell && !dynamic_cast<IUpdatableCell*>(cell.get())) return RebuildCell(index);  // it knows nothing of its item
  PerformUpdates([&] { _cells->UpdateCells(index, 1); });
}

void UICollectionProvider::ReloadAllCellsWithAnimation(int newCellsCount) {
  ChangeBehindFade([this, newCellsCount] {
    PerformUpdates([&] {
      _cells->RemoveAllCells();
      _cells->AddCells(newCellsCount);
    });
  });
}

void UICollectionProvider::ChangeBehindFade(std::function<void()> change, std::function<void()> onShown) {
  if (!_cells) throw Error("the provider is in no list");
  UIAnimation::CellsHidingTween(*_cells)
      .OnStop([weak = weak_from_this(), cells = _cells, change = std::move(change), onShown = std::move(onShown)] {
        // The provider may have gone during the fade, or sit in another container by now. Then the
        // change is skipped, but the cells are still faded in.
        const auto self = weak.lock();
        if (self && self->_cells == cells) Guarded(change);  // or the list would never come back
        auto showing = UIAnimation::CellsShowingTween(*cells);  // whoever is in there now
        if (onShown) showing.OnStop(onShown);
        showing.Play();
      })
      .Play();
}

void UISingleCellProvider::UpdateSingleCell() {
  const auto cell = Cells() ? Cells()->GetVisibleCell(0) : nullptr;
  if (!cell) return;
  // Bound first, so that an updatable cell is updated with its new content. A cell of another kind
  // is replaced by the next call.
  BindCell(*cell, 0);
  UpdateCellIgnoreVisibility(0);
}

}  // namespace Vaziza::UI
