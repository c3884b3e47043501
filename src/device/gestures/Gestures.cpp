/*
 * Each Update is a step of a small state machine: Possible waits, Tracking claims the touches,
 * Recognized and Ignore end it. Taps and long presses note place and time when the touches begin
 * and compare later updates with them. Events are sent from inside Update, before the recognizer
 * stores the returned state.
 */
#include "device/gestures/Gestures.h"

#include "device/gestures/GestureRecognizer.h"
#include "device/gestures/LeastSince.h"

namespace Vaziza {

using enum GestureState;

GestureState TapGesture::Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) {
  if (!primary) return Ignore;
  // With two fingers resting, a third sets this to 2; an update with four then gives 4 > 3 and
  // ends the tap.
  if (phase == GestureUpdatePhase::Began) _rested = touches.size() - 1;
  if (touches.size() > _rested + 1) return Ignore;
  const auto& finger = *touches.back();
  if (phase == GestureUpdatePhase::Began) {
    _startPosition = finger.Position();
    _startTime = Now();
    NoteStart();
  }
  const auto thresholds = _thresholds ? *_thresholds : TapThresholds();
  if (Length(finger.Position() - _startPosition) >= thresholds.distance) return Ignore;
  constexpr double rounding = 0.001;
  // With the default of 0.2, a finger down at 10.0 and seen up at 10.25 in a frame of 0.1 seconds
  // took at least 0.15 and taps; in a frame of 0.02 it took 0.23 and doesn't.
  if (LeastSince(_startTime) >= thresholds.duration - rounding) return Ignore;
  if (finger.GetPhase() != Touch::Phase::Ended) return Possible;
  if (!Recognizer()->IsMeant()) return Recognized;  // nor for what lies around the element
  NoteClick(finger);
  Send<TapEvent>([&](TapEvent& event) {
    event.Position = finger.Position();
    event.StartFrame = StartFrame();
  });
  return Recognized;
}

GestureState PressGesture::Update(GestureUpdatePhase, const Touch* primary, Touches touches) {
  if (!primary || touches.size() > 1) return Ignore;
  if (primary->GetPhase() == Touch::Phase::Began) NoteStart();
  if (primary->GetPhase() != Touch::Phase::Ended) return Possible;
  auto target = Target();
  // Judged where and when the finger goes up: one that left and came back still presses, but not
  // on an element that has been disabled meanwhile.
  if (!target || !target->ContainsPoint(target->WorldToLocal(primary->Position())) || !target->EnabledInHierarchy()) {
    return Ignore;
  }
  if (!Recognizer()->IsMeant()) return Recognized;  // nor for what lies around the element
  NoteClick(*primary);
  Send<PressEvent>([&](PressEvent& event) { event.Position = primary->Position(); });
  return Recognized;
}

void LongPressGesture::SendEnded(Vector2 position, bool cancelled) const {
  Send<LongPressEndedEvent>([&](LongPressEndedEvent& event) {
    event.Position = position;
    event.Cancelled = cancelled;
    event.Progress = Progress();
  });
}

void LongPressGesture::OnEnabled(bool enabled) {
  if (enabled || State() == Ignore) return;
  GiveUp();  // or it would end once more when the touches do
  SendEnded(_lastPosition, true);
}

GestureState LongPressGesture::Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) {
  if (!primary) return Ignore;
  const auto& finger = *touches.back();
  if (phase == GestureUpdatePhase::Began) {
    _rested = touches.size() - 1;
    _startTime = Now();
    NoteStart();
    _startPosition = _lastPosition = finger.Position();
    Send<LongPressBeganEvent>([&](LongPressBeganEvent& event) {
      event.Position = _startPosition;
      event.StartTime = _startTime;
      event.SuccessDuration = _durationThreshold;
    });
    return Possible;
  }
  // _lastPosition still holds the update before this one, so a press broken by movement ends at
  // the last place within the threshold.
  if (phase == GestureUpdatePhase::Ended || touches.size() > _rested + 1 ||
      Length(finger.Position() - _startPosition) >= _cancelThreshold) {
    SendEnded(_lastPosition, true);
    return Ignore;
  }
  _lastPosition = finger.Position();
  // Success comes while the finger is still down: with 0.3 seconds, 0.15 gives 0.5 and goes on.
  if (Progress() >= 1) {
    SendEnded(_lastPosition, false);
    return Recognized;
  }
  Send<LongPressContinueEvent>([&](LongPressContinueEvent& event) {
    event.Position = _lastPosition;
    event.StartTime = _startTime;
    event.Progress = Progress();
  });
  // With a duration of 1 and a cancel threshold of 20, this is Possible up to 0.3 seconds and
  // Tracking from then on, which raises Priority() to Highest. With the default threshold of 5 it
  // never tracks.
  const bool mayDrift = _cancelThreshold > DefaultCancelThreshold;
  return mayDrift && Now() - _startTime >= DefaultDurationThreshold ? Tracking : Possible;
}

void SwipeGesture::Reset() {
  Gesture::Reset();
  _lastVelocity = {};
}

GestureState SwipeGesture::Update(GestureUpdatePhase phase, const Touch*, Touches touches) {
  if (phase == GestureUpdatePhase::Ended) {
    const bool isHorizontal = _direction == Direction::Left || _direction == Direction::Right;
    const bool isNegative = _direction == Direction::Left || _direction == Direction::Up;
    // y grows downwards, so Left and Up turn the sign: for Left, {-900, 200} gives 900 along and
    // 200 across, while {-300, 400} goes more across than along and fails.
    const float along = (isHorizontal ? _lastVelocity.x : _lastVelocity.y) * (isNegative ? -1.0f : 1.0f);
    const float across = std::abs(isHorizontal ? _lastVelocity.y : _lastVelocity.x);
    if (along <= across || along < _minVelocity) return Ignore;
    Send<SwipeEvent>([&](SwipeEvent& event) {
      event.Velocity = along;
      event.Direction = _direction;
    });
    return Recognized;
  }
  if (phase == GestureUpdatePhase::Began) NoteStart();
  if (touches.size() != 1) return Ignore;
  _lastVelocity = touches.front()->Velocity();
  return Possible;
}

GestureState FingerCountGesture::Update(GestureUpdatePhase, const Touch*, Touches touches) {
  // Compared with the count before, so that a change tells once: for a required 2, going 1, 2, 3
  // sends a begin at 2 and an end at 3. The gesture stays Possible and so leaves the touches to
  // others.
  const int count = static_cast<int>(touches.size()), last = std::exchange(_lastCount, count);
  auto setCount = [&](auto& event) { event.Count = _requiredCount; };
  if (count == last) return Possible;
  if (count == _requiredCount) {
    NoteStart();
    Send<FingerCountBegin>(setCount);
  } else if (last == _requiredCount) {
    Send<FingerCountEnd>(setCount);
  }
  return Possible;
}

}  // namespace Vaziza
