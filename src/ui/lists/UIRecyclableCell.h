#pragma once
#include "ui/UIView.h"
#include "ui/lists/IRecyclableCell.h"

namespace Vaziza::UI {

// The base of the cells of long lists.
class UIRecyclableCell : public UIView, public IRecyclableCell {
  VIEW(UIRecyclableCell)

 public:
  int CellType() const override { return _cellType; }
  void SetCellType(int type) override { _cellType = type; }
  void PrepareForReuse() override { CancelAsync(); }  // what it was loading belongs to another item

 private:
  int _cellType = 0;
};

}  // namespace Vaziza::UI
