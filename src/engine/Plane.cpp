#include "engine/Plane.h"

namespace Vaziza::Engine {

Transform2D Transform2D::Rotate(float degrees) {
  float sine = std::sin(degrees * DegreesToRadians), cosine = std::cos(degrees * DegreesToRadians);
  return {{cosine, sine}, {-sine, cosine}, {}};
}

std::optional<Transform2D> Transform2D::Inverse() const {
  float determinant = x.x * y.y - x.y * y.x;
  if (!(std::abs(determinant) > 1e-12f)) return std::nullopt;
  Transform2D turned{Vector2{y.y, -x.y} / determinant, Vector2{-y.x, x.x} / determinant, {}};
  turned.origin = -turned(origin);
  return turned;
}

Rect BoundsOf(const Rect& rect, const Transform2D& transform) {
  Vector2 a = transform(rect.Min()), b = transform(rect.Max());
  Vector2 c = transform({rect.Max().x, rect.y}), d = transform({rect.x, rect.Max().y});
  return Rect::FromMinMax({std::min({a.x, b.x, c.x, d.x}), std::min({a.y, b.y, c.y, d.y})},
                          {std::max({a.x, b.x, c.x, d.x}), std::max({a.y, b.y, c.y, d.y})});
}

}  // namespace Vaziza::Engine
