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

// Fills the list with pulsing placeholders if its first page takes a moment, and fades from them to the items. A refresh
// for which somebody waits fades from the old items to the new ones.
template <class T>
class UICollectionSkeletonAsyncProvider : public UICollectionAsyncProvider<T> {
  using Base = UICollectionAsyncProvider<T>;

 public:
  static constexpr double SkeletonDelay = 0.3;  // seconds

  using Base::Base;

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
    _delay.Close();
    _skeletons.SetShown(false);
    if (this->Cells()) _fade.Reset(*this->Cells());
    Base::Unbind();
  }
  Ref<UIView> LoadingCell() override { return _isFirstLoad ? nullptr : Base::LoadingCell(); }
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
    if (_skeletons.AreShown()) HideSkeletons();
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
    _isFirstLoad = !this->IsKnown() && this->Items().empty();
    if (!_isFirstLoad) return;
    _delay = this->Cells()->Schedule(
        [this] {
          if (this->Items().empty()) ShowSkeletons();
        },
        {.delay = SkeletonDelay});
  }
  Task<> OnDataLoadedAsync() override {
    _delay.Close();
    if (!this->Cells() || (!_skeletons.AreShown() && !this->IsAwaited())) co_return;
    co_await _fade.HideAsync(*this->Cells());
    if (this->Cells() && _skeletons.AreShown()) HideSkeletons();
  }
  void OnLoadingFinished(bool) override {
    _delay.Close();
    _isFirstLoad = false;
    if (!this->Cells()) return;
    if (_skeletons.AreShown()) HideSkeletons();
    _fade.Show(*this->Cells());
  }

 private:
  void ShowSkeletons() {
    _skeletons.SetShown(true);
    this->PerformUpdates([&] {
      this->Cells()->RemoveAllCells();
      this->Cells()->AddCells(NumberOfSkeletonCells());
    });
  }
  void HideSkeletons() {
    _skeletons.SetShown(false);
    this->PerformUpdates([&] {
      this->Cells()->RemoveAllCells();
      this->InsertInitialCells();
    });
  }

  SkeletonCells _skeletons;
  CellsFade _fade;
  Connection _delay;
  bool _isFirstLoad = false;
};

}  // namespace Vaziza::UI
