/*
 * Takes the smallest and largest coordinates of all four transformed corners, since after a turn
 * the outermost may be others than Min and Max.
 */
#include "engine/Plane.h"

namespace Vaziza::Engine {

Rect BoundsOf(const Rect& rect, const Transform2D& transform) {
  Vector2 a = transform(rect.Min()), b = transform(rect.Max());
  Vector2 c = transform({rect.Max().x, rect.y}), d = transform({rect.x, rect.Max().y});
  return Rect::FromMinMax({std::min({a.x, b.x, c.x, d.x}), std::min({a.y, b.y, c.y, d.y})},
                          {std::max({a.x, b.x, c.x, d.x}), std::max({a.y, b.y, c.y, d.y})});
}

}  // namespace Vaziza::Engine
