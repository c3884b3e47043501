/*
 * Builds the tweens of the interface and leaves playing them to the caller. Most helpers write the
 * start value into the element's style at once, so that it doesn't flash in its final state before
 * the tween runs. Sizes for slides and pushes are read while the tween is built, so the element
 * has to be in a laid out tree by then. The inertia part turns a release speed into a distance and
 * a duration, with an easing that follows the same decay curve.
 */
#include "ui/UIAnimation.h"

#include "device/IPerformanceManager.h"
#include "engine/ui/Panel.h"
#include "l10n/RightToLeft.h"

namespace Vaziza::UI {

using Localization::RightToLeft;

namespace {

// start is shown from now until the tween runs, from is where the tween itself begins. They differ
// in UpScaleBounceContract, which keeps the element at 0.01 while it waits and then moves from 1
// to contract.
Tween ScaleFrom(Engine::VisualElement& element, float start, float from, float to, float duration) {
  element.Style().SetScale(Engine::Scale(Vector2{start, start}));
  return UIAnimation::Interactive(TweenScale(element, from, to).Duration(duration));
}

}  // namespace

Tween UIAnimation::Interactive(Tween tween) {
  return tween.Priority(static_cast<int>(PerformanceLevel::Interaction));
}

Tween UIAnimation::UpScaleOutBack(Element& element, float duration, float amplitude, float startScale) {
  return ScaleFrom(element, startScale, startScale, 1, duration).EaseOutBack(amplitude);
}
Tween UIAnimation::DownScaleInBack(Element& element, float duration, float amplitude) {
  return ScaleFrom(element, 1, 1, 0.01f, duration).EaseInBack(amplitude);
}
Tween UIAnimation::UpScaleBounceContract(Element& element, float duration, float contract) {
  return ScaleFrom(element, 0.01f, 1, contract, duration).EaseOutQuadratic();
}
Tween UIAnimation::DownScale(Element& element, float duration) { return ScaleFrom(element, 1, 1, 0.1f, duration); }
Tween UIAnimation::BounceLoop(Element& element, float duration) {
  return ScaleFrom(element, 1, 1, 1.2f, duration).PingPong();
}

Tween UIAnimation::Fade(Element& element, float start, float end, float duration) {
  element.Style().SetOpacity(start);
  return Interactive(TweenOpacity(element, start, end).Duration(duration));
}

Tween UIAnimation::Rotate(Element& element, float from, float to, float duration) {
  // Writes no start value to the style and asks for no interaction priority, unlike Fade; the same
  // holds for the two explanatory scales below.
  return TweenRotate(element, Engine::Rotate{{from}}, Engine::Rotate{{to}}).Duration(duration);
}

Tween UIAnimation::ExplanatoryScaleIn(Element& element) {
  return TweenScale(element, 0, 1).Duration(0.2f).EaseOutBack(0.28f);
}
Tween UIAnimation::ExplanatoryScaleInArrow(Element& element, bool invertX) {
  return TweenScale(element, Engine::Scale(Vector2{}), Engine::Scale(Vector2{invertX ? -1.0f : 1.0f, 1}))
      .Duration(0.15f)
      .EaseOutBack(0.25f);
}

// --- Slides

Tween UIAnimation::Slide(Element& element, Vector3 from, Vector3 to, float duration) {
  element.Style().SetTranslate(Engine::Translate{from.x, from.y});
  return Interactive(TweenTranslate(element, from, to).Duration(duration));
}

// Turns a direction into an offset of a whole screen. On a display 400 wide, {1, 0} gives x = 400,
// or -400 in a right-to-left language; y is never mirrored. Without a panel the offset is zero and
// the slide goes nowhere.
Vector3 UIAnimation::Beyond(const Element& element, Vector2 edge) {
  const auto panel = element.GetPanel();
  if (!panel) return {};
  const float sign = RightToLeft::IsEnabled() ? -1.0f : 1.0f;
  return {edge.x * sign * panel->GetScaledDisplayWidth(), edge.y * panel->GetScaledDisplayHeight(), 0};
}

Tween UIAnimation::SlideIn(Element& element, Vector2 edge, float duration) {
  return Slide(element, Beyond(element, edge), {}, duration).EaseOutCubic();
}
Tween UIAnimation::SlideOut(Element& element, Vector2 edge, float duration) {
  return Slide(element, {}, Beyond(element, edge), duration).EaseInCubic();
}

Tween UIAnimation::PushTransition(const TweenTarget& target, Element& from, Element& to, float duration,
                                  float direction) {
  const auto* parent = from.PhysicalParent();
  // A width that isn't a number fails the comparison too, so both elements then stay in place
  // instead of getting a broken translation.
  const float width = parent && parent->Layout().width > 0 ? parent->Layout().width : 0;  // there may be no layout yet
  // With width 400 and direction -1, left to right, way is -400: the old element goes from 0 to
  // -400 and the new one from 400 to 0.
  const Vector3 way{width * direction * (RightToLeft::IsEnabled() ? -1.0f : 1.0f), 0, 0};
  return Interactive(Tween::Group(target)
                         .Element(TweenTranslate(from, Vector3(), way).Duration(duration).EaseInOutCubic())
                         .Element(TweenTranslate(to, -way, Vector3()).Duration(duration).EaseInOutCubic()));
}

Tween UIAnimation::PushLeft(const TweenTarget& target, Element& left, Element& right, float duration) {
  // The incoming element has to be displayed before it moves. The outgoing one is hidden only when
  // the tween stops, and the callback holds a reference to it until then.
  right.SetDisplay(true);
  return Tween::Group(target)
      .Element(PushTransition(target, left, right, duration, -1))
      .OnStop([left = left.Share()] { left->SetDisplay(false); });
}
Tween UIAnimation::PushRight(const TweenTarget& target, Element& left, Element& right, float duration) {
  left.SetDisplay(true);
  return Tween::Group(target)
      .Element(PushTransition(target, right, left, duration, 1))
      .OnStop([right = right.Share()] { right->SetDisplay(false); });
}

// --- Attention

Tween UIAnimation::AnimatePopIn(Element& element, PopIn options) {
  auto all = Tween::Group(element.Share());
  // The bounce is built before the main scale on purpose: building it writes 0.01 to the style,
  // and UpScaleOutBack then overwrites that with startScale. In the other order startScale would
  // be lost until the tween runs. Its delay equals the main duration, so it begins when the pop is
  // done.
  if (options.secondaryBounce) {
    all.Element(Tween::Group(element.Share())
                    .Element(UpScaleBounceContract(element, 0.1f, 0.98f).PingPong())
                    .Delay(options.duration));
  }
  return all.Element(UpScaleOutBack(element, options.duration, options.strength, options.startScale))
      .Delay(options.initialDelay);
}

Tween UIAnimation::ClaimIndicatorBounce(Element& indicator, float duration, float offsetY) {
  // y grows downwards, so the way up is negative.
  const Vector3 up{0, -offsetY, 0};
  return Tween::Sequence(indicator.Share())
      .Element(TweenTranslate(indicator, up).Duration(duration).EaseInOutSine())
      .Element(TweenTranslate(indicator, Vector3()).Duration(duration).EaseInOutSine())
      .Loop();
}

// --- Inertia

namespace {

// Motion whose speed is velocity * decel^(1000 * t). rate is the decay per second, negative for a
// decel between 0 and 1. With velocity 1000 and decel 0.998, rate is about -2.002, the glide lasts
// about 3.45 seconds and covers about 499 units.
struct Glide {
  Glide(float velocity, float decel) : velocity(velocity), decel(decel), rate(std::log(decel) * 1000) {
    seconds = std::log(-0.5f * rate / std::abs(velocity)) / rate;  // until half a unit is left
    distance = DistanceAfter(seconds);
  }
  // Zero velocity gives minus infinity seconds, and one whose whole way is under half a unit gives
  // a negative time; both count as no glide.
  bool IsAny() const { return seconds > 0 && !std::isinf(seconds); }
  float DistanceAfter(float time) const { return (std::pow(decel, 1000 * time) - 1) * velocity / rate; }
  float TimeFor(float way) const { return std::log(rate * way / velocity + 1) / rate; }  // not-a-number beyond its end

