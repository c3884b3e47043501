#include "ui/PressFeedback.h"

#include "base/ColorExtensions.h"
#include "core/Signal.h"
#include "core/signals/AppSignals.h"
#include "device/gestures/GestureRecognizer.h"
#include "ui/UIAnimation.h"

namespace Vaziza {

using Engine::VisualElement;
using UI::UIAnimation;

void PressFeedbackGesture::SetReleased() {
  _isPressed = false;
  _firstPressTime.reset();
}

void PressFeedbackGesture::OnEnabled(bool enabled) {
  if (!enabled) Release(false);
}

GestureState PressFeedbackGesture::Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) {
  const auto target = Target();
  if (!Recognizer()->IsMeant()) return GestureState::Ignore;
  if (phase == GestureUpdatePhase::Ended || !target || !primary || touches.size() > 1) {
    Release(phase == GestureUpdatePhase::Ended);
    return GestureState::Ignore;
  }
  if (!target->ContainsPoint(target->WorldToLocal(primary->Position()))) {
    Release(true);
  } else if (phase == GestureUpdatePhase::Began) {
    NoticeFirstPress();
  } else if (!_isPressed && (!_firstPressTime || Now() - *_firstPressTime >= _delay)) {
    Press();
  }
  return GestureState::Possible;
}

void PressFeedbackGesture::EndTweens(VisualElement& element) const { Tween::Stop(StyleOf(element), _id); }

void PressFeedbackGesture::Press() {
  const auto target = Target();
  EndTweens(*target);
  _isPressed = true;
  MakePress(*target).Id(_id).Play();
}

void PressFeedbackGesture::Release(bool showShortTap) {
  const auto target = Target();
  const bool wasPressed = _isPressed, isShortTap = !wasPressed && _firstPressTime && showShortTap;
  SetReleased();
  if (!target || (!wasPressed && !isShortTap)) return;
  EndTweens(*target);
  if (wasPressed) {
    MakeRelease(*target).Id(_id).Play();
  } else {
    const auto press = MakePress(*target);
    Tween::Sequence(StyleOf(*target)).Element(press).Element(MakeRelease(*target)).Id(_id).Play();
  }
}

Vector2 AnimatedPressAndReleaseGesture::GetFlippedMultiplier() const {
  const auto target = Target();
  if (!target) return {1, 1};
  const Vector3 scale = target->ResolvedStyle().Transform().scale.value;
  return {scale.x < 0 ? -1.0f : 1.0f, scale.y < 0 ? -1.0f : 1.0f};
}

Tween AnimatedPressAndReleaseGesture::MakePress(VisualElement& element) {
  return UIAnimation::Interactive(TweenScale(element, ReleasedScaleStyle(), PressedScaleStyle()).Duration(0.1f));
}

Tween AnimatedPressAndReleaseGesture::MakeRelease(VisualElement& element) {
  return UIAnimation::Interactive(TweenScale(element, PressedScaleStyle(), ReleasedScaleStyle())
                                      .Duration(0.2f)
                                      .EaseInCubicBezier(0.3f, 1.5f, 0.3f, 2));
}

Tween AnimatedHighlightGesture::MakePress(VisualElement& element) {
  _inlineBackground = element.Style().BackgroundColor();
  _background = element.ResolvedStyle().Box().backgroundColor;
  _listening = Signal::AddListener<Signals::AppearanceChanged>([this](auto&) { EndAtOnce(); });
  const bool isLight = ToLuma(element.ResolvedStyle().Text().color) < 0.5f;  // dark texts stand on it
  const Color highlight = isLight ? Color::Black().WithAlpha(DefaultHighlightedBackgroundColor.a)
                                  : DefaultHighlightedBackgroundColor;
  return UIAnimation::Interactive(TweenStyle<Engine::StyleProperty::BackgroundColor>(
                                      element, _background, ComposeWith(_background, highlight))
                                      .Duration(0.02f));
}

Tween AnimatedHighlightGesture::MakeRelease(VisualElement& element) {
  _release = UIAnimation::Interactive(TweenStyle<Engine::StyleProperty::BackgroundColor>(element, _background)
                                          .Duration(0.2f)
                                          .OnStop([&element, inlineBackground = _inlineBackground] {
                                            element.Style().SetBackgroundColor(inlineBackground);
                                          }));
  return _release;
}

// The colour to which it would go back is that of the other appearance.
void AnimatedHighlightGesture::EndAtOnce() {
  const auto target = Target();
  if (!target || (!IsPressed() && !_release.IsValid())) return;
  EndTweens(*target);
  target->Style().SetBackgroundColor(_inlineBackground);
  SetReleased();
}

}  // namespace Vaziza
