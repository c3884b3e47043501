/*
 * Builds rotations, combined transforms and inverses from axis images.
 */
#include "base/Transform2D.h"

#include "base/Numbers.h"

namespace Vaziza {

Transform2D Transform2D::Rotate(float degrees) {
  float sine = std::sin(degrees * DegreesToRadians), cosine = std::cos(degrees * DegreesToRadians);
  return {{cosine, sine}, {-sine, cosine}, {}};
}

Transform2D Transform2D::TRS(Vector2 translation, float degrees, Vector2 scale) {
  // Rotate turns from x to y, hence the minus: 90 degrees sends (1, 0) to (0, -1).
  return Translate(translation) * Rotate(-degrees) * Scale(scale);
}

std::optional<Transform2D> Transform2D::Inverse() const {
  float determinant = x.x * y.y - x.y * y.x;
  // Negated so that a NaN determinant is refused too.
  if (!(std::abs(determinant) > 1e-12f)) return std::nullopt;
  Transform2D turned{Vector2{y.y, -x.y} / determinant, Vector2{-y.x, x.x} / determinant, {}};
  // The origin is still zero here, so this applies the inverted axes alone.
  turned.origin = -turned(origin);
  return turned;
}

}  // namespace Vaziza
