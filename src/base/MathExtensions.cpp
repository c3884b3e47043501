#include "base/MathExtensions.h"

#include <numbers>

namespace Vaziza {

namespace {

template <class F>
auto Each(Vector3 v, F convert) {
  return Vector3Int{convert(v.x), convert(v.y), convert(v.z)};
}

}  // namespace

Vector3Int FloorToInt(Vector3 v) {
  return Each(v, [](float x) { return Saturate<int>(std::floor(x)); });
}
Vector3Int CeilToInt(Vector3 v) {
  return Each(v, [](float x) { return Saturate<int>(std::ceil(x)); });
}
Vector3Int RoundToInt(Vector3 v) {
  return Each(v, [](float x) { return SaturateRounded<int>(x); });
}

float Snap(float value, float step) { return SaturateRounded<int>(value / step) * step; }
Vector3 Snap(Vector3 v, float step) { return {Snap(v.x, step), Snap(v.y, step), Snap(v.z, step)}; }

Vector3 SnapToGrid(Vector3 v, Vector3Int divisions) {
  auto snap = [](float value, int parts) { return std::floor(value * parts) / parts; };
  return {snap(v.x, divisions.x), snap(v.y, divisions.y), snap(v.z, divisions.z)};
}

Vector3Int ToGridUnits(Vector3 v, Vector3Int divisions) {
  return RoundToInt({v.x * divisions.x, v.y * divisions.y, v.z / divisions.z});
}

int AngleToCardinalIncrement(float angle) { return SaturateRounded<int>(angle) % 360 / 90; }

float DistanceToSegmentClamp(Vector3 p, Vector3 from, Vector3 to) {
  constexpr float outside = std::numeric_limits<float>::max();
  Vector3 segment = to - from;
  float squared = Dot(segment, segment);
  if (squared == 0) return outside;
  float t = Dot(p - from, segment) / squared;
  return t < 0 || t > 1 ? outside : Length(p - (from + segment * t));
}

Vector2 RotateYaw(Vector2 v, float radians) {
  float cosine = std::cos(radians), sine = std::sin(radians);
  return {v.x * cosine - v.y * sine, v.x * sine + v.y * cosine};
}

float EaseInOutSine(float t) { return -(std::cos(std::numbers::pi_v<float> * t) - 1) / 2; }

void EncapsulateOrSet(Rect& r, const Rect& other) { r = r == Rect() ? other : Union(r, other); }

}  // namespace Vaziza