  float velocity, decel, rate, seconds, distance;
};

}  // namespace

float UIAnimation::EaseInertia(float t, const Vector4& parameters) {
  const auto [decel, milliseconds, velocity, distance] = parameters;
  // The share of the distance covered at the share t of the time, reaching 1 at t = 1. In the
  // example of Glide, half the time already covers about 97 percent. The numbers come in through
  // parameters because a plain function pointer can't capture them.
  return velocity * (std::pow(decel, milliseconds * t) - 1) / (std::log(decel) * 1000) / distance;
}

float UIAnimation::VelocityAfter(float way, float velocity, float decel) {
  // Speed falls linearly with the way covered: from 1000 at decel 0.998, about 499.5 is left after
  // 250 units.
  return velocity + way * std::log(decel) * 1000;
}

Tween UIAnimation::Inertia(const MakeTween& make, float start, float velocity, float decel) {
  const Glide glide(velocity, decel);
  if (!glide.IsAny()) return {};
  return Interactive(make(start, start + glide.distance)
                         .Duration(glide.seconds)
                         .EaseIn(&EaseInertia, {decel, 1000 * glide.seconds, velocity, glide.distance}));
}

Tween UIAnimation::ClampedInertia(const TweenTarget& target, const MakeTween& make, float start, float velocity,
                                  float decel, Clamp clamp) {
  const Glide glide(velocity, decel);
  if (!glide.IsAny()) return {};
  const float end = start + glide.distance;
  if (end >= clamp.min && end <= clamp.max) return Inertia(make, start, velocity, decel);

  // With start 0, velocity 1000, decel 0.998 and a maximum of 250, the free end of 499 is too far.
  // The limit is reached after about 0.35 seconds at a speed of about 499.5, and with the default
  // clamp decel the second part runs some 16 units past it.
  const float limit = end > clamp.max ? clamp.max : clamp.min, distance = limit - start;
  const float seconds = glide.TimeFor(distance);
  // Zero when the start is on the limit, negative when it moves away from it, not-a-number when it
  // can't get there. The negated comparison catches all three.
  if (!(seconds > 0)) return {};
  const auto within =
      make(start, limit).Duration(seconds).EaseIn(&EaseInertia, {decel, 1000 * seconds, velocity, distance});
  const auto beyond = Inertia(make, limit, velocity * std::pow(decel, 1000 * seconds), clamp.decel);
  // If hardly any speed is left at the limit, the second part is invalid and the first one stands
  // alone.
  return beyond.IsValid() ? Tween::Sequence(target).Element(within).Element(beyond) : within;
}

}  // namespace Vaziza::UI
