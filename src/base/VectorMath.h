/*
 * Adds, compares, limits and moves vectors, with templates that fit a vector type wherever Dot and
 * the plain operators exist for it. Min and Max hand a choice for one component to Combined, which
 * applies it to x, y, z and w in turn. ClampMagnitude, MoveTowards and SmoothDamp compare squared
 * lengths and take a root only once they have to divide by a length. SmoothDamp keeps nothing
 * between steps: the caller passes the returned velocity into the next call.
 */
#pragma once
#include <limits>
#include <utility>

#include "base/Geometry.h"

// What scripts of worlds compute with vectors. Single precision, in exactly this order: worlds compare the results.
namespace Vaziza {

constexpr Vector4 operator+(Vector4 a, Vector4 b) { return {a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w}; }
constexpr Vector4 operator-(Vector4 a, Vector4 b) { return {a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w}; }
constexpr Vector4 operator-(Vector4 a) { return {-a.x, -a.y, -a.z, -a.w}; }
constexpr Vector4 operator*(Vector4 a, float s) { return {a.x * s, a.y * s, a.z * s, a.w * s}; }
constexpr Vector4 operator*(float s, Vector4 a) { return a * s; }
// Divides each component by itself. Multiplying by 1 / s instead would round twice and could
// change the last bit.
constexpr Vector4 operator/(Vector4 a, float s) { return {a.x / s, a.y / s, a.z / s, a.w / s}; }
constexpr float Dot(Vector4 a, Vector4 b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }

constexpr Vector2 Scaled(Vector2 a, Vector2 b) { return {a.x * b.x, a.y * b.y}; }
constexpr Vector3 Scaled(Vector3 a, Vector3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
constexpr Vector4 Scaled(Vector4 a, Vector4 b) { return {a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w}; }

template <class F>
constexpr Vector2 Combined(Vector2 a, Vector2 b, F f) { return {f(a.x, b.x), f(a.y, b.y)}; }
template <class F>
constexpr Vector3 Combined(Vector3 a, Vector3 b, F f) { return {f(a.x, b.x), f(a.y, b.y), f(a.z, b.z)}; }
template <class F>
constexpr Vector4 Combined(Vector4 a, Vector4 b, F f) { return {f(a.x, b.x), f(a.y, b.y), f(a.z, b.z), f(a.w, b.w)}; }
// A comparison with not-a-number is false, so b's component wins then: Min of not-a-number and 1
// is 1, but Min of 1 and not-a-number is not-a-number. Max does the same, so the order of the
// arguments matters.
template <class V>
constexpr V Min(V a, V b) { return Combined(a, b, [](float x, float y) { return x < y ? x : y; }); }
template <class V>
constexpr V Max(V a, V b) { return Combined(a, b, [](float x, float y) { return x > y ? x : y; }); }

constexpr float DegreesInRadian = 57.29578f;
constexpr float Clamp01(float t) { return t < 0 ? 0 : t > 1 ? 1 : t; }  // not-a-number stays
// Compares the squared distance, so the limit is a distance of about 0.00001.
template <class V>
bool IsNearlyEqual(V a, V b) { return Dot(a - b, a - b) < 9.9999994e-11f; }

template <class V>
float AngleBetween(V from, V to) {  // in degrees; 0 without a direction
  float product = std::sqrt(Dot(from, from) * Dot(to, to));
  if (product < 1e-15f) return 0;
  // Rounding can push the quotient just past 1, where acos gives not-a-number; hence the clamp.
  // Perpendicular vectors give acos(0) = 1.5708, which makes 90 degrees.
  return float(std::acos(double(std::clamp(Dot(from, to) / product, -1.0f, 1.0f)))) * DegreesInRadian;
}
template <class V>
V ClampMagnitude(V v, float length) {
  // (3, 4, 0) with length 2.5 has square 25 > 6.25 and becomes (1.5, 2, 0). A zero vector never
  // gets to the division, as 0 is not greater than a square.
  float square = Dot(v, v);
  return square > length * length ? v / std::sqrt(square) * length : v;
}
template <class V>
V MoveTowards(V current, V target, float distance) {
  V way = target - current;
  float square = Dot(way, way);
  // The test for 0 keeps the division below from a zero length. A negative distance never arrives
  // but moves away: from 0 towards 10 on x, 3 gives 3 and -3 gives -3.
  if (square == 0 || (distance >= 0 && square <= distance * distance)) return target;
  return current + way / std::sqrt(square) * distance;
}
// The normal needs length 1. (1, -1, 0) on (0, 1, 0) has the product -1, so twice the normal is
// added and (1, 1, 0) comes out.
template <class V>
V Reflect(V direction, V normal) { return direction + normal * (-2 * Dot(direction, normal)); }

// A spring without overshoot: the next place and the next velocity.
template <class V>
std::pair<V, V> SmoothDamp(V current, V target, V velocity, float time, float maxSpeed, float delta) {
  // Keeps omega finite when time is zero or negative.
  time = std::max(time, 0.0001f);
  // decay comes close to e to the power of -x without calling exp: for x = 1 it is 1 / 2.715,
  // about 0.368.
  float omega = 2 / time, x = omega * delta, decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
  V change = current - target;
  float most = maxSpeed * time, square = Dot(change, change);
  // Limits how far behind the target the spring may start. At 10 from the target with maxSpeed 5
  // and time 1, change shrinks to 5 and aim lies halfway.
  if (square > most * most) change = change / std::sqrt(square) * most;
  V aim = current - change, step = (velocity + change * omega) * delta;
  velocity = (velocity - step * omega) * decay;
  V next = aim + (change + step) * decay;
  // A positive product means that next lies beyond the target as seen from current. It then stops
  // there with no velocity, so the next step can't swing back.
  if (Dot(target - current, next - target) > 0) return {target, V{}};
  return {next, velocity};
}

Vector3 Project(Vector3 v, Vector3 onNormal);
Vector3 ProjectOnPlane(Vector3 v, Vector3 normal);
// Turns a's direction to b's, while the length goes from the one to the other.
Vector3 Slerp(Vector3 a, Vector3 b, float t);
Vector3 RotateTowards(Vector3 current, Vector3 target, float radians, float length);
Vector3 Perpendicular(Vector3 v);  // any that is, of length 1
Quaternion FromToRotation(Vector3 from, Vector3 to);
std::pair<float, Vector3> ToAngleAxis(Quaternion q);  // in degrees
float AngleBetween(Quaternion a, Quaternion b);

// As scripts show them: seven digits count, then so many decimals. "(1.00, 2.50, -3.00)"
std::string FixedText(float value, int decimals);
std::string FixedText(std::initializer_list<float> values, int decimals);
inline std::string ToText(Vector2 v) { return FixedText({v.x, v.y}, 2); }
inline std::string ToText(Vector3 v) { return FixedText({v.x, v.y, v.z}, 2); }
inline std::string ToText(Vector4 v) { return FixedText({v.x, v.y, v.z, v.w}, 2); }

}  // namespace Vaziza
