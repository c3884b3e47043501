/*
 * Measures how far a single finger has gone along one axis, as a progress from 0 to 1. Update
 * waits in Possible until CanStart agrees, then tracks; lifting the finger at the full distance
 * completes the swipe, while an earlier lift, a second finger, Cancel or disabling breaks it off.
 * Both ways lead through End.
 */
#include "device/gestures/SwipeDistanceGesture.h"

namespace Vaziza {

using enum GestureState;

SwipeDistanceGesture::SwipeDistanceGesture(float targetDistance, Engine::VisualElement& swipePanel,
                                           SwipeDirection direction)
    : _targetDistance(targetDistance), _swipePanel(swipePanel.Share()) {
  switch (direction) {
    case SwipeDirection::Left: _axisDirection = {-1, 0}; break;
    case SwipeDirection::Up: _axisDirection = {0, 1}; break;  // as reveals count it: away from the top
    case SwipeDirection::Down: _axisDirection = {0, -1}; break;
    default: _axisDirection = {1, 0};
  }
}

float SwipeDistanceGesture::GetSwipeProgress(Vector2 position) const {
  if (!_startPosition || !(_targetDistance > 0)) return 0;
  // For Left with a distance of 200, going from 390 to 340 is {-50, 0} times {-1, 0}, so 0.25; the
  // wrong way is clamped to 0.
  return std::clamp(Dot(position - *_startPosition, _axisDirection) / _targetDistance, 0.0f, 1.0f);
}

void SwipeDistanceGesture::Reset() {
  Gesture::Reset();
  _startPosition.reset();
  _lastPosition = _lastVelocity = {};
}

void SwipeDistanceGesture::OnEnabled(bool enabled) {
  if (!enabled) Cancel();
}

bool SwipeDistanceGesture::CanStart() const {
  const auto panel = _swipePanel.lock();
  if (!panel) return false;
  const Vector2 edge = panel->LocalToWorld(Vector2{_axisDirection.x < 0 ? panel->Layout().width : 0,
                                                   _axisDirection.y < 0 ? panel->Layout().height : 0});
  // For Left in a panel 400 wide at the origin, the edge is at 400 and a finger at 380 is 20 from
  // it; with a distance of 200 and 0.35, up to 70 would do.
  const float fromEdge = Dot(_lastPosition - edge, _axisDirection);
  return fromEdge >= 0 && fromEdge <= _targetDistance * MinStartDistancePercent && GetSwipeProgress(_lastPosition) > 0;
}

void SwipeDistanceGesture::End(bool completed) {
  // An end is sent once for a beginning, whichever of Update, Cancel and OnEnabled comes first.
  if (!std::exchange(_hasBegun, false)) return;
  auto fill = [&](auto& event) {
    event.SwipeProgress = GetSwipeProgress(_lastPosition);
    event.Velocity = _lastVelocity;
  };
  if (completed) Send<SwipeDistanceEnded>(fill);
  else Send<SwipeDistanceCanceled>(fill);
}

GestureState SwipeDistanceGesture::Update(GestureUpdatePhase phase, const Touch*, Touches touches) {
  const bool isEnd = phase == GestureUpdatePhase::Ended;
  // The place of release counts, but the velocity stays that of the update before.
  if (isEnd && touches.size() == 1) _lastPosition = touches.front()->Position();
  if (isEnd && _hasBegun && GestureRecognized()) {
    End(true);
    return Recognized;
  }
  if (isEnd || touches.size() != 1) {
    End(false);
    return Ignore;
  }
  const Touch& touch = *touches.front();
  if (!_startPosition) {
    _startPosition = touch.InitialPosition();
    NoteStart();
  }
  _lastPosition = touch.Position();
  _lastVelocity = touch.Velocity();
  auto fill = [&](auto& event) { event.SwipeProgress = GetSwipeProgress(_lastPosition); };
  if (_hasBegun) {
    Send<SwipeDistanceChanged>(fill);
  } else {
    if (!CanStart()) return Possible;
    _hasBegun = true;
    Send<SwipeDistanceBegan>(fill);
  }
  return Tracking;
}

}  // namespace Vaziza
