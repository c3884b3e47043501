#pragma once
#include "device/gestures/Gesture.h"
#include "device/gestures/GestureEvents.h"

namespace Vaziza {

struct PanFields {
  Vector2 DeltaPosition;  // since the event before
  Vector2 StartPosition, Position;
  Vector2 Velocity;  // units a second
};
template <class E, class Fields = PanFields>
struct PanGestureEvent : GestureEvent<E, Fields> {
  Vector2 LuaScreenStartPosition() const {
    return LuaGestureEventUtility::GestureToScreen(this->Target().get(), this->StartPosition);
  }
};

struct DragGestureBegan : PanGestureEvent<DragGestureBegan> {
  static constexpr std::string_view Name = "DragGestureBegan";
};
struct DragGestureChanged : PanGestureEvent<DragGestureChanged> {
  static constexpr std::string_view Name = "DragGestureChanged";
};
struct DragEndedFields : PanFields {
  bool Cancelled = false;  // something else took the touch
};
struct DragGestureEnded : PanGestureEvent<DragGestureEnded, DragEndedFields> {
  static constexpr std::string_view Name = "DragGestureEnded";
};

class DragGesture;

// Decides instead of the gesture when a drag begins.
class IDragGestureHelper {
 public:
  virtual bool CanStartTrackingGesture(DragGesture& gesture, Vector2 position) = 0;

 protected:
  ~IDragGestureHelper() = default;
};

// One finger that moves: DragGestureBegan, then DragGestureChanged, and in any case one DragGestureEnded. It waits
// while a second finger is down on the element.
class DragGesture final : public Gesture {
 public:
  explicit DragGesture(float minDistance) : _minDistance(minDistance) {}
  DragGesture(IDragGestureHelper& helper, float minDistance) : _helper(&helper), _minDistance(minDistance) {}

  // Only movement along an axis counts, or in one direction, and only within so many degrees of it.
  DragGesture& Horizontal() { return Custom({-1, 0}, true); }
  DragGesture& Vertical() { return Custom({0, -1}, true); }
  DragGesture& Custom(Vector2 directionLimit, bool isBidirectional, float directionRecognitionDegrees = 70);

  Vector2 StartPosition() const { return _startPosition; }
  Vector2 GetDelta(Vector2 newPosition, Vector2 lastPosition) const;  // the part of the movement that counts
  bool HasReachedMinDistance(Vector2 position) const;
  bool HasReachedDuration(double seconds) const { return Now() >= _startTime + seconds; }

  GesturePriority Priority() const override { return GesturePriority::AlmostHighest; }
  void Cancel() override { End(_lastPosition, {}, true); }
  void OnEnabled(bool enabled) override;
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;

 private:
  bool CanStart(Vector2 position);
  template <class E>
  void SendMoved(Vector2 position, Vector2 velocity) const;
  void End(Vector2 position, Vector2 velocity, bool cancelled);

  IDragGestureHelper* const _helper = nullptr;
  const float _minDistance;
  std::optional<Vector2> _directionLimit;
  bool _isLimitBidirectional = false;
  float _smallestCosine = 0;  // between a movement and the limit
  Vector2 _startPosition, _lastPosition;
  double _startTime = 0;
  bool _hasBegun = false;
};

}  // namespace Vaziza
