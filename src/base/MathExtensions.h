#pragma once
#include "base/Geometry.h"

namespace Vaziza {

Vector3Int FloorToInt(Vector3 v);
Vector3Int CeilToInt(Vector3 v);
constexpr Vector3 ToVector3(Vector3Int v) { return {float(v.x), float(v.y), float(v.z)}; }

float DistanceToSegmentClamp(Vector3 p, Vector3 from, Vector3 to);  // the largest float beyond either end

}  // namespace Vaziza
