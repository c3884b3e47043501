/*
 * Follows the native keyboard from construction until ForgetCallbacks, and sets its own height to
 * match. Each change works out a start and a target height, then applies the target at once or
 * through a tween. The state event is sent after the final height is set, in both cases.
 */
#include "ui/fields/UIKeyboardContainer.h"

#include "engine/ui/Panel.h"
#include "ui/UIAnimation.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UIKeyboardContainer, Engine::VisualElement)

UIKeyboardContainer::UIKeyboardContainer()
    : _listening(Signal::AddListener<NativeKeyboardSizeChanged>(
          [this](const NativeKeyboardSizeChanged& change) { OnKeyboardChanged(change); })) {}

void UIKeyboardContainer::ForgetCallbacks() {
  _listening.Close();
  _animation.Stop(false);
  OnAnimationStart = OnAnimationEnd = nullptr;
  VisualElement::ForgetCallbacks();
}

float UIKeyboardContainer::ContentHeight() {
  const float height = CalculateSize().y;
  return std::isfinite(height) ? height : 0;
}

void UIKeyboardContainer::OnKeyboardChanged(const NativeKeyboardSizeChanged& change) {
  // Keeps the container alive while callbacks and event handlers run, as one of them may drop it.
  const auto self = Share();
  KeyboardContainerStateChangeEvent state;
  state.IsKeyboardVisible = change.IsKeyboardVisible();
  state.Duration = change.Duration;
  _animation.Stop(false);
  if (const auto panel = GetPanel()) {
    state.From = ContentHeight();
    // Taken at the first change only; later the content may already be stretched by a keyboard.
    if (!_restoreHeight) _restoreHeight = state.From;
    state.To = TargetHeight(change.To / panel->ScaledPixelsPerPoint());
  }
  // Written as a negation so that NaN also takes the path without a tween.
  if (!(change.Duration > 0)) {
    Style().SetHeight(state.To);
    return SendChange(state);
  }
  _animation = TweenStyle<Engine::StyleProperty::Height>(*this, state.From, state.To).Duration(change.Duration);
  if (state.To > 0) _animation.EaseOutCubic();
  else _animation.EaseInCubic();
  UIAnimation::Interactive(_animation).OnStop([this, state] {
    Style().SetHeight(state.To);
    if (OnAnimationEnd) OnAnimationEnd();
    SendChange(state);
  });
  if (OnAnimationStart) OnAnimationStart();
  _animation.Play();
}

float UIKeyboardContainer::TargetHeight(float keyboardHeight) const {
  // Needs _restoreHeight, which OnKeyboardChanged sets before it calls this.
  if (!(keyboardHeight > 0)) return *_restoreHeight;
  const Rect bounds = WorldBound();
  const bool isPlaced = bounds.y > 0 && bounds.Max().y > 0;
  const float below = isPlaced ? GetPanel()->GetScaledDisplayHeight() - bounds.Max().y : 0;
  // What lies below the container is covered first: a keyboard of 300 with 80 below gives 220.
  // With a keyboard of 50 the difference is negative, and the restore height wins.
  return std::max(keyboardHeight - std::max(below, 0.0f), *_restoreHeight);
}

void UIKeyboardContainer::SendChange(const KeyboardContainerStateChangeEvent& change) {
  auto event = KeyboardContainerStateChangeEvent::GetPooled();
  *event = change;
  SendEvent(*event);
}

}  // namespace Vaziza::UI
