/*
 * Gives scripts the Vector2 type through one chain of calls on Bind, which names its constants,
 * constructor, static functions, operators, fields and methods. The arithmetic comes from the
 * shared vector functions, and the lambdas here pick an overload, reorder parts or fill in
 * arguments a script left out. The static functions and operators take vectors by value and return
 * a result, while Normalize, Scale and Set take a reference and change the script's vector in
 * place. Only the shorter forms of SmoothDamp depend on anything outside their arguments: they
 * read the current frame's time.
 */
#include "base/VectorMath.h"
#include "engine/FrameLoop.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using V = Vector2;
constexpr float Endless = std::numeric_limits<float>::infinity();
// Asked anew on every call, since the bindings below are built once but the frame's delta changes.
float Delta() { return Engine::FrameLoop::Current().Time().delta; }

// Lerp holds t within 0 to 1 and LerpUnclamped passes it on as it is. The "__eq" operator compares
// with IsNearlyEqual but Equals uses the type's own ==, so the two need not agree.
const Bound vector2 = Bind<V>("Vector2")
    .Constant<"zero", V{}>().Constant<"one", V{1, 1}>()
    .Constant<"up", V{0, 1}>().Constant<"down", V{0, -1}>()
    .Constant<"left", V{-1, 0}>().Constant<"right", V{1, 0}>()
    .Constant<"positiveInfinity", V{Endless, Endless}>().Constant<"negativeInfinity", V{-Endless, -Endless}>()
    .New<[](float x, float y) { return V{x, y}; }>()
    .Static<"Angle", [](V from, V to) { return AngleBetween(from, to); }>()
    .Static<"ClampMagnitude", &ClampMagnitude<V>>()
    .Static<"Distance", [](V a, V b) { return Length(a - b); }>()
    .Static<"Dot", [](V a, V b) { return Dot(a, b); }>()
    .Static<"Lerp", [](V a, V b, float t) { return Lerp(a, b, Clamp01(t)); }>()
    .Static<"LerpUnclamped", &Lerp<V>>()
    .Static<"Max", &Max<V>>().Static<"Min", &Min<V>>()
    .Static<"MoveTowards", &MoveTowards<V>>()
    .Static<"Perpendicular", [](V v) { return V{-v.y, v.x}; }>()
    .Static<"Reflect", &Reflect<V>>()
    .Static<"Scale", [](V a, V b) { return Scaled(a, b); }>()
    .Static<"SignedAngle", [](V from, V to) {
      float angle = AngleBetween(from, to);
      // The sign comes from the z part of the cross product. From (1, 0) to (0, -1) it is 1 * -1 -
      // 0 * 0 = -1, so the angle turns negative; parallel and opposite vectors give 0 and keep it
      // positive.
      return from.x * to.y - from.y * to.x < 0 ? -angle : angle;
    }>()
    .Static<"SmoothDamp", [](V from, V to, V v, float time) { return SmoothDamp(from, to, v, time, Endless, Delta()); },
            [](V from, V to, V v, float time, float most) { return SmoothDamp(from, to, v, time, most, Delta()); },
            &SmoothDamp<V>>()
    .Static<"SqrMagnitude", [](V v) { return Dot(v, v); }>()
    .Operator<"__add", [](V a, V b) { return a + b; }>()
    .Operator<"__sub", [](V a, V b) { return a - b; }>()
    .Operator<"__mul", [](V a, V b) { return a * b; }, [](V a, float b) { return a * b; },
              [](float a, V b) { return a * b; }>()
    .Operator<"__div", [](V a, V b) { return V{a.x / b.x, a.y / b.y}; }, [](V a, float b) { return a / b; }>()
    .Operator<"__unm", [](V a) { return -a; }>()
    .Operator<"__eq", &IsNearlyEqual<V>>()
    .Text<[](V v) { return ToText(v); }>()
    .Field<"x", &V::x>().Field<"y", &V::y>()
    .Getter<"magnitude", &Length<V>>().Getter<"normalized", &Normalized<V>>()
    .Getter<"sqrMagnitude", [](V v) { return Dot(v, v); }>()
    .Method<"Equals", [](V& v, V other) { return v == other; }>()
    .Method<"Normalize", [](V& v) { v = Normalized(v); }>()
    .Method<"Scale", [](V& v, V by) { v = Scaled(v, by); }>()
    .Method<"Set", [](V& v, float x, float y) { v = {x, y}; }>()
    .Method<"SqrMagnitude", [](V& v) { return Dot(v, v); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
