#pragma once
#include "engine/navigation/NavigationWorld.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

// Walks its node over the ground: along a path, around others, up to a stopping distance. It stands on the ground from
// the moment it is enabled near it.
class NavMeshAgent final : public Behaviour {
 public:
  float speed = 3.5f, acceleration = 8, angularSpeed = 120;  // metres, degrees a second
  float stoppingDistance = 0;
  float radius = 0.5f, height = 2, baseOffset = 0;  // the node is so much above the ground
  bool autoBraking = true;                          // slows down before the end
  bool autoRepath = true;                           // looks for a new path when the ground has changed
  bool autoTraverseOffMeshLink = true;
  bool isStopped = false;  // keeps its path
  bool updatePosition = true, updateRotation = true, updateUpAxis = true;
  uint32_t areaMask = NavigationWorld::AllAreas;
  int avoidancePriority = 50;  // those with a lower number don't step aside for it
  int agentTypeID = 0;
  float AreaCost(int area) const;  // its own, over those of the world
  void SetAreaCost(int area, float cost);

  bool SetDestination(Vector3 target);  // false: it doesn't stand on the ground, or there is no way at all
  Vector3 Destination() const { return _destination; }
  bool SetPath(const NavMeshPath& path);  // false: it can't be walked
  const NavMeshPath& Path() const { return _path; }
  void ResetPath();
  bool HasPath() const { return !_path.corners.empty(); }
  bool IsPathStale() const;  // the ground has changed since it was found
  float RemainingDistance() const;
  Vector3 SteeringTarget() const;  // the next corner
  Vector3 PathEndPosition() const;

  bool Warp(Vector3 position);  // at once; the path is forgotten. False: there is no ground
  void Move(Vector3 offset);    // as far as the ground allows
  Vector3 NextPosition() const { return _nextPosition; }  // where it is on the ground; mostly the node follows
  void SetNextPosition(Vector3 position);
  Vector3 Velocity() const { return _velocity; }
  void SetVelocity(Vector3 velocity);  // with which it takes its next step
  Vector3 DesiredVelocity() const { return _desiredVelocity; }

  bool IsOnNavMesh() const { return _isOnNavMesh; }
  bool IsOnOffMeshLink() const { return _link.has_value(); }
  struct LinkCrossing {
    Handle<NavLink> link;
    Vector3 from, to;
  };
  const std::optional<LinkCrossing>& CurrentOffMeshLink() const { return _link; }
  void ActivateCurrentOffMeshLink(bool activated);  // for all
  void CompleteOffMeshLink();                       // it stands at the other end from now on

  // From where it stands, over areas that it may enter.
  NavMeshPath CalculatePath(Vector3 target) const;
  NavMeshHit Raycast(Vector3 target) const;
  std::optional<NavMeshHit> FindClosestEdge() const;
  NavMeshHit SamplePathPosition(uint32_t areas, float distance) const;  // hit: the path leaves these areas before

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  friend class NavigationWorld;
  NavigationWorld& World() const;
  void Turn(Vector3 direction, float seconds);
  void Place();  // moves the node to where it is on the ground
  bool StandAt(Vector3 position);  // and keeps its path. False: there is no ground
  NavMeshPath _path;
  size_t _corner = 0;  // of the path, to which it walks now
  Vector3 _destination{}, _nextPosition{}, _velocity{}, _desiredVelocity{};
  Vector3 _placed{};  // where it has left its node
  std::optional<LinkCrossing> _link;
  std::map<int, float> _areaCosts;
  uint32_t _groundVersion = 0;
  uint64_t _polygon = 0;  // of the ground, on which it stands
  uint32_t _land = 0;     // whose polygon that is
  bool _isOnNavMesh = false, _isSteered = false;
};

}  // namespace Vaziza::Engine
