/*
 * Passes changes of single cells on to the collection that shows them, wrapped in its
 * PerformUpdates. A provider must belong to a list before its cells are changed.
 */
#include "ui/UICollectionProvider.h"

#include "ui/UICollection.h"
#include "ui/UILoadingCell.h"

namespace Vaziza::UI {

Ref<UIView> UICollectionProvider::LoadingCell() { return UILoadingCell::Create(); }

void UICollectionProvider::PerformUpdates(const std::function<void()>& updates) {
  // Thrown before updates runs, so a failed call changes no cells.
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
  // Removal and insertion share one update, so the collection gets them together.
  PerformUpdates([&] {
    _cells->RemoveCells(index, 1);
    _cells->InsertCells(index, 1);
  });
}
void UICollectionProvider::UpdateCell(int index) {
  // Does nothing while the list is absent or hidden, where the other changes would throw without a
  // list.
  if (_cells && _cells->IsHierarchyDisplayed()) UpdateCellIgnoreVisibility(index);
}
void UICollectionProvider::UpdateCellIgnoreVisibility(int index) {
  PerformUpdates([&] { _cells->UpdateCells(index, 1); });
}

}  // namespace Vaziza::UI
