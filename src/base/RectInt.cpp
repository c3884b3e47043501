/*
 * Rounds float rectangles and boxes to whole units, turns cells back into a box, and merges
 * rectangles by their outermost edges.
 */
#include "base/RectInt.h"

#include "base/MathExtensions.h"

namespace Vaziza {

RectInt ToRectInt(const Rect& r) {
  return {Saturate<int>(r.x), Saturate<int>(r.y), Saturate<int>(r.width), Saturate<int>(r.height)};
}

RectInt FractionalToRectInt(const Rect& fractions, int width, int height) {
  auto pixels = [](float fraction, int size) { return Saturate<int>(std::clamp(fraction, 0.0f, 1.0f) * size); };
  return {pixels(fractions.x, width), pixels(fractions.y, height), pixels(fractions.width, width),
          pixels(fractions.height, height)};
}

RectInt Encapsulate(const RectInt& a, const RectInt& b) {
  // Both edges of each rectangle take part, so a negative width works: x 5 with width -3 spans 2
  // to 5.
  auto [left, right] = std::minmax({a.x, a.x + a.width, b.x, b.x + b.width});
  auto [bottom, top] = std::minmax({a.y, a.y + a.height, b.y, b.y + b.height});
  return RectInt::FromMinMax({left, bottom}, {right, top});
}

RectInt Encapsulate(const RectInt& r, Vector2Int point) { return Encapsulate(r, RectInt{point.x, point.y, 0, 0}); }

BoundsInt ToBoundsInt(const Bounds& box, float threshold) {
  Vector3 margin{threshold, threshold, threshold};
  // Both faces move inwards before rounding outwards: with threshold 0.1, 0.95 to 3.05 becomes
  // 1.05 to 2.95, hence cells 1 and 2.
  Vector3Int min = FloorToInt(box.Min() + margin);
  return {min, CeilToInt(box.Max() - margin) - min};
}

Bounds ToBounds(const BoundsInt& cells) {
  Vector3 extents = ToVector3(cells.size) * 0.5f;
  return {ToVector3(cells.position) + extents, extents};
}

}  // namespace Vaziza
