#pragma once
#include "device/gestures/Gesture.h"
#include "device/gestures/GestureEvents.h"

namespace Vaziza {

// How far a tap may go, and how long it may last.
struct TapThresholds {
  float distance = 5, duration = 0.2f;  // units, seconds
};

// A short touch in one place: TapEvent. The scripts of a world have thresholds of their own for taps that go to them.
class TapGesture final : public Gesture {
 public:
  explicit TapGesture(Ref<const TapThresholds> thresholds = nullptr) : _thresholds(std::move(thresholds)) {}
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;

 private:
  const Ref<const TapThresholds> _thresholds;
  size_t _rested = 0;  // fingers that were there before: this one may pinch with them, or tap
  Vector2 _startPosition;
  double _startTime = 0;
};

// A touch that ends on the element, however long it was and wherever it went: PressEvent.
class PressGesture final : public Gesture {
 public:
  GesturePriority Priority() const override { return GesturePriority::Lowest; }
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;
};

// A touch that stays in one place: LongPressBeganEvent, LongPressContinueEvent, and in any case LongPressEndedEvent.
// One that may drift belongs to it alone as soon as it has rested for a moment: no sheet below is dragged along.
class LongPressGesture final : public Gesture {
 public:
  static constexpr float DefaultDurationThreshold = 0.3f, DefaultCancelThreshold = 5;  // seconds, units
  explicit LongPressGesture(float durationThreshold = DefaultDurationThreshold,
                            float cancelThreshold = DefaultCancelThreshold)
      : _durationThreshold(durationThreshold), _cancelThreshold(cancelThreshold) {}
  GesturePriority Priority() const override {
    return State() == GestureState::Tracking ? GesturePriority::Highest : GesturePriority::Normal;
  }
  void Cancel() override { SendEnded(_lastPosition, true); }
  void OnEnabled(bool enabled) override;
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;

 private:
  float Progress() const { return static_cast<float>((Now() - _startTime) / _durationThreshold); }
  void SendEnded(Vector2 position, bool cancelled) const;

  const float _durationThreshold, _cancelThreshold;
  size_t _rested = 0;  // as above
  Vector2 _startPosition, _lastPosition;
  double _startTime = 0;
};

// A touch that is fast in one direction when it ends: SwipeEvent.
class SwipeGesture final : public Gesture {
 public:
  using Direction = SwipeDirection;
  SwipeGesture(Direction direction, float minVelocity) : _direction(direction), _minVelocity(minVelocity) {}
  void Reset() override;
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;

 private:
  const Direction _direction;
  const float _minVelocity;  // units a second
  Vector2 _lastVelocity;
};

// So many fingers at once: FingerCountBegin, FingerCountEnd.
class FingerCountGesture final : public Gesture {
 public:
  explicit FingerCountGesture(int requiredCount) : _requiredCount(requiredCount) {}
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;

 private:
  const int _requiredCount;
  int _lastCount = 0;
};

}  // namespace Vaziza
