/*
 * Moves style values from one set to another over time. Begin notes which properties set out and
 * from what, Apply works out the values for a moment without changing that state, and Advance
 * reports starts and drops what has arrived. All three need times of the same clock. Visit turns a
 * property into its member and group, and the Mix overloads decide which kinds of values have
 * steps in between.
 */
#include "engine/ui/ElementTransitions.h"

namespace Vaziza::Engine {

namespace {

// What has steps in between. Lengths have them where their units agree.
bool Mix(float& value, float a, float b, float t) {
  value = a + (b - a) * t;
  return true;
}
bool Mix(int32_t& value, int32_t a, int32_t b, float t) {
  value = SaturateRounded<int32_t>(a + (static_cast<double>(b) - a) * t);
  return true;
}
bool Mix(Color& value, const Color& a, const Color& b, float t) {
  auto mix = [&](float x, float y) { return x + (y - x) * t; };
  value = {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), mix(a.a, b.a)};
  return true;
}
bool Mix(Length& value, Length a, Length b, float t) {
  if (a.Unit() != b.Unit() || a.IsAuto() || a.IsNone()) return false;
  value = a;
  value.SetValue(a.Value() + (b.Value() - a.Value()) * t);
  return true;
}
bool Mix(Translate& value, const Translate& a, const Translate& b, float t) {
  auto fit = [](Length length, Length other) {  // nothing has every unit
    // From an unset length to 50 percent, halfway gives 25 percent. Without this the units would
    // differ and the value would jump.
    return length == Length() && other.Unit() == LengthUnit::Percent ? Length::Percent(0) : length;
  };
  value = b;
  value.isNone = false;
  value.z = a.z + (b.z - a.z) * t;
  return Mix(value.x, fit(a.x, b.x), fit(b.x, a.x), t) && Mix(value.y, fit(a.y, b.y), fit(b.y, a.y), t);
}
bool Mix(Rotate& value, const Rotate& a, const Rotate& b, float t) {
  const float from = a.angle.To(AngleUnit::Degree), to = b.angle.To(AngleUnit::Degree);
  // A turn back to zero keeps the axis it started with; else the new axis counts. From 90 to 0
  // degrees, halfway is 45 around a.axis.
  value = {{from + (to - from) * t}, b.isNone || b.angle.value == 0 ? a.axis : b.axis};
  return true;
}
bool Mix(Scale& value, const Scale& a, const Scale& b, float t) {
  value = Scale(Lerp(a.value, b.value, t));
  return true;
}
bool Mix(TransformOrigin& value, const TransformOrigin& a, const TransformOrigin& b, float t) {
  value.z = a.z + (b.z - a.z) * t;
  return Mix(value.x, a.x, b.x, t) && Mix(value.y, a.y, b.y, t);
}
bool Mix(BackgroundPosition& value, const BackgroundPosition& a, const BackgroundPosition& b, float t) {
  return a.keyword == b.keyword && Mix(value.offset, a.offset, b.offset, t);
}
bool Mix(TextShadow& value, const TextShadow& a, const TextShadow& b, float t) {
  value.offset = Lerp(a.offset, b.offset, t);
  return Mix(value.blurRadius, a.blurRadius, b.blurRadius, t) && Mix(value.color, a.color, b.color, t);
}
template <class T>
bool Mix(T&, const T&, const T&, float) {
  return false;
}

// Calls f with the way to a property's value, and with its group.
template <class F>
void Visit(StyleProperty property, F&& f) {
  switch (property) {
#define P(Name, Group, member, ...)                                              \
  case StyleProperty::Name:                                                      \
    return f([](auto& group) -> auto& { return group.member; }, std::type_identity<Group##Style>());
    VAZIZA_STYLE_PROPERTIES(P)
#undef P
  }
}

bool IsSame(StyleProperty property, const StyleGroups& before, const StyleGroups& after) {
  bool same = false;
  Visit(property, [&]<class G>(auto member, std::type_identity<G>) {
    same = member(*before.Get<G>()) == member(*after.Get<G>());
  });
  return same;
}

bool CanMix(StyleProperty property, const StyleGroups& from, const StyleGroups& to) {
  bool can = false;
  Visit(property, [&]<class G>(auto member, std::type_identity<G>) {
    auto mixed = member(*to.Get<G>());
    can = Mix(mixed, member(*from.Get<G>()), member(*to.Get<G>()), 0.5f);
  });
  return can;
}

}  // namespace

float CubicBezier::operator()(float x) const {
  if (x <= 0 || x >= 1) return std::clamp(x, 0.0f, 1.0f);
  // One coordinate of a cubic curve from 0 to 1 with the control values a and b. With the default
  // curve, t = 0.5 gives x = 0.3125 and y = 0.5375.
  auto at = [](float a, float b, float t) { return t * (3 * (1 - t) * ((1 - t) * a + t * b) + t * t); };
  float low = 0, high = 1;
  // Looks for the t that belongs to x by halving; 20 rounds leave an interval of about a
  // millionth. This needs x to rise with t, which holds for x1 and x2 from 0 to 1.
  for (int i = 0; i < 20; ++i) {
    const float middle = (low + high) / 2;
    (at(x1, x2, middle) < x ? low : high) = middle;
  }
  return at(y1, y2, (low + high) / 2);
}

void ElementTransitions::Begin(const StyleGroups& shown, const StyleGroups& before, const StyleGroups& after,
                               std::span<const TransitionRule> rules, double now) {
  std::erase_if(_running, [&](auto& running) {
    // A transition goes on if its goal stays the same. Otherwise it is cancelled and may set out
    // again below from what is shown.
    if (IsSame(running.property, before, after)) return false;
    _events.push_back({Step::Cancel, running.property, std::max(0.0, now - running.start)});
    return true;
  });
  for (auto& info : StyleProperties()) {
    const TransitionRule* rule = nullptr;  // the last that fits counts
    for (auto& each : rules) {
      if (!each.property || each.property == info.property) rule = &each;
    }
    // A delay below zero starts partway: with duration 2 and delay -0.5, a quarter has passed at
    // once. With a sum of zero or less nothing is left to run.
    if (!rule || rule->duration + rule->delay <= 0 || IsSame(info.property, before, after)) continue;
    if (IsSame(info.property, shown, after) || !CanMix(info.property, shown, after)) continue;
    _running.push_back({*rule, info.property, shown, now + rule->delay});
    _events.push_back({Step::Run, info.property, 0});
  }
}

StyleGroups ElementTransitions::Apply(const StyleGroups& target, double now) const {
  StyleGroups result = target;
  for (auto& running : _running) {
    const double duration = running.rule.duration, passed = now - running.start;
    // Without a duration the share jumps from 0 to 1 once the delay is over. While a transition
    // waits, its share is negative and is held at 0, so the old value shows.
    const double share = duration > 0 ? passed / duration : passed >= 0;
    const float t = running.rule.easing(static_cast<float>(std::clamp(share, 0.0, 1.0)));
    Visit(running.property, [&]<class G>(auto member, std::type_identity<G>) {
      auto& group = result.Get<G>();
      // The target's groups are shared, so the first change to a group makes a copy; later ones to
      // the same group find it and write to it. That is what makes the const_cast allowed.
      if (group == target.Get<G>()) group = std::make_shared<G>(*group);
      Mix(member(const_cast<G&>(*group)), member(*running.from.Get<G>()), member(*target.Get<G>()), t);
    });
  }
  return result;
}

void ElementTransitions::Advance(double now) {
  std::erase_if(_running, [&](auto& running) {
    if (now < running.start) return false;
    // A late call can report Start and End at once.
    if (!std::exchange(running.hasStarted, true)) _events.push_back({Step::Start, running.property, 0});
    if (now < running.start + running.rule.duration) return false;
    _events.push_back({Step::End, running.property, running.rule.duration});
    return true;
  });
}

}  // namespace Vaziza::Engine
