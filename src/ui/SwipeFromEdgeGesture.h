#pragma once
#include "app/input/Gesture.h"
#include "engine/ui/Event.h"

namespace Vaziza::UI {

struct SwipeFromEdgeFields {
  float DragDistance = 0;  // to the right
};
struct SwipeFromEdgeEndFields : SwipeFromEdgeFields {
  float Velocity = 0;  // units a second, to the right
};
template <class E, class Fields>
struct SwipeFromEdgeEvent : Engine::EventOf<E>, Fields {};

struct SwipeFromEdgeBegan : SwipeFromEdgeEvent<SwipeFromEdgeBegan, SwipeFromEdgeFields> {
  static constexpr std::string_view Name = "SwipeFromEdgeBegan";
};
struct SwipeFromEdgeChanged : SwipeFromEdgeEvent<SwipeFromEdgeChanged, SwipeFromEdgeFields> {
  static constexpr std::string_view Name = "SwipeFromEdgeChanged";
};
struct SwipeFromEdgeEnded : SwipeFromEdgeEvent<SwipeFromEdgeEnded, SwipeFromEdgeEndFields> {  // far or fast enough
  static constexpr std::string_view Name = "SwipeFromEdgeEnded";
};
struct SwipeFromEdgeCanceled : SwipeFromEdgeEvent<SwipeFromEdgeCanceled, SwipeFromEdgeEndFields> {
  static constexpr std::string_view Name = "SwipeFromEdgeCanceled";
};

// A finger that comes from the left edge and moves to the right.
class SwipeFromEdgeGesture final : public Gesture {
 public:
  static constexpr float MaxStartEdgeDistance = 50;
  static constexpr float MinStartDistanceRatio = 2;  // it counts once the finger is so many times as far as at its start
  static constexpr float VelocityDistanceMultiplier = 0.5f;  // how far a release carries on, in seconds

  GesturePriority Priority() const override { return GesturePriority::AlmostHighest; }
  void Reset() override;
  GestureState Update(GestureUpdatePhase phase, const Touch* primary, Touches touches) override;

  float DragDistanceX() const;
  float VelocityX() const;

 private:
  bool ShouldStartTracking() const;
  bool GesturePossible() const;
  bool GestureRecognized() const;

  std::optional<Vector2> _startPosition;
  Vector2 _lastPosition, _lastVelocity;
};

}  // namespace Vaziza::UI
