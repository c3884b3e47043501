#pragma once

namespace Vaziza::VirtualWorld {

// How a point of a path is reached from the one before.
enum class TravelType { Blocked, Walk, StepUp, StepDown, JumpUp, JumpDown };

struct NavGridPathNode {
  VirtualWorld::TravelType TravelType = VirtualWorld::TravelType::Walk;
  Vector3 Position{};
  bool AllowStop = true;  // otherwise characters pass, but don't stay
  float DistanceToDestination = 0;
};

// A way through a room, or a world.
class INavPath {
 public:
  virtual ~INavPath() = default;
  virtual Vector3 Origin() const = 0;
  virtual Vector3 OriginDirection() const = 0;
  virtual Vector3 Destination() const = 0;
  virtual Vector3 DestinationDirection() const = 0;
  virtual float TravelDistance() const = 0;
};

// Something solid in a room: its top may be stood on.
class INavGridSurface {
 public:
  virtual ~INavGridSurface() = default;
  virtual Bounds SurfaceBounds() const = 0;  // in the world
  virtual bool IsWalkable() const = 0;
  virtual bool IgnoredByPathFinding() const { return false; }
  virtual bool IsProjectile() const { return false; }
};

// Knows where characters can go. All positions are world positions.
class INavManager {
 public:
  virtual ~INavManager() = default;
  virtual void Build() = 0;  // again after each change in the room
  // None if there is no way. With bounds, any place next to them will do: the nearer to the destination, the better.
  virtual Ref<const INavPath> FindPath(Vector3 origin, Vector3 destination,
                                       std::optional<Bounds> destinationBounds = {}) = 0;
  virtual std::optional<Vector3> TryFindClosestPosition(Vector3 position, float maxRadius) = 0;
  virtual std::optional<Vector3> TryFindRandomPosition(Vector3 origin, float minRadius, float maxRadius) = 0;
};

}  // namespace Vaziza::VirtualWorld
