#pragma once
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

enum class CellLayout { Rectangle, Hexagon, Isometric, IsometricZAsY };  // scripts know the numbers
enum class CellSwizzle { XYZ, XZY, YXZ, YZX, ZXY, ZYX };

// Places in cells, as rows and columns of a board. Cells lie in the plane of x and y unless their axes are swapped; those
// between whole ones count, too.
class GridLayout : public Behaviour {
 public:
  Vector3 cellSize{1, 1, 0}, cellGap{};
  CellLayout cellLayout = CellLayout::Rectangle;
  CellSwizzle cellSwizzle = CellSwizzle::XYZ;

  Vector3 CellToLocal(Vector3 cell) const;
  Vector3 LocalToCell(Vector3 local) const;
  Vector3 CellCenter() const;  // within a cell
  Bounds LocalBoundsOf(Vector3 origin, Vector3 size) const;  // of so many cells

  static Vector3 Swizzle(CellSwizzle swizzle, Vector3 position);
  static Vector3 InverseSwizzle(CellSwizzle swizzle, Vector3 position);

 protected:
  void ReadFields(ComponentFields& fields) override;
};

class Grid final : public GridLayout {};

}  // namespace Vaziza::Engine
