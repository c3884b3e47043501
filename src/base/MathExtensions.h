#pragma once
#include "base/Numbers.h"
#include "base/RectInt.h"

namespace Vaziza {

// Components
constexpr Vector3 ZeroX(Vector3 v) { return {0, v.y, v.z}; }
constexpr Vector3 ZeroY(Vector3 v) { return {v.x, 0, v.z}; }
constexpr Vector3 ZeroZ(Vector3 v) { return {v.x, v.y, 0}; }
constexpr Vector3 ZeroXZ(Vector3 v) { return {0, v.y, 0}; }
constexpr Vector3 SetX(Vector3 v, float x) { return {x, v.y, v.z}; }
constexpr Vector3 SetY(Vector3 v, float y) { return {v.x, y, v.z}; }
constexpr Vector3 SetZ(Vector3 v, float z) { return {v.x, v.y, z}; }
constexpr Vector3 SetXZ(Vector3 v, float x, float z) { return {x, v.y, z}; }
inline Vector3 SetSignX(Vector3 v, bool positive) { return SetX(v, positive ? std::abs(v.x) : -std::abs(v.x)); }
inline Vector3 Abs(Vector3 v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }
constexpr Vector3 Reciprocal(Vector3 v) { return {1 / v.x, 1 / v.y, 1 / v.z}; }
constexpr Vector2 ToXY(Vector3 v) { return {v.x, v.y}; }
constexpr Vector2 ToXZ(Vector3 v) { return {v.x, v.z}; }
constexpr Vector4 ToVector4(Vector3 v) { return {v.x, v.y, v.z, 0}; }
constexpr Vector2 ZeroX(Vector2 v) { return {0, v.y}; }
constexpr Vector2 ZeroY(Vector2 v) { return {v.x, 0}; }
constexpr Vector3 ToXYZ(Vector2 v) { return {v.x, v.y, 0}; }
constexpr Vector3 FromXYToXZ(Vector2 v) { return {v.x, 0, v.y}; }
constexpr Vector3Int ZeroX(Vector3Int v) { return {0, v.y, v.z}; }
constexpr Vector3Int ZeroY(Vector3Int v) { return {v.x, 0, v.z}; }
constexpr Vector3Int ZeroZ(Vector3Int v) { return {v.x, v.y, 0}; }
constexpr Vector2Int ToXZ(Vector3Int v) { return {v.x, v.z}; }
constexpr Vector2Int Half(Vector2Int v) { return {v.x / 2, v.y / 2}; }  // towards zero
constexpr Vector3Int Half(Vector3Int v) { return {v.x / 2, v.y / 2, v.z / 2}; }
constexpr float Sqr(float value) { return value * value; }

Vector3Int FloorToInt(Vector3 v);
Vector3Int CeilToInt(Vector3 v);
Vector3Int RoundToInt(Vector3 v);
inline Vector3Int ToVector3Int(Vector3 v) { return FloorToInt(v); }
constexpr Vector3 ToVector3(Vector3Int v) { return {float(v.x), float(v.y), float(v.z)}; }

// Grids
float Snap(float value, float step);  // to the nearest multiple
Vector3 Snap(Vector3 v, float step);
Vector3 SnapToGrid(Vector3 v, Vector3Int divisions);      // down to the next of so many lines per unit
Vector3Int ToGridUnits(Vector3 v, Vector3Int divisions);  // x and y have so many cells per unit, z so many units a cell
constexpr bool InBounds(Vector3Int v, Vector3Int bounds) {
  return v.x >= 0 && v.x < bounds.x && v.y >= 0 && v.y < bounds.y && v.z >= 0 && v.z < bounds.z;
}
constexpr Vector2Int ExpandRange(Vector2Int range, int value) {  // of the lowest and the highest value
  return {std::min(range.x, value), std::max(range.y, value)};
}

// Quarter turns
constexpr float CardinalIncrementToAngle(int increment) { return increment * 90.0f; }
int AngleToCardinalIncrement(float angle);  // 0 to 3; a negative angle gives 0 to -3
constexpr bool IsOdd(int value) { return value % 2 == 1; }  // no negative number is
constexpr int OddFloor(int value) { return IsOdd(value) ? value : value - 1; }

// Distances and movement
constexpr bool WithinDistance(Vector3 a, Vector3 b, float distance) { return Dot(a - b, a - b) < distance * distance; }
float DistanceToSegmentClamp(Vector3 p, Vector3 from, Vector3 to);  // the largest float beyond either end
Vector2 RotateYaw(Vector2 v, float radians);
constexpr float Remap(float value, float from1, float to1, float from2, float to2) {
  return (value - from1) / (to1 - from1) * (to2 - from2) + from2;
}
constexpr float EaseOutCubic(float t) { return (t - 1) * (t - 1) * (t - 1) + 1; }
float EaseInOutSine(float t);

// Rectangles and boxes
constexpr Rect ExpandHorizontal(const Rect& r, float amount) {
  return {r.x - amount, r.y, r.width + 2 * amount, r.height};
}
constexpr Rect ExpandVertical(const Rect& r, float amount) {
  return {r.x, r.y - amount, r.width, r.height + 2 * amount};
}
constexpr Rect Expand(const Rect& r, float amount) { return ExpandVertical(ExpandHorizontal(r, amount), amount); }
inline Rect Encapsulate(const Rect& r, Vector2 point) { return Union(r, {point.x, point.y, 0, 0}); }
void EncapsulateOrSet(Rect& r, const Rect& other);  // all zero counts as nothing yet
constexpr Bounds Offset(const Bounds& box, Vector3 offset) { return {box.center + offset, box.extents}; }

}  // namespace Vaziza
