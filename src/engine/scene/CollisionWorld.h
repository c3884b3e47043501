#pragma once
#include "engine/scene/Collider.h"

namespace Vaziza::Engine {

class PhysicsWorld;

// What knows all active colliders of a scene. The default one tests boxes and meshes; three-dimensional worlds bring
// their physics.
class CollisionWorld {
 public:
  virtual ~CollisionWorld() = default;
  virtual void Add(Collider& collider) = 0;
  virtual void Remove(Collider& collider) = 0;
  virtual void Step() = 0;  // tells triggers what has come into them

  // Fills in the hits, nearest first, and returns their number: if not all fit, the nearest do. Allocates nothing.
  virtual size_t Raycast(const Ray& ray, std::span<RayHit> hits, uint32_t layers = ~0u,
                         float length = Collider::Endless) = 0;
  virtual PhysicsWorld* AsPhysics() { return nullptr; }
};

// Tests them one after another, by their bounds first: enough for a room with a thousand.
class FlatCollisions final : public CollisionWorld {
 public:
  void Add(Collider& collider) override;
  void Remove(Collider& collider) override;
  void Step() override;
  size_t Raycast(const Ray& ray, std::span<RayHit> hits, uint32_t layers, float length) override;

 private:
  struct Entry {
    Collider* collider;
    uint64_t stamp = 0;  // of the bounds
    Bounds bounds{};     // in the world
  };
  struct Contact {
    Handle<Collider> trigger, body;
    friend bool operator==(const Contact&, const Contact&) = default;
  };
  void Refresh();

  std::vector<Entry> _entries;
  std::vector<Contact> _contacts, _earlier;
};

}  // namespace Vaziza::Engine
