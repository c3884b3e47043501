/*
 * Projects and turns vectors, and measures or builds rotations between directions. Lengths and
 * directions are handled apart: the turning functions normalize their inputs, work on the angle
 * and then scale the result. Zero vectors have no direction and take a separate way out, and so do
 * nearly parallel or opposite ones where the formula would lose its precision.
 */
#include "base/VectorMath.h"

#include <fmt/format.h>

#include "base/Numbers.h"

namespace Vaziza {

Vector3 Project(Vector3 v, Vector3 onNormal) {
  float square = Dot(onNormal, onNormal);
  if (square < std::numeric_limits<float>::denorm_min()) return {};
  float dot = Dot(v, onNormal);
  // Dividing by the square spares normalizing: (3, 4, 0) on (2, 0, 0) gives 2 * 6 / 4 = 3 along x.
  return {onNormal.x * dot / square, onNormal.y * dot / square, onNormal.z * dot / square};
}

Vector3 ProjectOnPlane(Vector3 v, Vector3 normal) {
  float square = Dot(normal, normal);
  if (square < std::numeric_limits<float>::denorm_min()) return v;
  float dot = Dot(v, normal);
  return {v.x - normal.x * dot / square, v.y - normal.y * dot / square, v.z - normal.z * dot / square};
}

Vector3 Perpendicular(Vector3 v) {
  // Picks an axis that a nonzero v cannot be parallel to, so the cross product does not vanish.
  Vector3 other = std::abs(v.x) < std::abs(v.y) ? Vector3{1, 0, 0} : Vector3{0, 1, 0};
  auto result = Normalized(Cross(v, other));
  return result == Vector3{} ? Vector3{0, 0, 1} : result;
}

Vector3 Slerp(Vector3 a, Vector3 b, float t) {
  float from = Length(a), to = Length(b), length = from + (to - from) * t;
  Vector3 start = Normalized(a), end = Normalized(b);
  if (start == Vector3{} || end == Vector3{}) return Lerp(a, b, t);
  float cosine = std::clamp(Dot(start, end), -1.0f, 1.0f);
  // The difference between the directions is too small here to give a reliable side.
  if (cosine > 0.99999f) return Normalized(Lerp(start, end, t)) * length;
  // The unit vector at right angles to start, towards end. Opposite directions leave it open, so
  // any perpendicular will do. Halfway from (1, 0, 0) to (0, 3, 0) the result has length 2 at 45
  // degrees.
  Vector3 side = cosine < -0.99999f ? Perpendicular(start) : Normalized(end - start * cosine);
  float angle = std::acos(cosine) * t;
  return (start * std::cos(angle) + side * std::sin(angle)) * length;
}

Vector3 RotateTowards(Vector3 current, Vector3 target, float radians, float length) {
  float from = Length(current), to = Length(target);
  // Steps towards the target length without passing it: from 2 to 5 by 1 gives 3.
  float next = std::abs(to - from) <= length ? to : from + std::copysign(length, to - from);
  Vector3 start = Normalized(current), end = Normalized(target);
  if (start == Vector3{} || end == Vector3{}) return MoveTowards(current, target, length);
  float angle = std::acos(std::clamp(Dot(start, end), -1.0f, 1.0f));
  // With radians of zero or more, an angle of 0 takes the first branch and never divides.
  Vector3 direction = angle <= radians ? end : Slerp(start, end, radians / angle);
  return direction * next;
}

Quaternion FromToRotation(Vector3 from, Vector3 to) {
  from = Normalized(from), to = Normalized(to);
  if (from == Vector3{} || to == Vector3{}) return {};
  float dot = Dot(from, to);
  if (dot < -0.999999f) return Quaternion::AngleAxis(180, Perpendicular(from));
  Vector3 axis = Cross(from, to);
  // Sine and 1 + cosine are in the ratio of the half angle's sine and cosine, so normalizing is
  // enough.
  return Normalized(Quaternion{axis.x, axis.y, axis.z, 1 + dot});
}

std::pair<float, Vector3> ToAngleAxis(Quaternion q) {
  q = Normalized(q);
  float sine = std::sqrt(std::max(0.0f, 1 - q.w * q.w));
  // Without a noticeable turn the axis is undefined, and dividing by the sine would magnify noise.
  if (sine < 1e-5f) return {0, {1, 0, 0}};
  return {2 * std::acos(std::clamp(q.w, -1.0f, 1.0f)) * DegreesInRadian, {q.x / sine, q.y / sine, q.z / sine}};
}

float AngleBetween(Quaternion a, Quaternion b) {
  // q and -q are the same rotation; the absolute value picks the shorter way.
  float dot = std::min(std::abs(Dot(a, b)), 1.0f);
  // Turns below about 0.16 degrees count as none.
  return dot > 0.999999f ? 0 : 2 * std::acos(dot) * DegreesInRadian;
}

std::string FixedText(float value, int decimals) {
  if (!std::isfinite(value)) return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity";
  // Rounds to seven significant digits first: 16777216 reads 16777220 with no decimals.
  return fmt::format("{:.{}f}", Parse<double>(fmt::format("{:.6e}", value)).value_or(0), decimals);
}

std::string FixedText(std::initializer_list<float> values, int decimals) {
  std::string text;
  for (float value : values) text += (text.empty() ? "(" : ", ") + FixedText(value, decimals);
  return text + ")";
}

}  // namespace Vaziza
