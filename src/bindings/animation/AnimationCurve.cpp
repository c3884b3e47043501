/*
 * Lets scripts make, edit and evaluate animation curves. The static functions build a curve with
 * the engine's helpers and hand it out through Make as a shared object; the methods then change
 * that object in place. Adding a key is checked here for finite numbers and for the count, and the
 * rest goes straight to the engine.
 */
#include "engine/animation/CurveEditing.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

Ref<AnimationCurve> Make(AnimationCurve curve) { return std::make_shared<AnimationCurve>(std::move(curve)); }

const Bound animationCurve = Bind<AnimationCurve>("AnimationCurve")
    .Static<"Constant", [](float start, float end, float value) {
      // The helper takes time and value in turns, so Constant(0, 2, 5) becomes the points (0, 5)
      // and (2, 5).
      return Make(Engine::LinearCurve(start, value, end, value));
    }>()
    .Static<"EaseInOut", [](float startTime, float start, float endTime, float end) {
      return Make(Engine::EaseInOutCurve(startTime, start, endTime, end));
    }>()
    .Static<"Linear", [](float startTime, float start, float endTime, float end) {
      return Make(Engine::LinearCurve(startTime, start, endTime, end));
    }>()
    .Getter<"length", [](AnimationCurve& curve) { return int(curve.keys.size()); }>()
    .Method<"AddKey", [](AnimationCurve& curve, float time, float value) {
      // Infinity and not-a-number are refused for time and value alike, before the curve is
      // touched.
      if (!std::isfinite(time) || !std::isfinite(value)) throw Error("a key needs finite numbers");
      RequireAtMost(double(curve.keys.size()), Limits::LinePoints, "keys in a curve");
      return Engine::AddKey(curve, time, value);
    }>()
    .Method<"RemoveKey", &Engine::RemoveKey>().Method<"SmoothTangents", &Engine::SmoothTangents>()
    .Method<"ClearKeys", [](AnimationCurve& curve) { curve.keys.clear(); }>()
    .Method<"CopyFrom", [](AnimationCurve& curve, AnimationCurve& other) { curve = other; }>()
    .Method<"Equals", [](AnimationCurve& curve, AnimationCurve* other) { return other && curve == *other; }>()
    .Method<"Evaluate", &AnimationCurve::Evaluate>()
    .Text<[](AnimationCurve&) { return "Vaziza.AnimationCurve"; }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
