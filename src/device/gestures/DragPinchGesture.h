#pragma once
#include "device/gestures/DragGesture.h"

namespace Vaziza {

// With one finger the distance and the scale are 1; with two the position lies between them.
struct PinchFields {
  Vector2 DeltaPosition, StartPosition, Position;
  Vector2 Direction;  // from the first finger to the second, of length 1
  float Distance = 1, Scale = 1;
  bool IsPinching = false;
};
struct PinchGestureBegan : PanGestureEvent<PinchGestureBegan, PinchFields> {
  static constexpr std::string_view Name = "PinchGestureBegan";
};
struct PinchGestureChanged : PanGestureEvent<PinchGestureChanged, PinchFields> {
  static constexpr std::string_view Name = "PinchGestureChanged";
};
struct PinchEndedFields : PanFields {
  float Distance = 1, Scale = 1;
};
struct PinchGestureEnded : PanGestureEvent<PinchGestureEnded, PinchEndedFields> {
  static constexpr std::string_view Name = "PinchGestureEnded";
};

// One finger that moves, or two that move and spread; fingers may come and go. PinchGestureBegan, PinchGestureChanged,
// and in any case one PinchGestureEnded.
class DragPinchGesture final : public Gesture {
 public:
  explicit DragPinchGesture(float threshold) : _threshold(threshold) {}  // units that a single finger has to move

  bool GoesOnWithAnyFinger() const override { return true; }
  void Reset() override;
  void Cancel() override;
  void OnEnabled(bool enabled) override;
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;

 private:
  struct Fingers {
    int count = 1;
    Vector2 position, velocity, direction;
    float distance = 1;
  };
  template <class E>
  void SendMoved(const Fingers& fingers) const;
  void End();
  float ScaleOf(float distance) const { return _initialDistance > 0 ? distance / _initialDistance : 1; }

  const float _threshold;
  Vector2 _startPosition;
  float _initialDistance = 1;
  Fingers _last;
  bool _hasBegun = false;
};

}  // namespace Vaziza
