/*
 * Binds the colliders for scripts: a common base with settings and queries, then the box, sphere,
 * capsule, mesh and terrain kinds that build on it. The engine takes the shape of a box, sphere or
 * capsule as a whole, while scripts set one number or vector at a time. Each such setter therefore
 * reads the current shape, changes one part and hands the whole shape back. Part does this for
 * spheres and capsules, and the box does it in its own lambdas.
 */
#include "base/VectorMath.h"
#include "bindings/physics/RaycastHit.h"
#include "engine/physics/Rigidbody.h"

namespace Vaziza::Lua {

namespace {

using Engine::BoxCollider;
using Engine::CapsuleCollider;
using Engine::Collider;
using Engine::MeshCollider;
using Engine::SphereCollider;

struct TerrainColliderKind {  // "TerrainCollider": no world has terrain of its own kind
  using Class = Collider;
};

// Layers are unsigned bits in the engine and a signed number in scripts; the casts keep the bits,
// so all layers read as -1.
template <auto field>
LayerMask GetLayers(Collider& collider) { return {int(collider.*field)}; }
template <auto field>
void SetLayers(Collider& collider, LayerMask layers) { collider.*field = uint32_t(layers.value); }

// A number or a vector of the shape that a collider has.
template <auto get, auto set, auto field>
struct Part {
  template <class C>
  static auto Get(C& collider) { return (collider.*get)().*field; }
  template <class C, class V>
  static void Set(C& collider, V value) {
    // Works on a copy so that the collider's setter gets the complete new shape. Setting the
    // radius of a sphere at (0, 1, 0) to 2 passes on the same center with radius 2.
    auto shape = (collider.*get)();
    shape.*field = value;
    (collider.*set)(shape);
  }
};
template <auto field>
using OfSphere = Part<&SphereCollider::Sphere, &SphereCollider::SetSphere, field>;
template <auto field>
using OfCapsule = Part<&CapsuleCollider::Capsule, &CapsuleCollider::SetCapsule, field>;
// Expands to a getter and a setter, the two arguments that Property expects. The type is spelled
// out because Set can't deduce it when only its address is taken.
#define SPHERE(Type, field)                                       \
  &OfSphere<&Engine::SphereShape::field>::Get<SphereCollider>, \
      &OfSphere<&Engine::SphereShape::field>::Set<SphereCollider, Type>
#define CAPSULE(Type, field)                                          \
  &OfCapsule<&Engine::CapsuleShape::field>::Get<CapsuleCollider>, \
      &OfCapsule<&Engine::CapsuleShape::field>::Set<CapsuleCollider, Type>

const Bound collider = Bind<Collider, Engine::Component>("Collider")
    .Property<"enabled", &Collider::IsEnabled, &Collider::SetEnabled>()
    .Field<"isTrigger", &Collider::isTrigger>()
    .Field<"contactOffset", &Collider::contactOffset>().Field<"providesContacts", &Collider::providesContacts>()
    .Field<"hasModifiableContacts", &Collider::hasModifiableContacts>()
    .Field<"layerOverridePriority", &Collider::layerOverridePriority>()
    .Property<"excludeLayers", &GetLayers<&Collider::excludeLayers>, &SetLayers<&Collider::excludeLayers>>()
    .Property<"includeLayers", &GetLayers<&Collider::includeLayers>, &SetLayers<&Collider::includeLayers>>()
    .Getter<"attachedRigidbody", &Collider::AttachedRigidbody>().Getter<"bounds", &Collider::WorldBounds>()
    .Method<"ClosestPoint", &Collider::ClosestPoint>()
    .Method<"ClosestPointOnBounds", [](Collider& collider, Vector3 point) {
      const auto bounds = collider.WorldBounds();
      // Clamps each coordinate between the two corners. With bounds from -1 to 1 on each axis, (5,
      // 0, 0) gives (1, 0, 0), and a point inside comes back unchanged.
      return Min(Max(point, bounds.Min()), bounds.Max());
    }>()
    .Method<"Raycast", [](Collider& collider, Ray ray, float length) {
      auto hit = collider.Raycast(ray, length);
      // A miss gives false with a default hit, so scripts get two values either way.
      return hit ? std::pair(true, RaycastHit::InScene(*hit)) : std::pair(false, RaycastHit());
    }>()
    .Stored();

// The engine stores half sizes: a size of (2, 4, 6) is kept as extents of (1, 2, 3). Setting the
// center passes the present extents along, and setting the size passes the center.
const Bound boxCollider = Bind<BoxCollider, Collider>("BoxCollider")
    .Property<"center", [](BoxCollider& box) { return box.Box().center; },
              [](BoxCollider& box, Vector3 center) { box.SetBox({center, box.Box().extents}); }>()
    .Property<"size", [](BoxCollider& box) { return box.Box().Size(); },
              [](BoxCollider& box, Vector3 size) { box.SetBox({box.Box().center, size * 0.5f}); }>()
    .Stored();

const Bound sphereCollider = Bind<SphereCollider, Collider>("SphereCollider")
    .Property<"center", SPHERE(Vector3, center)>().Property<"radius", SPHERE(float, radius)>()
    .Stored();

const Bound capsuleCollider = Bind<CapsuleCollider, Collider>("CapsuleCollider")
    .Property<"center", CAPSULE(Vector3, center)>().Property<"radius", CAPSULE(float, radius)>()
    .Property<"height", CAPSULE(float, height)>().Property<"direction", CAPSULE(int, axis)>()
    .Stored();

const Bound meshCollider = Bind<MeshCollider, Collider>("MeshCollider")
    .Property<"convex", &MeshCollider::IsConvex, &MeshCollider::SetConvex>()
    .Property<"sharedMesh", [](MeshCollider& self) { return std::const_pointer_cast<Engine::Mesh>(self.GetMesh()); },
              [](MeshCollider& self, Ref<Engine::Mesh> mesh) { self.SetMesh(std::move(mesh)); }>()
    .Stored();

// Adds no members, so scripts find just what Collider offers.
const Bound terrainCollider = Bind<TerrainColliderKind, Collider>("TerrainCollider").Stored();

}  // namespace

}  // namespace Vaziza::Lua
