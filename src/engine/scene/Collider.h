#pragma once
#include "engine/graphics/Mesh.h"
#include "engine/scene/Node.h"
#include "engine/scene/Shape.h"

namespace Vaziza::Engine {

class Collider;
class Rigidbody;

struct RayHit {
  Collider* collider = nullptr;
  Vector3 point{}, normal{};  // the normal points to where the ray came from
  float distance = 0;
  Vector2 uv{};             // of a mesh: its texture coordinates there
  uint32_t triangle = ~0u;  // of a mesh, and where in it: how much of its second and third corner
  Vector2 corners{};
};

// A shape that rays meet, and bodies in worlds with physics.
class Collider : public Component {
 public:
  static constexpr float Endless = std::numeric_limits<float>::infinity();

  bool isBody = false;                       // in a room without physics: triggers notice it
  std::function<void(Collider&)> onEntered;  // makes this a trigger: called when a body comes into its bounds

  // In worlds with physics.
  bool isTrigger = false;  // nothing is pushed away; it only tells
  float bounciness = 0, friction = 0.6f;
  uint32_t includeLayers = 0, excludeLayers = 0;  // over the rules of the world
  int layerOverridePriority = 0;                  // whose of these hold, if two don't agree
  float contactOffset = 0.01f;
  bool providesContacts = false, hasModifiableContacts = false;
  Rigidbody* AttachedRigidbody() const;  // what moves it, if anything does

  virtual Shape GetShape() const = 0;
  virtual Bounds LocalBounds() const = 0;
  Bounds WorldBounds() const { return Owner().ToWorld(LocalBounds()); }
  std::optional<RayHit> Raycast(const Ray& ray, float length = Endless);  // against this one alone
  Vector3 ClosestPoint(Vector3 point) const;                              // in the world; in it: the point itself
  uint32_t Changes() const { return _changes; }                           // another number once its shape has changed

 protected:
  // In the space of the node, where the ray's direction may have any length. Distances are in such lengths.
  virtual std::optional<RayHit> Meet(const Ray& ray) const = 0;
  void Changed() { ++_changes; }  // the shape
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  uint32_t _changes = 0;
};

// Rays that begin inside don't meet it.
class BoxCollider final : public Collider {
 public:
  Bounds Box() const { return {_center, _size * 0.5f}; }
  void SetBox(const Bounds& box);
  Shape GetShape() const override { return BoxShape{Box()}; }
  Bounds LocalBounds() const override { return Box(); }

 protected:
  std::optional<RayHit> Meet(const Ray& ray) const override;
  void ReadFields(ComponentFields& fields) override;

 private:
  Vector3 _center{}, _size{1, 1, 1};
};

// As large as the largest side of its node makes it.
class SphereCollider final : public Collider {
 public:
  SphereShape Sphere() const;
  void SetSphere(const SphereShape& sphere);
  Shape GetShape() const override { return Sphere(); }
  Bounds LocalBounds() const override;

 protected:
  std::optional<RayHit> Meet(const Ray& ray) const override;
  void ReadFields(ComponentFields& fields) override;

 private:
  Vector3 _center{};
  float _radius = 0.5f;
};

class CapsuleCollider final : public Collider {
 public:
  CapsuleShape Capsule() const;
  void SetCapsule(const CapsuleShape& capsule);
  Shape GetShape() const override { return Capsule(); }
  Bounds LocalBounds() const override;

 protected:
  std::optional<RayHit> Meet(const Ray& ray) const override;
  void ReadFields(ComponentFields& fields) override;

 private:
  Vector3 _center{};
  float _radius = 0.5f, _height = 2;
  int _direction = 1;
};

// The triangles of a mesh, from both sides: quads mostly.
class MeshCollider final : public Collider {
 public:
  const Ref<const Mesh>& GetMesh() const { return _mesh; }
  void SetMesh(Ref<const Mesh> mesh);  // with its copy kept
  bool IsConvex() const { return _convex; }
  void SetConvex(bool isConvex);

  Shape GetShape() const override { return MeshShape{_mesh, _convex}; }
  Bounds LocalBounds() const override { return _mesh ? _mesh->LocalBounds() : Bounds(); }

 protected:
  std::optional<RayHit> Meet(const Ray& ray) const override;
  void ReadFields(ComponentFields& fields) override;

 private:
  Ref<const Mesh> _mesh;
  bool _convex = false;
};

}  // namespace Vaziza::Engine
