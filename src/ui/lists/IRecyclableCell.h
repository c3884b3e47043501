#pragma once

namespace Vaziza {

enum class CellRecycleStrategy { RemoveFromHierarchy, Hide };

// A cell that a list uses again for other items. Lists bind it again each time.
class IRecyclableCell {
 public:
  virtual ~IRecyclableCell() = default;
  virtual int CellType() const = 0;  // as the list's provider numbers its kinds of cells; the list sets it
  virtual void SetCellType(int type) = 0;
  // What the list does with it meanwhile. Cells that are costly to lay out are better hidden.
  virtual CellRecycleStrategy RecycleStrategy() const { return CellRecycleStrategy::RemoveFromHierarchy; }
  virtual void PrepareForReuse() {}  // it has left the screen
};

}  // namespace Vaziza
