#pragma once
#include <optional>

#include "base/Geometry.h"

namespace Vaziza {

// Moves, turns, scales, mirrors and slants in the plane.
struct Transform2D {
  Vector2 x{1, 0}, y{0, 1}, origin;  // where the axes and the origin go

  static constexpr Transform2D Translate(Vector2 offset) { return {{1, 0}, {0, 1}, offset}; }
  static constexpr Transform2D Scale(Vector2 factors) { return {{factors.x, 0}, {0, factors.y}, {}}; }
  static Transform2D Rotate(float degrees);  // from x to y: clockwise on the screen, where y goes down
  // Scales, turns from y to x, then moves: clockwise where y goes up.
  static Transform2D TRS(Vector2 translation, float degrees, Vector2 scale);
  constexpr Vector2 operator()(Vector2 p) const { return x * p.x + y * p.y + origin; }
  std::optional<Transform2D> Inverse() const;  // none if it flattens the plane

  friend constexpr bool operator==(const Transform2D&, const Transform2D&) = default;
  friend constexpr Transform2D operator*(const Transform2D& a, const Transform2D& b) {  // b first
    return {a.x * b.x.x + a.y * b.x.y, a.x * b.y.x + a.y * b.y.y, a(b.origin)};
  }
};

}  // namespace Vaziza
