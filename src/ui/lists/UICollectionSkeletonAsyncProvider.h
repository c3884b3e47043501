#pragma once
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/lists/UICollectionSkeletonProvider.h"

namespace Vaziza::UI {

// Hides the cells of a list while they are exchanged.
class CellsFade {
 public:
  Task<> HideAsync(UICollectionCells& cells);
  void Show(UICollectionCells& cells);   // smoothly, if they are hidden
  void Reset(UICollectionCells& cells);  // at once

 private:
  bool _isHidden = false;
};

// Fills the list with pulsing placeholders until its first page is there, and fades from them to the items. A refresh
// fades from the old items to the new ones.
template <class T>
class UICollectionSkeletonAsyncProvider : public UICollectionAsyncProvider<T> {
  using Base = UICollectionAsyncProvider<T>;

 public:
  using Base::Base;
  UICollectionSkeletonAsyncProvider() = default;

  Ref<UIView> CellForIndex(int index) override {
    return _skeletons.AreShown() ? SkeletonCell() : this->AsyncCellForIndex(index);
  }
  int TypeForIndex(int index) override {
    return _skeletons.AreShown() ? SkeletonCells::CellType : TypeForCellAtIndex(index);
  }
  void BindCell(UIView& cell, int index) override {
    if (_skeletons.AreShown()) return _skeletons.Bind(cell);
    Base::BindCell(cell, index);
    Bind(cell, index);
  }
  void Unbind() override {
    _skeletons.SetShown(false);
    _fade.Reset(*this->Cells());
    Base::Unbind();
  }
  using Base::Bind;

 protected:
  virtual Ref<UIView> SkeletonCell() = 0;  // a new one
  virtual int NumberOfSkeletonCells() = 0;
  virtual int TypeForCellAtIndex(int /*index*/) { return 0; }
  virtual void Bind(UIView& cell, int index) = 0;
  virtual std::optional<bool> IsLast(int /*index*/) { return std::nullopt; }  // instead of looking at the items

  bool IsLastCell(int index) override { return IsLast(index).value_or(Base::IsLastCell(index)); }
  // Placeholders stand for no items: what changes meanwhile shows when they go.
  void OnPageInserted(bool replace, int cellsAdded, int pageIndex) override {
    if (_skeletons.AreShown()) SetSkeletonCells(false);
    else Base::OnPageInserted(replace, cellsAdded, pageIndex);
  }
  void OnItemInserted(int index) override {
    if (!_skeletons.AreShown()) Base::OnItemInserted(index);
  }
  void OnItemUpdated(int index) override {
    if (!_skeletons.AreShown()) Base::OnItemUpdated(index);
  }
  void OnItemRemoved(int index) override {
    if (!_skeletons.AreShown()) Base::OnItemRemoved(index);
  }

  void OnLoadingStarted() override {
    if (!_didShowSkeletons) SetSkeletonCells(true);
  }
  Task<> OnDataLoadedAsync() override {
    if (!this->Cells() || (_didShowSkeletons && !this->IsRefreshing())) co_return;
    co_await _fade.HideAsync(*this->Cells());
    if (this->Cells() && _skeletons.AreShown()) SetSkeletonCells(false);
  }
  void OnLoadingFinished(bool) override {
    _didShowSkeletons = true;
    if (!this->Cells()) return;
    if (_skeletons.AreShown()) SetSkeletonCells(false);
    _fade.Show(*this->Cells());
  }

 private:
  void SetSkeletonCells(bool show) {
    _skeletons.SetShown(show);
    this->PerformUpdates([&] {
      this->Cells()->RemoveAllCells();
      if (show) this->Cells()->AddCells(NumberOfSkeletonCells());
      else if (!this->Items().empty()) this->Cells()->AddCells(static_cast<int>(this->Items().size()));
    });
  }

  SkeletonCells _skeletons;
  CellsFade _fade;
  bool _didShowSkeletons = false;  // they are for the first load only
};

}  // namespace Vaziza::UI
