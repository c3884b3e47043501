#pragma once

namespace Vaziza {

class IUpdatableCell {
 public:
  virtual ~IUpdatableCell() = default;
  virtual void UpdateCell() = 0;  // its item may have changed
};

// A cell that changes its size by itself: when a text unfolds, when a picture arrives.
class IResizeableCell : public IUpdatableCell {
 public:
  std::function<void()> OnCellSizeUpdate;  // the list sets it while it shows the cell, and measures again
  bool CellSizeUpdateInProgress = false;   // until the list has measured

  void NotifyCellSizeUpdated() {
    if (!OnCellSizeUpdate || CellSizeUpdateInProgress) return;
    CellSizeUpdateInProgress = true;
    const auto update = OnCellSizeUpdate;  // the list may take it away meanwhile
    update();
  }
  void UpdateCell() override {
    if (std::exchange(CellSizeUpdateInProgress, false)) return;  // the list only measures, as the cell has asked for
    const Connection restore([this, notify = std::exchange(OnCellSizeUpdate, nullptr)] { OnCellSizeUpdate = notify; });
    UpdateResizeableCell();
  }

 protected:
  virtual void UpdateResizeableCell() = 0;
};

}  // namespace Vaziza
