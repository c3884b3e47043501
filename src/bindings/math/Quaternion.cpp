/*
 * Exposes rotations to scripts as four plain numbers. The constructor, Set and the fields store
 * whatever they are given, so a script may hold a quaternion that is not of length 1 until it
 * calls Normalize. Blend mixes the numbers and normalizes the result, while Slerp and
 * RotateTowards go by angle.
 */
#include "base/VectorMath.h"
#include "bindings/math/IsSame.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using Q = Quaternion;

Q Normalize(Q q) {
  float length = std::sqrt(Dot(q, q));
  // No positive float is below denorm_min, so this catches length 0, which becomes the identity
  // instead of a division by zero.
  return length < std::numeric_limits<float>::denorm_min() ? Q{}
                                                          : Q{q.x / length, q.y / length, q.z / length, q.w / length};
}
Q Blend(Q a, Q b, float t) {  // the shorter way
  // q and -q are the same rotation. A negative dot product means that the other sign of b is
  // nearer, so mix heads for that one.
  float sign = Dot(a, b) < 0 ? -1 : 1;
  auto mix = [&](float from, float to) { return from + (sign * to - from) * t; };
  // Mixing shortens: halfway between two unit quaternions with dot product 0 the length is about
  // 0.707.
  return Normalize({mix(a.x, b.x), mix(a.y, b.y), mix(a.z, b.z), mix(a.w, b.w)});
}
Q RotateTowards(Q from, Q to, float degrees) {
  float angle = AngleBetween(from, to);
  // Turning 30 degrees of 90 is a share of a third. The cap at 1 stops at the target, and an angle
  // of 0 must be caught before it divides.
  return angle == 0 ? to : Slerp(from, to, std::min(degrees / angle, 1.0f));
}

const Bound quaternion = Bind<Q>("Quaternion")
    .New<[](float x, float y, float z, float w) { return Q{x, y, z, w}; }>()
    .Constant<"identity", Q{}>()
    .Static<"Angle", [](Q a, Q b) { return AngleBetween(a, b); }>()
    .Static<"AngleAxis", &Q::AngleAxis>()
    .Static<"Dot", [](Q a, Q b) { return Dot(a, b); }>()
    .Static<"Euler", &Q::Euler, [](float x, float y, float z) { return Q::Euler({x, y, z}); }>()
    .Static<"FromToRotation", &FromToRotation>()
    .Static<"Inverse", [](Q q) { return q.Inverse(); }>()
    .Static<"Lerp", [](Q a, Q b, float t) { return Blend(a, b, Clamp01(t)); }>()
    .Static<"LerpUnclamped", &Blend>()
    .Static<"LookRotation", [](Vector3 forward) { return Q::LookRotation(forward); }, &Q::LookRotation>()
    .Static<"Multiply", [](Q a, Q b) { return a * b; }>()
    .Static<"Normalize", &Normalize>()
    .Static<"RotateTowards", &RotateTowards>()
    .Static<"Slerp", [](Q a, Q b, float t) { return Slerp(a, b, Clamp01(t)); }>()
    .Static<"SlerpUnclamped", [](Q a, Q b, float t) { return Slerp(a, b, t); }>()
    .Operator<"__eq", [](Q a, Q b) { return Dot(a, b) > 0.999999f; }>()
    .Operator<"__mul", [](Q a, Q b) { return a * b; }, [](Q rotation, Vector3 point) { return rotation * point; }>()
    .Text<[](Q q) { return FixedText({q.x, q.y, q.z, q.w}, 5); }>()
    .Field<"x", &Q::x>().Field<"y", &Q::y>().Field<"z", &Q::z>().Field<"w", &Q::w>()
    .Property<"eulerAngles", &Q::EulerAngles, [](Q& q, Vector3 euler) { q = Q::Euler(euler); }>()
    .Getter<"normalized", &Normalize>()
    .Method<"Equals", [](Q& a, Q b) {
      // Compares number by number, NaN matching NaN. The == operator goes by the dot product
      // instead and tolerates small differences, but q and -q differ for both, as their dot
      // product is -1.
      return IsSame(a.x, b.x) && IsSame(a.y, b.y) && IsSame(a.z, b.z) && IsSame(a.w, b.w);
    }>()
    .Method<"Normalize", [](Q& q) { q = Normalize(q); }>()
    .Method<"Set", [](Q& q, float x, float y, float z, float w) { q = {x, y, z, w}; }>()
    .Method<"SetFromToRotation", [](Q& q, Vector3 from, Vector3 to) { q = FromToRotation(from, to); }>()
    .Method<"SetLookRotation", [](Q& q, Vector3 view) { q = Q::LookRotation(view); },
            [](Q& q, Vector3 view, Vector3 up) { q = Q::LookRotation(view, up); }>()
    .Method<"ToAngleAxis", [](Q& q) { return ToAngleAxis(q); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
