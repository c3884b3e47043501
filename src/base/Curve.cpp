/*
 * Evaluates keyframed curves and colour gradients at a given time. Both find the two keys around
 * the time and interpolate between them: curves along a cubic Bezier, gradients linearly, with
 * colour and opacity looked up separately. The search is binary, so keys must be sorted by time,
 * and it needs at least one key, so callers deal with empty lists first.
 */
#include "base/Curve.h"

namespace Vaziza {

namespace {

// The keys around a time: both are the same one outside of all keys.
template <class Key>
std::pair<const Key*, const Key*> Around(const std::vector<Key>& keys, float time) {
  // Finds the first key later than the time, so a key already counts at its exact time, and of
  // several keys at one time the last wins.
  auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
  auto* after = next == keys.end() ? &keys.back() : &*next;
  return {next == keys.begin() ? after : &*next - 1, after};
}

template <class Key>
float PartBetween(const Key& from, const Key& to, float time) {
  // The zero covers times outside of all keys, where both keys are the same one and the division
  // would be by zero.
  return to.time > from.time ? (time - from.time) / (to.time - from.time) : 0;
}

float Bezier(float a, float b, float c, float d, float t) {
  float s = 1 - t;
  return s * s * s * a + 3 * s * s * t * b + 3 * s * t * t * c + t * t * t * d;
}

}  // namespace

float AnimationCurve::Evaluate(float time) const {
  if (keys.empty()) return 0;
  auto [from, to] = Around(keys, time);
  if (from == to) return from->value;
  // Must come before the Bezier, where an infinite tangent would spoil the result.
  if (std::isinf(from->outTangent) || std::isinf(to->inTangent)) return from->value;

  auto isWeighted = [](const Keyframe& key, WeightedMode side) {
    return key.weightedMode == side || key.weightedMode == WeightedMode::Both;
  };
  bool leaves = isWeighted(*from, WeightedMode::Out), arrives = isWeighted(*to, WeightedMode::In);
  float out = leaves ? from->outWeight : 1 / 3.0f, in = arrives ? to->inWeight : 1 / 3.0f;
  // With both weights at a third, time along the curve equals t itself, so no search is needed.
  float part = PartBetween(*from, *to, time), t = part;
  if (leaves || arrives) {  // with weights, time runs unevenly along the curve: search for the place
    float low = 0, high = 1;
    // Each round halves the interval, and 24 of them narrow it to about 6e-8, near the precision
    // of a float. Halving relies on time rising with t, as it does for weights from 0 to 1.
    for (int i = 0; i < 24; ++i) {
      t = (low + high) / 2;
      (Bezier(0, out, 1 - in, 1, t) < part ? low : high) = t;
    }
  }
  float duration = to->time - from->time;
  // The inner control points lie on the tangents: from value 0 with tangent 2, a duration of 3 and
  // a weight of a third, the first is at 2.
  return Bezier(from->value, from->value + out * duration * from->outTangent, to->value - in * duration * to->inTangent,
                to->value, t);
}

Color Gradient::Evaluate(float time) const {
  Color color = Color::White();
  if (!colorKeys.empty()) {
    auto [from, to] = Around(colorKeys, time);
    color = Lerp(from->color, to->color, PartBetween(*from, *to, time));
  }
  if (alphaKeys.empty()) return color.WithAlpha(1);
  auto [from, to] = Around(alphaKeys, time);
  return color.WithAlpha(std::lerp(from->alpha, to->alpha, PartBetween(*from, *to, time)));
}

}  // namespace Vaziza
