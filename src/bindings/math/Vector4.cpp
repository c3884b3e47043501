/*
 * Gives scripts the Vector4 type through a single chain on Bind, built on the same shared
 * functions as the smaller vectors. Nothing here depends on the frame or the world: results follow
 * from the arguments alone. Static functions and operators return new values, whereas the methods
 * Normalize, Scale and Set change the script's vector itself.
 */
#include "base/VectorMath.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using V = Vector4;
constexpr float Endless = std::numeric_limits<float>::infinity();

// Constructors with fewer numbers set the missing parts to 0, so (1, 2) becomes (1, 2, 0, 0).
// Project divides by Dot(b, b), so b need not have unit length: a = (2, 3, 0, 0) on b = (4, 0, 0,
// 0) gives the factor 8 / 16 = 0.5 and the result (2, 0, 0, 0). As Scale exists both as a static
// function and as a method, mind which one is meant: the first returns a vector, the second
// overwrites its own.
const Bound vector4 = Bind<V>("Vector4")
    .Constant<"kEpsilon", 1e-5f>()
    .Constant<"zero", V{}>().Constant<"one", V{1, 1, 1, 1}>()
    .Constant<"positiveInfinity", V{Endless, Endless, Endless, Endless}>()
    .Constant<"negativeInfinity", V{-Endless, -Endless, -Endless, -Endless}>()
    .New<[](float x, float y) { return V{x, y, 0, 0}; }, [](float x, float y, float z) { return V{x, y, z, 0}; },
         [](float x, float y, float z, float w) { return V{x, y, z, w}; }>()
    .Static<"Distance", [](V a, V b) { return Length(a - b); }>()
    .Static<"Dot", [](V a, V b) { return Dot(a, b); }>()
    .Static<"Lerp", [](V a, V b, float t) { return Lerp(a, b, Clamp01(t)); }>()
    .Static<"LerpUnclamped", &Lerp<V>>()
    .Static<"Magnitude", &Length<V>>()
    .Static<"Max", &Max<V>>().Static<"Min", &Min<V>>()
    .Static<"MoveTowards", &MoveTowards<V>>()
    .Static<"Normalize", &Normalized<V>>()
    .Static<"Project", [](V a, V b) { return b * (Dot(a, b) / Dot(b, b)); }>()
    .Static<"Scale", [](V a, V b) { return Scaled(a, b); }>()
    .Static<"SqrMagnitude", [](V v) { return Dot(v, v); }>()
    .Operator<"__add", [](V a, V b) { return a + b; }>()
    .Operator<"__sub", [](V a, V b) { return a - b; }>()
    .Operator<"__mul", [](V a, float b) { return a * b; }, [](float a, V b) { return a * b; }>()
    .Operator<"__div", [](V a, float b) { return a / b; }>()
    .Operator<"__unm", [](V a) { return -a; }>()
    .Operator<"__eq", &IsNearlyEqual<V>>()
    .Text<[](V v) { return ToText(v); }>()
    .Field<"x", &V::x>().Field<"y", &V::y>().Field<"z", &V::z>().Field<"w", &V::w>()
    .Getter<"magnitude", &Length<V>>().Getter<"normalized", &Normalized<V>>()
    .Getter<"sqrMagnitude", [](V v) { return Dot(v, v); }>()
    .Method<"Equals", [](V& v, V other) { return v == other; }>()
    .Method<"Normalize", [](V& v) { v = Normalized(v); }>()
    .Method<"Scale", [](V& v, V by) { v = Scaled(v, by); }>()
    .Method<"Set", [](V& v, float x, float y, float z, float w) { v = {x, y, z, w}; }>()
    .Method<"SqrMagnitude", [](V& v) { return Dot(v, v); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
