#pragma once
#include "base/Event.h"
#include "engine/FrameLoop.h"
#include "engine/physics/SerializedPhysics.h"
#include "engine/physics/Touch.h"
#include "engine/scene/CollisionWorld.h"
#include "engine/scene/Pose.h"

namespace Vaziza::Engine {

class Rigidbody;

// Whom a query is for.
struct QueryFilter {
  static constexpr uint32_t Default = ~4u;  // layer 2 is for those who don't want to be found
  uint32_t layers = Default;
  std::optional<bool> triggers{};  // none: as the settings of the world say
};

// How far two colliders are in each other: moving the first by this takes them apart.
struct Penetration {
  Vector3 direction;
  float distance;
};

// The physics of a three-dimensional world: bodies fall, push and bounce, triggers notice who is in them, and queries
// find shapes of any kind.
//
//   Scene scene("Harbour", loop, std::make_unique<PhysicsWorld>());
//   auto& ball = scene.AddNode("Ball");
//   ball.Add<SphereCollider>().radius = 0.25f;
//   ball.Add<Rigidbody>().mass = 0.4f;
//   for (auto& hit : scene.Physics()->Cast(SphereShape{{}, 0.5f}, {camera}, forward, 20)) ...
//
// A collider belongs to the nearest body on its node or above; without one it stands still, or is moved by its node
// alone. Nodes that somebody else moves are noticed before each step, and before a query if the settings say so.
class PhysicsWorld final : public CollisionWorld {
 public:
  PhysicsWorld();
  ~PhysicsWorld() override;

  SerializedPhysics settings;
  Event<const Touch&> touched;  // of each pair once; components on both sides are told in OnTouched

  // Layers 0 to 31. All meet all at first.
  void IgnoreLayers(int layer, int other, bool ignored = true);
  bool AreLayersIgnored(int layer, int other) const;
  void IgnoreColliders(Collider& collider, Collider& other, bool ignored = true);
  bool AreCollidersIgnored(const Collider& collider, const Collider& other) const;

  // Nearest first. Shapes have no node here: their own space is that of the pose. What they are in already when they
  // start isn't met.
  using CollisionWorld::Raycast;
  std::vector<RayHit> RaycastAll(const Ray& ray, float length = Collider::Endless, QueryFilter filter = {}) const;
  std::optional<RayHit> RaycastFirst(const Ray& ray, float length = Collider::Endless, QueryFilter filter = {}) const;
  std::vector<RayHit> Cast(const Shape& shape, const Pose& pose, Vector3 direction, float length = Collider::Endless,
                           QueryFilter filter = {}) const;
  std::vector<RayHit> Sweep(const Rigidbody& body, Vector3 direction, float length = Collider::Endless) const;
  std::vector<Collider*> Overlap(const Shape& shape, const Pose& pose, QueryFilter filter = {~0u}) const;
  bool Check(const Shape& shape, const Pose& pose, QueryFilter filter = {}) const;

  // As if the colliders were there. A point inside is its own closest one.
  Vector3 ClosestPoint(const Collider& collider, const Pose& pose, Vector3 point) const;
  std::optional<Penetration> FindPenetration(const Collider& collider, const Pose& pose, const Collider& other,
                                             const Pose& otherPose) const;

  void Simulate(float seconds);  // one step of this length, by hand; throws within another one
  void SyncTransforms();         // takes over what has moved since the last step

  void Add(Collider& collider) override;
  void Remove(Collider& collider) override;
  void Step() override;
  size_t Raycast(const Ray& ray, std::span<RayHit> hits, uint32_t layers, float length) override;
  PhysicsWorld* AsPhysics() override { return this; }

 private:
  friend class Rigidbody;
  void Add(Rigidbody& body);
  void Remove(Rigidbody& body);
  void Refresh(Rigidbody& body);  // built anew
  void PutToSleep(Rigidbody& body);
  float VolumeOf(const Rigidbody& body) const;

  struct State;
  std::unique_ptr<State> _state;
};

}  // namespace Vaziza::Engine
