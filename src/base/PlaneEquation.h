#pragma once
#include "base/Geometry.h"

namespace Vaziza {

// All points for which normal * point + distance is 0; the normal shows to where it is more.
struct PlaneEquation {
  Vector3 normal;
  float distance = 0;

  static PlaneEquation At(Vector3 normal, Vector3 point) {
    normal = Normalized(normal);
    return {normal, -Dot(normal, point)};
  }
  static PlaneEquation Through(Vector3 a, Vector3 b, Vector3 c) { return At(Cross(b - a, c - a), a); }
  float DistanceTo(Vector3 point) const { return Dot(normal, point) + distance; }
};
static_assert(sizeof(PlaneEquation) == 16);

}  // namespace Vaziza
