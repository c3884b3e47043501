/*
 * Follows one or two fingers as a single gesture. Update sums up the touches as Fingers, compares
 * them with _last, sends an event if something has changed, and only then stores them, since
 * SendMoved takes its delta from _last. The scale relates to _initialDistance, which is set anew
 * whenever the number of fingers changes. End takes its values from _last alone.
 */
#include "device/gestures/DragPinchGesture.h"

namespace Vaziza {

using enum GestureState;

void DragPinchGesture::Reset() {
  Gesture::Reset();
  _last = {};
}

void DragPinchGesture::Cancel() {
  _last.velocity = {};  // nobody has let go: nothing glides on
  End();
}

void DragPinchGesture::OnEnabled(bool enabled) {
  if (!enabled) Cancel();
}

template <class E>
void DragPinchGesture::SendMoved(const Fingers& fingers) const {
  Send<E>([&](E& event) {
    event.DeltaPosition = fingers.position - _last.position;
    event.StartPosition = _startPosition;
    event.Position = fingers.position;
    event.Direction = fingers.direction;
    event.Distance = fingers.distance;
    event.Scale = ScaleOf(fingers.distance);
    event.IsPinching = fingers.count == 2;
  });
}

void DragPinchGesture::End() {
  if (!std::exchange(_hasBegun, false)) return;
  Send<PinchGestureEnded>([&](PinchGestureEnded& event) {
    event.StartPosition = _startPosition;
    event.Position = _last.position;
    event.Velocity = _last.velocity;
    event.Distance = _last.distance;
    event.Scale = ScaleOf(_last.distance);
  });
}

GestureState DragPinchGesture::Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) {
  const bool isEnd = phase == GestureUpdatePhase::Ended;
  if (_hasBegun && (isEnd || touches.size() > 2)) {
    const auto* finger = touches.empty() ? primary : touches[0];
    const bool isLifted = isEnd && _last.count == 1 && finger && finger->GetPhase() == Touch::Phase::Ended;
    if (isLifted && finger->Position() != _last.position) {  // in a slow frame, its last way is long
      auto fingers = _last;
      fingers.position = finger->Position();
      SendMoved<PinchGestureChanged>(fingers);
      // End reports what is in _last, so the place where the finger was lifted has to be there
      // first.
      _last = fingers;
    }
    End();
    return Ignore;
  }
  if (phase == GestureUpdatePhase::Began) {
    if (!primary) return Ignore;
    _startPosition = _last.position = primary->Position();
    NoteStart();
  }
  if (touches.empty() || touches.size() > 2) return Ignore;
  const bool isNew = _hasBegun && std::ssize(touches) > _last.count;
  // Sends the way of the first finger by itself, before the position jumps to the middle of both.
  // This goes one level deep, since a single touch is never more than _last.count.
  if (isNew) Update(phase, primary, touches.first(1));  // until now the first one was alone

  Fingers fingers;
  if (touches.size() == 2) {
    const Touch &first = *touches[0], &second = *touches[1];
    const Vector2 between = second.Position() - first.Position();
    // Fingers at {0, 0} and {30, 40} give the position {15, 20}, the direction {0.6, 0.8} and the
    // distance 50. If the gesture begins there and they spread to 100, the scale is 2.
    fingers = {2, (first.Position() + second.Position()) / 2, (first.Velocity() + second.Velocity()) / 2,
               Normalized(between), Length(between)};
  } else {
    fingers.position = touches[0]->Position();
    fingers.velocity = touches[0]->Velocity();
  }

  if (!_hasBegun) {
    // Until it begins, _last.position is where the first finger came down, so slow movement adds
    // up to the threshold. Two fingers need none.
    if (fingers.count == 1 && Length(fingers.position - _last.position) < _threshold) return Possible;
    if (isEnd && (fingers.count == 2 || !primary || primary->GetPhase() == Touch::Phase::Canceled)) return Ignore;
    _hasBegun = true;
    // Has to come before the event, whose scale is then 1.
    _initialDistance = fingers.distance;
    NoteStart();
    SendMoved<PinchGestureBegan>(fingers);
  } else if (fingers.count != _last.count) {  // a finger came or went: it goes on from where they are now
    _initialDistance = fingers.distance;
    // Makes the delta zero: the jump between a finger and the middle of two is no movement.
    _startPosition = _last.position = fingers.position;
    SendMoved<PinchGestureChanged>(fingers);
  } else if (Length(fingers.position - _last.position) >= 1e-5f || fingers.distance != _last.distance ||
             fingers.direction != _last.direction) {
    SendMoved<PinchGestureChanged>(fingers);
  }
  _last = fingers;
  if (!isEnd) return Tracking;
  End();
  return Ignore;
}

}  // namespace Vaziza
