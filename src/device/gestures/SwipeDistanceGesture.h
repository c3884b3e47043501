#pragma once
#include "device/gestures/GestureEvents.h"
#include "device/gestures/Gestures.h"

namespace Vaziza {

struct SwipeProgressFields {
  float SwipeProgress = 0;  // 1: the target distance
};
struct SwipeReleaseFields : SwipeProgressFields {
  Vector2 Velocity;
};
struct SwipeDistanceBegan : GestureEvent<SwipeDistanceBegan, SwipeProgressFields> {
  static constexpr std::string_view Name = "SwipeDistanceBegan";
};
struct SwipeDistanceChanged : GestureEvent<SwipeDistanceChanged, SwipeProgressFields> {
  static constexpr std::string_view Name = "SwipeDistanceChanged";
};
struct SwipeDistanceEnded : GestureEvent<SwipeDistanceEnded, SwipeReleaseFields> {
  static constexpr std::string_view Name = "SwipeDistanceEnded";
};
struct SwipeDistanceCanceled : GestureEvent<SwipeDistanceCanceled, SwipeReleaseFields> {
  static constexpr std::string_view Name = "SwipeDistanceCanceled";
};

// A swipe that begins near one edge of a panel and counts once it has gone the whole distance: SwipeDistanceBegan,
// SwipeDistanceChanged, then SwipeDistanceEnded or SwipeDistanceCanceled.
class SwipeDistanceGesture final : public Gesture {
 public:
  float MinStartDistancePercent = 0.35f;  // how far from the edge it may begin, as a part of the distance

  SwipeDistanceGesture(float targetDistance, Engine::VisualElement& swipePanel, SwipeDirection direction);
  float GetSwipeProgress(Vector2 position) const;
  bool GestureRecognized() const { return GetSwipeProgress(_lastPosition) >= 1; }

  GesturePriority Priority() const override { return GesturePriority::AlmostHighest; }
  void Reset() override;
  void Cancel() override { End(false); }
  void OnEnabled(bool enabled) override;
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;

 private:
  bool CanStart() const;
  void End(bool completed);

  const float _targetDistance;
  const Weak<Engine::VisualElement> _swipePanel;
  Vector2 _axisDirection;
  std::optional<Vector2> _startPosition;
  Vector2 _lastPosition, _lastVelocity;
  bool _hasBegun = false;
};

}  // namespace Vaziza
