#pragma once
#include "device/gestures/Gesture.h"
#include "device/gestures/GestureEvents.h"

namespace Vaziza {

struct DragDistanceFields {
  float DragDistance = 0;  // away from the edge
};
struct DragReleaseFields : DragDistanceFields {
  float Velocity = 0;  // units a second, away from the edge
};
struct SwipeFromEdgeBegan : GestureEvent<SwipeFromEdgeBegan, DragDistanceFields> {
  static constexpr std::string_view Name = "SwipeFromEdgeBegan";
};
struct SwipeFromEdgeChanged : GestureEvent<SwipeFromEdgeChanged, DragDistanceFields> {
  static constexpr std::string_view Name = "SwipeFromEdgeChanged";
};
struct SwipeFromEdgeEnded : GestureEvent<SwipeFromEdgeEnded, DragReleaseFields> {
  static constexpr std::string_view Name = "SwipeFromEdgeEnded";
};
struct SwipeFromEdgeCanceled : GestureEvent<SwipeFromEdgeCanceled, DragReleaseFields> {
  static constexpr std::string_view Name = "SwipeFromEdgeCanceled";
};

// A finger that comes from the left edge of the screen and moves to the right, in Arabic the other way round:
// SwipeFromEdgeBegan, SwipeFromEdgeChanged, then SwipeFromEdgeEnded if it went or was thrown half-way across, or else
// SwipeFromEdgeCanceled.
class SwipeFromEdgeGesture final : public Gesture {
 public:
  static constexpr float MaxStartEdgeDistance = 50;
  static constexpr float MinStartDistanceRatio = 2;  // it begins so many times as far from the edge as it started
  static constexpr float VelocityDistanceMultiplier = 0.5f;  // seconds for which a throw carries on

  GesturePriority Priority() const override { return GesturePriority::AlmostHighest; }
  void Reset() override;
  void Cancel() override { End(false); }
  void OnEnabled(bool enabled) override;
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;

 private:
  bool ShouldStartTracking() const;
  bool GesturePossible() const;
  bool GestureRecognized() const;
  bool IsOnSlider(const Touch& touch) const;
  float DragDistanceX() const;
  void Begin();
  void End(bool completed);

  std::optional<Vector2> _startPosition;
  Vector2 _lastPosition, _lastVelocity;  // seen from the edge
  bool _hasBegun = false;
};

}  // namespace Vaziza
