/*
 * Makes curves while the program runs and edits their keys by index. AddKey finds the sorted place
 * first, and SmoothTangents then reads the neighbours around that index to slope the new key. The
 * neighbours keep the tangents they had, when a key comes as well as when one goes.
 */
#include "engine/animation/CurveEditing.h"

namespace Vaziza::Engine {

namespace {

AnimationCurve Between(Keyframe start, Keyframe end) {
  if (start.time == end.time) return {{start}};
  if (start.time > end.time) std::swap(start, end);
  return {{start, end}};
}

Keyframe& KeyAt(AnimationCurve& curve, int index) {
  if (index < 0 || index >= int(curve.keys.size())) throw Error(fmt::format("the curve has no key {}", index));
  return curve.keys[size_t(index)];
}

}  // namespace

AnimationCurve LinearCurve(float startTime, float startValue, float endTime, float endValue) {
  // Equal times give 0 instead of a division by zero. Ends in the wrong order do no harm: from (2,
  // 5) to (0, 1) it is -4 / -2 = 2, which still fits once Between has swapped them.
  const float slope = startTime == endTime ? 0 : (endValue - startValue) / (endTime - startTime);
  return Between({startTime, startValue, slope, slope}, {endTime, endValue, slope, slope});
}

AnimationCurve EaseInOutCurve(float startTime, float startValue, float endTime, float endValue) {
  return Between({startTime, startValue}, {endTime, endValue});
}

int AddKey(AnimationCurve& curve, float time, float value) {
  auto& keys = curve.keys;
  const auto place = std::ranges::lower_bound(keys, time, {}, &Keyframe::time);
  if (place != keys.end() && place->time == time) return -1;
  const int index = int(place - keys.begin());
  keys.insert(place, {time, value});
  SmoothTangents(curve, index, 0);
  return index;
}

void RemoveKey(AnimationCurve& curve, int index) {
  KeyAt(curve, index);
  curve.keys.erase(curve.keys.begin() + index);
}

void SmoothTangents(AnimationCurve& curve, int index, float weight) {
  auto& key = KeyAt(curve, index);
  auto slope = [&](int from, int to) {
    const auto &a = curve.keys[size_t(from)], &b = curve.keys[size_t(to)];
    return b.time > a.time ? (b.value - a.value) / (b.time - a.time) : 0;
  };
  const bool hasBefore = index > 0, hasAfter = index + 1 < int(curve.keys.size());
  const float before = hasBefore ? slope(index - 1, index) : hasAfter ? slope(index, index + 1) : 0;
  const float after = hasAfter ? slope(index, index + 1) : before;
  // With a slope of 1 before and 3 after, weight 0 goes half of the way and gives 2. The first and
  // the last key know one slope only, so there the weight changes nothing.
  const float part = std::clamp((weight + 1) / 2, 0.0f, 1.0f);
  key.inTangent = key.outTangent = before + (after - before) * part;
}

}  // namespace Vaziza::Engine
