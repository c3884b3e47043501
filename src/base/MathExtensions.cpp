#include "base/MathExtensions.h"

#include "base/Numbers.h"

namespace Vaziza {

Vector3Int FloorToInt(Vector3 v) {
  return {Saturate<int>(std::floor(v.x)), Saturate<int>(std::floor(v.y)), Saturate<int>(std::floor(v.z))};
}
Vector3Int CeilToInt(Vector3 v) {
  return {Saturate<int>(std::ceil(v.x)), Saturate<int>(std::ceil(v.y)), Saturate<int>(std::ceil(v.z))};
}

float DistanceToSegmentClamp(Vector3 p, Vector3 from, Vector3 to) {
  constexpr float outside = std::numeric_limits<float>::max();
  Vector3 segment = to - from;
  float squared = Dot(segment, segment);
  if (squared == 0) return outside;
  float t = Dot(p - from, segment) / squared;
  return t < 0 || t > 1 ? outside : Length(p - (from + segment * t));
}

}  // namespace Vaziza
