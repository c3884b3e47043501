/*
 * Gives scripts the Vector3 type, bound in one chain on Bind, with two helpers of its own for
 * building perpendicular axes. Calls from scripts go to the shared vector functions, either
 * directly or through lambdas that clamp t or supply missing arguments. Static functions return
 * new values, and the methods Normalize, Scale and Set write into the vector they are called on.
 * The shorter SmoothDamp forms take their time step from the current frame; the full form gets it
 * from the script.
 */
#include "base/VectorMath.h"
#include "engine/FrameLoop.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using V = Vector3;
// Fills the infinity constants and also serves as the speed limit of a SmoothDamp call that names
// none.
constexpr float Endless = std::numeric_limits<float>::infinity();
float Delta() { return Engine::FrameLoop::Current().Time().delta; }

// Returns the new axes as a tuple and leaves the caller's vectors alone, as both come by value. A
// normal of (0, 2, 0) with a tangent of (3, 5, 0) gives (0, 1, 0) and (1, 0, 0).
std::tuple<V, V> OrthoNormalize(V normal, V tangent) {
  // Must come first: the projection and the fallback below both work from the normalized normal.
  normal = Normalized(normal);
  tangent = Normalized(ProjectOnPlane(tangent, normal));
  // A tangent parallel to the normal leaves nothing in the plane, so any perpendicular direction
  // takes its place.
  return {normal, tangent == V{} ? Perpendicular(normal) : tangent};
}

std::tuple<V, V, V> OrthoNormalizeThree(V normal, V tangent, V binormal) {
  auto [first, second] = OrthoNormalize(normal, tangent);
  // Taking out the part along each of the first two axes leaves only what is perpendicular to
  // both.
  V third = Normalized(ProjectOnPlane(ProjectOnPlane(binormal, first), second));
  // The cross product steps in only when nothing is left. Otherwise the binormal keeps its own
  // side: with the axes (0, 1, 0) and (1, 0, 0), a binormal of (0, 0, 4) stays (0, 0, 1), though
  // their cross product is (0, 0, -1).
  return {first, second, third == V{} ? Cross(first, second) : third};
}

const Bound vector3 = Bind<V>("Vector3")
    .Constant<"zero", V{}>().Constant<"one", V{1, 1, 1}>()
    .Constant<"up", V{0, 1, 0}>().Constant<"down", V{0, -1, 0}>()
    .Constant<"left", V{-1, 0, 0}>().Constant<"right", V{1, 0, 0}>()
    .Constant<"forward", V{0, 0, 1}>().Constant<"back", V{0, 0, -1}>()
    .Constant<"positiveInfinity", V{Endless, Endless, Endless}>()
    .Constant<"negativeInfinity", V{-Endless, -Endless, -Endless}>()
    .New<[](float x, float y) { return V{x, y, 0}; }, [](float x, float y, float z) { return V{x, y, z}; }>()
    .Static<"Angle", [](V from, V to) { return AngleBetween(from, to); }>()
    .Static<"ClampMagnitude", &ClampMagnitude<V>>()
    .Static<"Cross", [](V a, V b) { return Cross(a, b); }>()
    .Static<"Distance", [](V a, V b) { return Length(a - b); }>()
    .Static<"Dot", [](V a, V b) { return Dot(a, b); }>()
    .Static<"Lerp", [](V a, V b, float t) { return Lerp(a, b, Clamp01(t)); }>()
    .Static<"LerpUnclamped", &Lerp<V>>()
    .Static<"Magnitude", &Length<V>>()
    .Static<"Max", &Max<V>>().Static<"Min", &Min<V>>()
    .Static<"MoveTowards", &MoveTowards<V>>()
    .Static<"Normalize", &Normalized<V>>()
    .Static<"OrthoNormalize", &OrthoNormalize, &OrthoNormalizeThree>()
    .Static<"Project", &Project>().Static<"ProjectOnPlane", &ProjectOnPlane>()
    .Static<"Reflect", &Reflect<V>>()
    .Static<"RotateTowards", &RotateTowards>()
    .Static<"Scale", [](V a, V b) { return Scaled(a, b); }>()
    .Static<"SignedAngle", [](V from, V to, V axis) {
      float angle = AngleBetween(from, to);
      // The axis decides which way round counts as positive. From (1, 0, 0) to (0, 1, 0) the cross
      // product is (0, 0, 1), so the axis (0, 0, 1) keeps the angle and (0, 0, -1) negates it. A
      // zero product keeps it positive.
      return Dot(axis, Cross(from, to)) >= 0 ? angle : -angle;
    }>()
    .Static<"Slerp", [](V a, V b, float t) { return Slerp(a, b, Clamp01(t)); }>()
    .Static<"SlerpUnclamped", [](V a, V b, float t) { return Slerp(a, b, t); }>()
    .Static<"SmoothDamp", [](V from, V to, V v, float time) { return SmoothDamp(from, to, v, time, Endless, Delta()); },
            [](V from, V to, V v, float time, float most) { return SmoothDamp(from, to, v, time, most, Delta()); },
            &SmoothDamp<V>>()
    .Static<"SqrMagnitude", [](V v) { return Dot(v, v); }>()
    .Operator<"__add", [](V a, V b) { return a + b; }>()
    .Operator<"__sub", [](V a, V b) { return a - b; }>()
    .Operator<"__mul", [](V a, float b) { return a * b; }, [](float a, V b) { return a * b; }>()
    .Operator<"__div", [](V a, float b) { return a / b; }>()
    .Operator<"__unm", [](V a) { return -a; }>()
    .Operator<"__eq", &IsNearlyEqual<V>>()
    .Text<[](V v) { return ToText(v); }>()
    .Field<"x", &V::x>().Field<"y", &V::y>().Field<"z", &V::z>()
    .Getter<"magnitude", &Length<V>>().Getter<"normalized", &Normalized<V>>()
    .Getter<"sqrMagnitude", [](V v) { return Dot(v, v); }>()
    .Method<"Equals", [](V& v, V other) { return v == other; }>()
    .Method<"Normalize", [](V& v) { v = Normalized(v); }>()
    .Method<"Scale", [](V& v, V by) { v = Scaled(v, by); }>()
    .Method<"Set", [](V& v, float x, float y, float z) { v = {x, y, z}; }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
