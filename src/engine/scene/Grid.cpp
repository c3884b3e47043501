/*
 * Converts between the cells of a board and positions local to it, for rectangular, hexagonal and
 * isometric layouts. CellToLocal lays a cell out in x and y and swaps the axes last; LocalToCell
 * undoes the same steps in reverse, so a change to one needs its mirror in the other. Both measure
 * in steps of size plus gap.
 */
#include "engine/scene/Grid.h"

#include "engine/scene/ComponentClass.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(GridLayout);
COMPONENT_CLASS(Grid);

namespace {

constexpr float RowOfHexagons = 0.75f;  // of their height: they reach into each other

// A step of zero, as the default depth of a cell, gives 0 instead of a division by zero.
float Over(float value, float step) { return step != 0 ? value / step : 0; }

// Every other row lies half a cell further, and the way there is straight.
float Shift(float row) {
  // The remainder lies between -1 and 1: row 1 shifts by 0.5, row 2 by 0, row 1.5 by 0.25.
  const float part = std::abs(std::remainder(row, 2.0f));
  return part / 2;
}

}  // namespace

void GridLayout::ReadFields(ComponentFields& fields) {
  Behaviour::ReadFields(fields);
  FIELDS(cellSize, cellGap);
  fields.Keep(cellLayout, cellSwizzle);
}

Vector3 GridLayout::Swizzle(CellSwizzle swizzle, Vector3 p) {
  switch (swizzle) {
    case CellSwizzle::XYZ: break;
    case CellSwizzle::XZY: return {p.x, p.z, p.y};
    case CellSwizzle::YXZ: return {p.y, p.x, p.z};
    case CellSwizzle::YZX: return {p.y, p.z, p.x};
    case CellSwizzle::ZXY: return {p.z, p.x, p.y};
    case CellSwizzle::ZYX: return {p.z, p.y, p.x};
  }
  return p;
}

Vector3 GridLayout::InverseSwizzle(CellSwizzle swizzle, Vector3 p) {
  // These two turn all three axes, so each undoes the other: YZX makes (2, 3, 1) of (1, 2, 3), and
  // this brings it back.
  if (swizzle == CellSwizzle::YZX) return {p.z, p.x, p.y};
  if (swizzle == CellSwizzle::ZXY) return {p.y, p.z, p.x};
  return Swizzle(swizzle, p);  // the others swap two axes
}

Vector3 GridLayout::CellToLocal(Vector3 cell) const {
  const Vector3 step = cellSize + cellGap;
  Vector3 place{cell.x * step.x, cell.y * step.y, cell.z * step.z};
  if (cellLayout == CellLayout::Hexagon) {
    place.x = (cell.x + Shift(cell.y)) * step.x;
    place.y = cell.y * step.y * RowOfHexagons;
  } else if (cellLayout != CellLayout::Rectangle) {
    place.x = (cell.x - cell.y) * step.x / 2;
    place.y = (cell.x + cell.y) * step.y / 2;
    if (cellLayout == CellLayout::IsometricZAsY) place.y += cell.z * step.z;
  }
  return Swizzle(cellSwizzle, place);
}

Vector3 GridLayout::LocalToCell(Vector3 local) const {
  const Vector3 step = cellSize + cellGap, place = InverseSwizzle(cellSwizzle, local);
  Vector3 cell{Over(place.x, step.x), Over(place.y, step.y), Over(place.z, step.z)};
  if (cellLayout == CellLayout::Hexagon) {
    // Rows first, as Shift counts in them.
    cell.y /= RowOfHexagons;
    cell.x -= Shift(cell.y);
  } else if (cellLayout != CellLayout::Rectangle) {
    if (cellLayout == CellLayout::IsometricZAsY) cell.y -= Over(cell.z * step.z, step.y);
    // x holds (column - row) / 2 and y (column + row) / 2, so sum and difference give both back.
    cell = {cell.y + cell.x, cell.y - cell.x, cell.z};
  }
  return cell;
}

Vector3 GridLayout::CellCenter() const {
  return cellLayout == CellLayout::Hexagon ? Vector3() : Vector3{0.5f, 0.5f, cellSize.z != 0 ? 0.5f : 0};
}

Bounds GridLayout::LocalBoundsOf(Vector3 origin, Vector3 size) const {
  Bounds bounds{CellToLocal(origin), {}};
  // The bits of corner choose the sides: 5 adds x and z.
  for (int corner = 1; corner < 8; ++corner) {
    bounds.Encapsulate(
        CellToLocal(origin + Vector3{corner & 1 ? size.x : 0, corner & 2 ? size.y : 0, corner & 4 ? size.z : 0}));
  }
  return bounds;
}

}  // namespace Vaziza::Engine
