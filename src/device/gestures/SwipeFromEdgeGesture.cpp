/*
 * Follows one finger inwards from the edge that pages come from. Update first mirrors positions
 * and velocities for right-to-left, so that the rest can count x from that edge. The swipe begins
 * when the finger is far enough from its start, and at release distance and speed decide whether
 * it ends as completed or cancelled.
 */
#include "device/gestures/SwipeFromEdgeGesture.h"

#include "device/Screen.h"
#include "engine/ui/Panel.h"
#include "engine/ui/Slider.h"
#include "l10n/RightToLeft.h"

namespace Vaziza {

using enum GestureState;

// Pages come from the other side in Arabic, and go back there.
static Vector2 FromEdge(Vector2 position) {
  // On a display 400 wide, 390 becomes 10.
  if (Localization::RightToLeft::IsEnabled()) position.x = Screen::DisplayWidth() - position.x;
  return position;
}

void SwipeFromEdgeGesture::Reset() {
  Gesture::Reset();
  _startPosition.reset();
  _lastPosition = _lastVelocity = {};
}

void SwipeFromEdgeGesture::OnEnabled(bool enabled) {
  if (!enabled) End(false);
}

// This and the checks below read _startPosition without asking, so Update must have set it first.
float SwipeFromEdgeGesture::DragDistanceX() const { return std::max(0.0f, _lastPosition.x - _startPosition->x); }

bool SwipeFromEdgeGesture::GesturePossible() const {
  return _startPosition->x <= MaxStartEdgeDistance && _startPosition->x <= _lastPosition.x;
}

bool SwipeFromEdgeGesture::ShouldStartTracking() const {
  // If the ratio were 2, a start at 10 would have to reach 20; one at 0 counts as 1, which avoids
  // a division by zero.
  return GesturePossible() && _lastPosition.x / std::max(_startPosition->x, 1.0f) >= MinStartDistanceRatio;
}

bool SwipeFromEdgeGesture::GestureRecognized() const {
  // Speed counts as further distance: 120 inwards with a velocity of 500 and a multiplier of 0.2
  // would make 220, enough on a display 400 wide unless it goes further than that up or down.
  const Vector2 distance = _lastPosition - *_startPosition + _lastVelocity * VelocityDistanceMultiplier;
  return distance.x >= std::max(Screen::DisplayWidth() / 2, std::abs(distance.y));
}

// Its knob goes along with the finger, also from the end that lies at the edge.
bool SwipeFromEdgeGesture::IsOnSlider(const Touch& touch) const {
  const auto target = Target();
  const auto panel = target ? target->GetPanel() : nullptr;
  return panel && dynamic_cast<Engine::BaseSlider*>(panel->CapturingElement(touch.Id()));
}

void SwipeFromEdgeGesture::End(bool completed) {
  if (!std::exchange(_hasBegun, false)) return;
  auto fill = [&](auto& event) {
    event.DragDistance = DragDistanceX();
    event.Velocity = std::max(0.0f, _lastVelocity.x);
  };
  if (completed) Send<SwipeFromEdgeEnded>(fill);
  else Send<SwipeFromEdgeCanceled>(fill);
}

void SwipeFromEdgeGesture::Begin() {
  // Set before sending, so that a handler that disables the gesture gets its cancelled end.
  _hasBegun = true;
  Send<SwipeFromEdgeBegan>([&](auto& event) { event.DragDistance = DragDistanceX(); });
}

GestureState SwipeFromEdgeGesture::Update(GestureUpdatePhase phase, const Touch*, Touches touches) {
  if (touches.size() != 1 || touches.front()->GetPhase() == Touch::Phase::Canceled) {
    End(false);
    return Ignore;
  }
  const Touch& touch = *touches.front();
  if (IsOnSlider(touch)) return Ignore;
  if (!_startPosition) {
    _startPosition = FromEdge(touch.InitialPosition());
    NoteStart();
  }
  _lastPosition = FromEdge(touch.Position());
  _lastVelocity = touch.Velocity();
  // A velocity has no origin, so its sign turns where a position is mirrored across the display.
  if (Localization::RightToLeft::IsEnabled()) _lastVelocity.x *= -1;

  if (phase == GestureUpdatePhase::Ended) {
    const bool completed = GestureRecognized() && (_hasBegun || ShouldStartTracking());
    if (completed && !_hasBegun) Begin();  // slow frames may show no more than the end of a quick swipe
    End(completed);
    return completed ? Recognized : Ignore;
  }
  if (_hasBegun) {
    Send<SwipeFromEdgeChanged>([&](auto& event) { event.DragDistance = DragDistanceX(); });
    return Tracking;
  }
  // A start too far from the edge, or a finger behind its start, gives up here; otherwise the
  // gesture waits for more distance.
  if (!ShouldStartTracking()) return GesturePossible() ? Possible : Ignore;
  Begin();
  return Tracking;
}

}  // namespace Vaziza
