#pragma once
#include "engine/graphics/Mesh.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

class Collider;

struct RayHit {
  Collider* collider = nullptr;
  Vector3 point{}, normal{};  // the normal points to where the ray came from
  float distance = 0;
  Vector2 uv{};  // of a mesh: its texture coordinates there
};

// A shape that rays meet.
class Collider : public Component {
 public:
  static constexpr float Endless = std::numeric_limits<float>::infinity();

  bool isBody = false;                       // triggers notice it
  std::function<void(Collider&)> onEntered;  // makes this a trigger: called when a body comes into its bounds

  virtual Bounds LocalBounds() const = 0;
  std::optional<RayHit> Raycast(const Ray& ray, float length = Endless);  // against this one alone

 protected:
  // In the space of the node, where the ray's direction may have any length. Distances are in such lengths.
  virtual std::optional<RayHit> Meet(const Ray& ray) const = 0;
  void Changed() { ++_changes; }  // the bounds
  void OnEnabled() override;
  void OnDisabled() override;

 private:
  friend class FlatCollisions;
  uint32_t _changes = 0;
};

// Rays that begin inside don't meet it.
class BoxCollider final : public Collider {
 public:
  void SetBox(const Bounds& box);
  Bounds LocalBounds() const override { return _box; }

 protected:
  std::optional<RayHit> Meet(const Ray& ray) const override;

 private:
  Bounds _box{{}, {0.5f, 0.5f, 0.5f}};
};

// The triangles of a mesh, from both sides: quads mostly.
class MeshCollider final : public Collider {
 public:
  const Ref<const Mesh>& GetMesh() const { return _mesh; }
  void SetMesh(Ref<const Mesh> mesh);  // of MeshVertex, with its copy kept

  Bounds LocalBounds() const override { return _mesh ? _mesh->LocalBounds() : Bounds(); }

 protected:
  std::optional<RayHit> Meet(const Ray& ray) const override;

 private:
  Ref<const Mesh> _mesh;
};

}  // namespace Vaziza::Engine
