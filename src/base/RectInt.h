#pragma once
#include "base/Geometry.h"

// Rectangles and boxes of whole units: pixels, grid cells.
namespace Vaziza {

struct RectInt {
  int x = 0, y = 0, width = 0, height = 0;

  static constexpr RectInt FromMinMax(Vector2Int min, Vector2Int max) {
    return {min.x, min.y, max.x - min.x, max.y - min.y};
  }
  constexpr Vector2Int Position() const { return {x, y}; }
  constexpr Vector2Int Size() const { return {width, height}; }
  constexpr Vector2Int Max() const { return {x + width, y + height}; }
  constexpr bool Contains(const RectInt& r) const {
    return r.x >= x && r.y >= y && r.x + r.width <= x + width && r.y + r.height <= y + height;
  }
  constexpr bool Overlaps(const RectInt& r) const {
    return r.x < x + width && x < r.x + r.width && r.y < y + height && y < r.y + r.height;
  }
  friend constexpr bool operator==(const RectInt&, const RectInt&) = default;
};

struct BoundsInt {
  Vector3Int position, size;

  constexpr Vector3Int Min() const { return position; }
  constexpr Vector3Int Max() const { return position + size; }
  friend constexpr bool operator==(const BoundsInt&, const BoundsInt&) = default;
};

constexpr Rect ToRect(const RectInt& r) { return {float(r.x), float(r.y), float(r.width), float(r.height)}; }
RectInt ToRectInt(const Rect& r);  // towards zero

// From fractions of a picture to its pixels; what lies outside 0..1 is cut off.
RectInt FractionalToRectInt(const Rect& fractions, int width, int height);

// The smallest one that holds both. Negative sizes count from the other corner.
RectInt Encapsulate(const RectInt& a, const RectInt& b);
RectInt Encapsulate(const RectInt& r, Vector2Int point);

// The cells that a box touches, but for those that it enters by less than the threshold.
BoundsInt ToBoundsInt(const Bounds& box, float threshold);
Bounds ToBounds(const BoundsInt& cells);
constexpr BoundsInt Expand(const BoundsInt& cells, int amount) {  // on every side
  Vector3Int margin{amount, amount, amount};
  return {cells.position - margin, cells.size + margin + margin};
}

}  // namespace Vaziza
