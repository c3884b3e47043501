/*
 * Turns the movement of the primary touch into a run of drag events. Update measures each step
 * from _lastPosition and moves that on after sending, while _hasBegun tells whether a beginning or
 * an end is still due. Release, cancelling and disabling all finish through End.
 */
#include "device/gestures/DragGesture.h"

namespace Vaziza {

using enum GestureState;

DragGesture& DragGesture::Custom(Vector2 directionLimit, bool isBidirectional, float directionRecognitionDegrees) {
  _directionLimit = directionLimit;
  _isLimitBidirectional = isBidirectional;
  _smallestCosine = std::cos(directionRecognitionDegrees * DegreesToRadians);
  return *this;
}

// Projects the movement onto the limit. With Horizontal(), {3, 4} has the cosine -0.6, whose size
// exceeds the 0.34 of 70 degrees, so {-1, 0} * (5 * -0.6) gives {3, 0}. If only one direction
// counted, -0.6 would be too small and the result zero.
Vector2 DragGesture::GetDelta(Vector2 newPosition, Vector2 lastPosition) const {
  const Vector2 delta = newPosition - lastPosition;
  if (!_directionLimit) return delta;
  const float cosine = Dot(*_directionLimit, Normalized(delta));
  if ((_isLimitBidirectional ? std::abs(cosine) : cosine) <= _smallestCosine) return {};
  return *_directionLimit * (Length(delta) * cosine);
}

bool DragGesture::HasReachedMinDistance(Vector2 position) const {
  return Length(GetDelta(position, _lastPosition)) >= _minDistance;
}

bool DragGesture::CanStart(Vector2 position) {
  return _helper ? _helper->CanStartTrackingGesture(*this, position) : HasReachedMinDistance(position);
}

void DragGesture::OnEnabled(bool enabled) {
  if (!enabled) Cancel();
}

template <class E>
void DragGesture::SendMoved(Vector2 position, Vector2 velocity) const {
  Send<E>([&](E& event) {
    event.DeltaPosition = GetDelta(position, _lastPosition);
    event.StartPosition = _startPosition;
    event.Position = position;
    event.Velocity = velocity;
  });
}

void DragGesture::End(Vector2 position, Vector2 velocity, bool cancelled) {
  // Cleared before the event is sent: a handler that cancels the gesture cannot cause a second
  // end.
  if (!std::exchange(_hasBegun, false)) return;
  Send<DragGestureEnded>([&](DragGestureEnded& event) {
    event.DeltaPosition = GetDelta(position, _lastPosition);
    event.StartPosition = _startPosition;
    event.Position = position;
    event.Velocity = velocity;
    event.Cancelled = cancelled;
  });
}

GestureState DragGesture::Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) {
  const bool isEnd = phase == GestureUpdatePhase::Ended;
  // _lastPosition stays as it is, so the way made meanwhile is part of the next delta.
  if (phase == GestureUpdatePhase::Update && touches.size() > 1) return Tracking;
  if (!primary || (!_hasBegun && touches.size() > 1)) {
    Cancel();
    return Ignore;
  }
  const Vector2 position = primary->Position(), velocity = primary->Velocity();
  if (phase == GestureUpdatePhase::Began) {
    _startTime = Now();
    _startPosition = _lastPosition = position;
    NoteStart();
  }
  const bool isCancelled = primary->GetPhase() == Touch::Phase::Canceled;
  if (!_hasBegun) {
    // A release may still begin a drag when the finger has moved far enough since the last frame;
    // a cancelled touch may not.
    if ((isEnd && isCancelled) || !CanStart(position)) return isEnd ? Ignore : Possible;
    _hasBegun = true;
    SendMoved<DragGestureBegan>(position, velocity);
    _lastPosition = position;
  } else if (!isEnd && Length(position - _lastPosition) >= 1e-5f) {
    // Movement across the limit gets here, too: its delta is zero, but _lastPosition goes on, so
    // it does not add up for later.
    SendMoved<DragGestureChanged>(position, velocity);
    _lastPosition = position;
  }
  if (!isEnd) return Tracking;
  End(position, velocity, isCancelled);  // a quick flick begins and ends in one frame
  return Recognized;
}

}  // namespace Vaziza
