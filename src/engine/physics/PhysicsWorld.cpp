#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <btBulletDynamicsCommon.h>

#include <list>

#include "base/Usage.h"
#include "engine/EngineLog.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

namespace {

constexpr float Thin = 0.001f;     // nothing is thinner: the library divides by it
constexpr uint32_t MostSolidCorners = 4'000'000;
// In one place, each body meets all others: that many take a tenth of a second for a step.
constexpr size_t MostBodies = 2'000;
constexpr int MostPairs = 20'000;  // of what may touch; beyond them all goes through each other
constexpr size_t MostHullCorners = 256;
constexpr float Margin = 0.01f;    // around triangles and hulls
constexpr float Far = 1'000'000;   // nobody simulates what is further away

btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
btQuaternion ToBullet(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
btTransform ToBullet(const Pose& pose) { return btTransform(ToBullet(pose.rotation), ToBullet(pose.position)); }
Vector3 ToVector(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
Pose ToPose(const btTransform& transform) {
  const auto q = transform.getRotation();
  return {ToVector(transform.getOrigin()), {q.x(), q.y(), q.z(), q.w()}};
}

bool IsFinite(Vector3 v) { return std::isfinite(Dot(v, v)); }
bool IsReachable(const Pose& pose) { return pose.IsFinite() && Dot(pose.position, pose.position) < Far * Far; }
float Thick(float size) { return std::isfinite(size) ? std::clamp(std::abs(size), Thin, Far) : Thin; }
Vector3 Absolute(Vector3 v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }
Vector3 Scaled(Vector3 v, Vector3 scale) { return {v.x * scale.x, v.y * scale.y, v.z * scale.z}; }

float AverageBounciness(const btCollisionObject* a, const btCollisionObject* b) {
  return (a->getRestitution() + b->getRestitution()) / 2;
}
float AverageFriction(const btCollisionObject* a, const btCollisionObject* b) {
  return (a->getFriction() + b->getFriction()) / 2;
}

// A shape as the library has it, with what it refers to.
struct Solid {
  std::unique_ptr<btCollisionShape> shape{};  // none: there is nothing of it
  btTransform offset = btTransform::getIdentity();  // of its middle
  float volume = 0;
  std::vector<Vector3> corners{};
  std::vector<int> indices{};
  std::unique_ptr<btTriangleIndexVertexArray> triangles{};

  const btConvexShape* Convex() const {
    return shape && shape->isConvex() ? static_cast<const btConvexShape*>(shape.get()) : nullptr;
  }
};

struct Builder {
  const Vector3 scale;
  const bool isMoving;  // then it has to be convex

  Solid operator()(const BoxShape& box) const {
    const auto half = Scaled(box.box.extents, scale);
    Solid solid{.shape = std::make_unique<btBoxShape>(btVector3(Thick(half.x), Thick(half.y), Thick(half.z)))};
    solid.offset.setOrigin(ToBullet(Scaled(box.box.center, scale)));
    solid.volume = 8 * Thick(half.x) * Thick(half.y) * Thick(half.z);
    return solid;
  }
  Solid operator()(const SphereShape& sphere) const {
    const auto size = Absolute(scale);
    const float radius = Thick(sphere.radius * std::max({size.x, size.y, size.z}));
    Solid solid{.shape = std::make_unique<btSphereShape>(radius)};
    solid.offset.setOrigin(ToBullet(Scaled(sphere.center, scale)));
    solid.volume = 4.19f * radius * radius * radius;
    return solid;
  }
  Solid operator()(const CapsuleShape& capsule) const {
    const auto size = Absolute(scale);
    const float along = capsule.axis == 0 ? size.x : capsule.axis == 2 ? size.z : size.y;
    const float across = capsule.axis == 0   ? std::max(size.y, size.z)
                         : capsule.axis == 2 ? std::max(size.x, size.y)
                                             : std::max(size.x, size.z);
    const float radius = Thick(capsule.radius * across);
    const float line = std::max(0.0f, Thick(capsule.height * along) - 2 * radius);
    Solid solid;
    if (capsule.axis == 0) solid.shape = std::make_unique<btCapsuleShapeX>(radius, line);
    else if (capsule.axis == 2) solid.shape = std::make_unique<btCapsuleShapeZ>(radius, line);
    else solid.shape = std::make_unique<btCapsuleShape>(radius, line);
    solid.offset.setOrigin(ToBullet(Scaled(capsule.center, scale)));
    solid.volume = 3.14f * radius * radius * (line + radius * 4 / 3);
    return solid;
  }
  // The corners that stand out farthest in so many directions: all of them are looked at whenever bodies are near.
  static std::vector<Vector3> Outermost(std::span<const Vector3> corners) {
    std::vector<Vector3> outermost;
    for (size_t i = 0; i < MostHullCorners; ++i) {  // along a spiral from pole to pole
      const float height = 1 - float(2 * i + 1) / float(MostHullCorners), width = std::sqrt(1 - height * height);
      const float turn = 2.4f * float(i);
      const Vector3 way{width * std::cos(turn), height, width * std::sin(turn)};
      outermost.push_back(*std::ranges::max_element(corners, {}, [&](auto& corner) { return Dot(corner, way); }));
    }
    return outermost;
  }
  Solid operator()(const MeshShape& mesh) const {
    Solid solid;
    if (!mesh.mesh || mesh.mesh->Indices().size() < 3) return solid;
    const uint32_t last = std::ranges::max(mesh.mesh->Indices());
    if (last >= MostSolidCorners) return LogWarning("a mesh is too large to bump into"), Solid();
    for (uint32_t i = 0; i <= last; ++i) {
      const auto corner = Scaled(mesh.mesh->PositionOf(i), scale);
      solid.corners.push_back(IsFinite(corner) ? corner : Vector3());
    }
    if (mesh.isConvex || isMoving) {
      if (solid.corners.size() > MostHullCorners) solid.corners = Outermost(solid.corners);
      auto hull = std::make_unique<btConvexHullShape>(&solid.corners[0].x, int(solid.corners.size()), sizeof(Vector3));
      hull->setMargin(Margin);
      hull->optimizeConvexHull();
      solid.shape = std::move(hull);
      solid.corners.clear();
      btVector3 min, max;
      solid.shape->getAabb(btTransform::getIdentity(), min, max);
      solid.volume = (max - min).x() * (max - min).y() * (max - min).z();
      return solid;
    }
    solid.indices.assign(mesh.mesh->Indices().begin(), mesh.mesh->Indices().end());
    solid.triangles = std::make_unique<btTriangleIndexVertexArray>(
        int(solid.indices.size() / 3), solid.indices.data(), int(3 * sizeof(int)), int(solid.corners.size()),
        &solid.corners[0].x, int(sizeof(Vector3)));
    auto shape = std::make_unique<btBvhTriangleMeshShape>(solid.triangles.get(), true);
    shape->setMargin(Margin);
    solid.shape = std::move(shape);
    return solid;
  }
};

Solid Build(const Shape& shape, Vector3 scale, bool isMoving) { return std::visit(Builder{scale, isMoving}, shape); }

// One of the columns is as long as the node stretches that axis.
Vector3 Stretch(const Matrix4x4& matrix) {
  auto length = [&](int column) {
    return Length(Vector3{matrix.m[column][0], matrix.m[column][1], matrix.m[column][2]});
  };
  return {length(0), length(1), length(2)};
}

struct Thing;

// What colliders say of layers, as the library was told last.
struct Rules {
  int layer = -1;
  uint32_t includes = 0, excludes = 0;
  int priority = 0;
  bool operator==(const Rules&) const = default;
};

struct Part {  // a collider
  Collider* collider;
  Rigidbody* body = nullptr;
  Thing* thing = nullptr;
  Solid solid{};
  btTransform place = btTransform::getIdentity();  // of the middle of its shape, in the object
  Vector3 stretch{};
  uint32_t changes = 0, version = 0;
  bool isTrigger = false;
  bool isMoving = false;  // by itself: a mesh is a hull then
  Rules rules{};
  std::list<Part>::iterator self{};  // among all
};

// An object of the library: all solid colliders of a body, or a single one that is a trigger or stands still.
struct Thing {
  std::unique_ptr<btCollisionObject> object{};
  std::unique_ptr<btCompoundShape> compound{};  // none: the only part is in the middle of the mass
  std::vector<Part*> parts{};
  Rigidbody* body = nullptr;
  btVector3 center{0, 0, 0};  // of the mass, in the space of the node without its scale
  uint32_t version = 0;       // of its node, as the last step left it
  Vector3 velocity{};         // before the last step: with which it meets others
  float mass = -1;
  bool isKinematic = false, detects = true, usesGravity = true;
  uint32_t includes = 0, excludes = 0;
  std::list<Thing>::iterator self{};  // among all

  btRigidBody* Moving() const { return btRigidBody::upcast(object.get()); }
  // Where it was touched; of a mesh the library tells the triangle, and not which part it is.
  Part& PartAt(int piece, int index) const {
    if (!compound) return *parts[0];
    if (piece < 0) return *parts[size_t(index) < parts.size() ? size_t(index) : 0];
    auto mesh = std::ranges::find_if(parts, [](auto* part) { return !part->solid.shape->isConvex(); });
    return mesh == parts.end() ? *parts[0] : **mesh;
  }
};

Thing& ThingOf(const btCollisionObject* object) { return *static_cast<Thing*>(object->getUserPointer()); }

struct Pair {
  int32_t first, second;  // ids of the colliders, the smaller first
  bool isTrigger;
  Handle<Collider> a, b;
  Vector3 impulse, velocity;
  size_t firstPoint = 0, pointCount = 0;
  auto Key() const { return std::pair(first, second); }
};

}  // namespace

struct PhysicsWorld::State final : btOverlapFilterCallback {
  explicit State(PhysicsWorld& owner) : owner(owner) {
    gCalculateCombinedRestitutionCallback = AverageBounciness;
    gCalculateCombinedFrictionCallback = AverageFriction;
    gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = AreToMeet;
    broadphase.getOverlappingPairCache()->setOverlapFilterCallback(this);
    world.setForceUpdateAllAabbs(false);
    layers.fill(~0u);
  }
  ~State() override {
    while (world.getNumCollisionObjects() > 0) {
      world.removeCollisionObject(world.getCollisionObjectArray()[world.getNumCollisionObjects() - 1]);
    }
  }

  PhysicsWorld& owner;
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  btDbvtBroadphase broadphase;
  btSequentialImpulseConstraintSolver solver;
  btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};

  std::array<uint32_t, 32> layers;  // whom each layer meets
  std::set<std::pair<int32_t, int32_t>> ignored;
  std::list<Part> parts;
  std::unordered_map<const Collider*, Part*> partOf;
  std::list<Thing> things;
  std::unordered_map<const Rigidbody*, Thing*> thingOf;
  std::vector<Rigidbody*> bodies;
  std::set<Rigidbody*> outdated;  // whose colliders are others now
  std::vector<std::pair<btVector3, btVector3>> changed;  // corners of places where something went or holds others now
  std::vector<Pair> pairs, earlier;
  std::vector<ContactPoint> points;

  static std::pair<int32_t, int32_t> KeyOf(const Collider& a, const Collider& b) {
    return std::minmax(a.InstanceId(), b.InstanceId());
  }

  // --- Who meets whom

  bool Meets(const Part& a, const Part& b) const {
    const int layer = a.collider->Owner().Layer() & 31, other = b.collider->Owner().Layer() & 31;
    bool meets = layers[size_t(layer)] >> other & 1;
    // What a collider or its body says of a layer goes before the rules; the higher priority decides.
    auto apply = [&](const Part& part, int against) {
      const uint32_t bit = 1u << against;
      const uint32_t includes = part.collider->includeLayers | (part.body ? part.body->includeLayers : 0);
      const uint32_t excludes = part.collider->excludeLayers | (part.body ? part.body->excludeLayers : 0);
      if (includes & bit) meets = true;
      if (excludes & bit) meets = false;
    };
    const bool isFirst = a.collider->layerOverridePriority > b.collider->layerOverridePriority;
    if (isFirst) apply(b, layer), apply(a, other);
    else apply(a, other), apply(b, layer);
    return meets && !(ignored.size() && ignored.contains(KeyOf(*a.collider, *b.collider)));
  }

  static bool AreToMeet(const btCollisionShape* a, const btCollisionShape* b) {  // of bodies with several colliders
    auto *one = static_cast<Part*>(a->getUserPointer()), *other = static_cast<Part*>(b->getUserPointer());
    if (!one || !other) return true;  // all of a body, or what a query looks with
    return one->collider->Owner().GetScene().Physics()->_state->Meets(*one, *other);
  }

  bool needBroadphaseCollision(btBroadphaseProxy* first, btBroadphaseProxy* second) const override {
    const auto& a = ThingOf(static_cast<btCollisionObject*>(first->m_clientObject));
    const auto& b = ThingOf(static_cast<btCollisionObject*>(second->m_clientObject));
    if (a.parts.empty() || b.parts.empty()) return false;
    if (!a.body && !b.body) return false;  // neither ever moves by itself
    if (a.body == b.body) return false;
    const bool isTrigger = a.parts.front()->isTrigger || b.parts.front()->isTrigger;
    if (a.parts.front()->isTrigger && b.parts.front()->isTrigger && !a.body && !b.body) return false;
    if (!isTrigger && (!a.body || a.isKinematic) && (!b.body || b.isKinematic)) return false;
    if (!a.detects || !b.detects) return false;
    if (world.getBroadphase()->getOverlappingPairCache()->getNumOverlappingPairs() >= MostPairs) return false;
    return std::ranges::any_of(a.parts, [&](auto* one) {
      return std::ranges::any_of(b.parts, [&](auto* other) { return Meets(*one, *other); });
    });
  }

  void RefreshPairs() {
    for (auto& thing : things) RefreshPairs(thing);
  }
  void RefreshPairs(const Thing& thing) {
    WakeAround(thing);
    if (thing.object->getBroadphaseHandle()) world.refreshBroadphaseProxy(thing.object.get());
  }
  // What sleeps on it would stay in the air once it is gone, or lets others through: the next step wakes them.
  void WakeAround(const Thing& thing) {
    constexpr size_t mostPlaces = 64;  // the last one takes in all that come later
    const auto* place = thing.object->getBroadphaseHandle();
    if (!place) return;
    if (changed.size() < mostPlaces) {
      changed.emplace_back(place->m_aabbMin, place->m_aabbMax);
    } else {
      changed.back().first.setMin(place->m_aabbMin);
      changed.back().second.setMax(place->m_aabbMax);
    }
  }
  void WakeSleepers() {
    const auto places = std::exchange(changed, {});
    if (places.empty()) return;
    for (auto& [body, thing] : thingOf) {
      const auto* its = thing->object->getBroadphaseHandle();
      const bool isNear = its && std::ranges::any_of(places, [&](auto& place) {
        return TestAabbAgainstAabb2(place.first, place.second, its->m_aabbMin, its->m_aabbMax);
      });
      if (isNear) thing->object->activate();
    }
  }

  // --- What there is

  void RemoveThing(Thing& thing) {
    WakeAround(thing);
    world.removeCollisionObject(thing.object.get());
    for (auto* part : thing.parts) {
      if (part->thing == &thing) part->thing = nullptr;  // it may be another's by now
    }
    if (thing.body) {
      auto found = thingOf.find(thing.body);
      if (found != thingOf.end() && found->second == &thing) thingOf.erase(found);
    }
    things.erase(thing.self);
  }

  static Rigidbody* BodyOf(const Collider& collider) {
    auto* body = collider.AttachedRigidbody();
    return body && body->IsActive() ? body : nullptr;
  }

  // Of the whole collider, without its scale.
  static btTransform PlaceOf(const Part& part) {
    const auto& node = part.collider->Owner();
    return ToBullet(Pose{node.Position(), node.Rotation()}) * part.solid.offset;
  }
  static btTransform PlaceOf(const Rigidbody& body) { return ToBullet(body.GetPose()); }

  static bool IsMoving(const Rigidbody* body) { return body && !body->isKinematic; }

  void BuildPart(Part& part) {
    const auto& node = part.collider->Owner();
    part.changes = part.collider->Changes();
    part.stretch = Stretch(node.LocalToWorld());
    part.version = node.Version();
    part.isTrigger = part.collider->isTrigger || part.collider->onEntered;
    const auto scale = node.LossyScale();
    part.isMoving = IsMoving(part.body);
    part.solid = IsFinite(scale) ? Build(part.collider->GetShape(), scale, part.isMoving) : Solid();
    if (part.solid.shape) part.solid.shape->setUserPointer(&part);
  }

  Thing& AddThing() {
    auto& thing = things.emplace_back();
    thing.self = std::prev(things.end());
    return thing;
  }

  // A trigger, or what stands still.
  void AddSingle(Part& part) {
    if (!part.solid.shape) return;
    const auto place = PlaceOf(part);
    if (!IsReachable(ToPose(place))) return;
    auto& thing = AddThing();
    thing.parts = {&part};
    thing.body = part.body;
    thing.isKinematic = true;
    part.thing = &thing;
    part.place = btTransform::getIdentity();
    thing.object = std::make_unique<btCollisionObject>();
    thing.object->setCollisionShape(part.solid.shape.get());
    thing.object->setWorldTransform(place);
    thing.object->setRestitution(part.collider->bounciness);
    thing.object->setFriction(part.collider->friction);
    int flags = part.body ? btCollisionObject::CF_KINEMATIC_OBJECT : btCollisionObject::CF_STATIC_OBJECT;
    if (part.isTrigger) flags |= btCollisionObject::CF_NO_CONTACT_RESPONSE;
    thing.object->setCollisionFlags(flags);
    if (part.body) thing.object->setActivationState(DISABLE_DEACTIVATION);
    thing.object->setUserPointer(&thing);
    world.addCollisionObject(thing.object.get());
  }

  void BuildBody(Rigidbody& body) {
    if (auto found = thingOf.find(&body); found != thingOf.end()) RemoveThing(*found->second);
    const auto place = PlaceOf(body);
    if (!IsReachable(ToPose(place))) return LogWarning("a body stands nowhere");
    auto& thing = AddThing();
    thing.body = &body;
    float volume = 0;
    btVector3 middle(0, 0, 0);
    for (auto& part : parts) {
      if (part.body != &body || part.isTrigger || !part.solid.shape) continue;
      part.place = place.inverse() * PlaceOf(part);
      thing.parts.push_back(&part);
      middle += part.place.getOrigin() * part.solid.volume;
      volume += part.solid.volume;
    }
    if (body.automaticCenterOfMass) body._centerOfMass = volume > 0 ? ToVector(middle / volume) : Vector3();
    thing.center = ToBullet(body._centerOfMass);
    const btTransform fromCenter(btQuaternion::getIdentity(), -thing.center);
    for (auto* part : thing.parts) part->place = fromCenter * part->place;
    btCollisionShape* shape = nullptr;
    const bool isSimple = thing.parts.size() == 1 && thing.parts[0]->place.getOrigin().length2() < 1e-10f &&
                          std::abs(thing.parts[0]->place.getRotation().w()) > 0.99999f;
    if (isSimple) {
      shape = thing.parts[0]->solid.shape.get();
      thing.parts[0]->place.setIdentity();
    } else {
      thing.compound = std::make_unique<btCompoundShape>(thing.parts.size() > 4, int(thing.parts.size()));
      for (auto* part : thing.parts) thing.compound->addChildShape(part->place, part->solid.shape.get());
      shape = thing.compound.get();
    }
    for (auto* part : thing.parts) part->thing = &thing;
    btRigidBody::btRigidBodyConstructionInfo info(1, nullptr, shape);
    info.m_startWorldTransform = place * btTransform(btQuaternion::getIdentity(), thing.center);
    if (!thing.parts.empty()) {
      info.m_restitution = thing.parts[0]->collider->bounciness;
      info.m_friction = thing.parts[0]->collider->friction;
    }
    auto object = std::make_unique<btRigidBody>(info);
    object->setUserPointer(&thing);
    object->setFlags(object->getFlags() | BT_DISABLE_WORLD_GRAVITY);
    object->setLinearVelocity(ToBullet(body._linearVelocity));
    object->setAngularVelocity(ToBullet(body._angularVelocity));
    thing.object = std::move(object);
    thing.version = body.Owner().Version();
    thingOf[&body] = &thing;
    TakeOver(thing);
    if (!thing.parts.empty()) world.addRigidBody(thing.Moving());
    else world.addRigidBody(thing.Moving(), 0, 0);
  }

  // What scripts and others have changed of a body since the last step.
  void TakeOver(Thing& thing) {
    auto& body = *thing.body;
    auto& object = *thing.Moving();
    const float mass = std::isfinite(body.mass) ? std::clamp(body.mass, 1e-7f, 1e9f) : 1;
    const bool isOther = body.isKinematic != thing.isKinematic;
    if (mass != thing.mass || isOther || !body.automaticInertiaTensor) {
      thing.mass = mass;
      thing.isKinematic = body.isKinematic;
      btVector3 inertia(1, 1, 1);
      if (body.automaticInertiaTensor) {
        // Triangles have none, and nothing turns them.
        if (!thing.parts.empty() && !object.getCollisionShape()->isConcave())
          object.getCollisionShape()->calculateLocalInertia(mass, inertia);
        body._inertiaTensor = ToVector(inertia);
      } else {
        const auto own = body._inertiaTensor;
        inertia = {Thick(own.x), Thick(own.y), Thick(own.z)};
      }
      object.setMassProps(body.isKinematic ? 0 : mass, body.isKinematic ? btVector3(0, 0, 0) : inertia);
      object.updateInertiaTensor();
      constexpr int moves = btCollisionObject::CF_KINEMATIC_OBJECT | btCollisionObject::CF_STATIC_OBJECT;
      object.setCollisionFlags((object.getCollisionFlags() & ~moves) |
                               (body.isKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0));
      object.forceActivationState(body.isKinematic ? DISABLE_DEACTIVATION : ACTIVE_TAG);
    }
    const bool isGoverned = body.detectCollisions == thing.detects && body.includeLayers == thing.includes &&
                            body.excludeLayers == thing.excludes && !isOther;
    if (!isGoverned) {
      thing.detects = body.detectCollisions;
      thing.includes = body.includeLayers;
      thing.excludes = body.excludeLayers;
      RefreshPairs(thing);
    }
    const auto gravity = body.useGravity ? owner.settings.Gravity : Vector3();
    if (ToVector(object.getGravity()) != gravity && IsFinite(gravity)) {
      object.setGravity(ToBullet(gravity));
      if (!body.isKinematic) object.activate();
    }
    const float turns = body.freezeRotation ? 0 : 1;
    if (object.getAngularFactor().x() != turns) object.setAngularFactor(turns);
    const float slow = std::sqrt(std::max(0.0f, 2 * body.sleepThreshold));
    if (object.getLinearSleepingThreshold() != slow) object.setSleepingThresholds(slow, slow * 2);
  }

  void Rebuild(Part& part) {
    if (part.thing && (!part.thing->Moving() || !part.body)) RemoveThing(*part.thing);
    if (part.body) outdated.insert(part.body);
    auto* body = BodyOf(*part.collider);
    if (body != part.body) part.body = body;
    BuildPart(part);
    if (body) outdated.insert(body);
    if (!body || part.isTrigger) AddSingle(part);
  }

  // Follows nodes that somebody else has moved, turned, stretched or hung elsewhere.
  void Sync() {
    const double end = SecondsWorked() + 1;  // what takes longer goes on in the next step
    for (auto& part : parts) {
      const auto& node = part.collider->Owner();
      const bool isTrigger = part.collider->isTrigger || part.collider->onEntered;
      const bool isMoving = IsMoving(part.body);
      const Rules rules{node.Layer(), part.collider->includeLayers, part.collider->excludeLayers,
                        part.collider->layerOverridePriority};
      if (std::exchange(part.rules, rules) != rules && part.thing) RefreshPairs(*part.thing);
      if (part.version == node.Version() && part.changes == part.collider->Changes() && isTrigger == part.isTrigger &&
          isMoving == part.isMoving) {
        continue;
      }
      const auto stretch = Stretch(node.LocalToWorld());
      const auto change = Absolute(stretch - part.stretch);
      const bool isOther = part.changes != part.collider->Changes() || isTrigger != part.isTrigger ||
                           isMoving != part.isMoving || BodyOf(*part.collider) != part.body ||
                           !(std::max({change.x, change.y, change.z}) < 1e-4f * (1 + std::abs(stretch.x)));
      if (isOther && SecondsWorked() > end) continue;
      part.version = node.Version();
      if (isOther) {
        Rebuild(part);
      } else if (part.thing && !part.thing->Moving()) {
        const auto place = PlaceOf(part);
        if (!IsReachable(ToPose(place))) continue;
        part.thing->object->setWorldTransform(place);
        world.updateSingleAabb(part.thing->object.get());
      } else if (part.body && &part.body->Owner() != &node) {
        const auto place = PlaceOf(*part.body).inverse() * PlaceOf(part);
        const auto center = btTransform(btQuaternion::getIdentity(), -ToBullet(part.body->_centerOfMass));
        if ((center * place).getOrigin().distance2(part.place.getOrigin()) > 1e-6f) outdated.insert(part.body);
      }
    }
    for (auto* body : std::exchange(outdated, {})) {
      if (std::ranges::find(bodies, body) != bodies.end()) BuildBody(*body);
    }
    for (auto* body : bodies) {
      auto found = thingOf.find(body);
      if (found == thingOf.end()) continue;
      auto& thing = *found->second;
      if (thing.version == body->Owner().Version()) continue;
      const auto place = PlaceOf(*body);
      thing.version = body->Owner().Version();
      if (!IsReachable(ToPose(place))) continue;  // it stays where it was
      auto& object = *thing.Moving();
      object.setWorldTransform(place * btTransform(btQuaternion::getIdentity(), thing.center));
      if (!body->isKinematic) {
        object.setInterpolationWorldTransform(object.getWorldTransform());
        object.activate();
      }
      world.updateSingleAabb(&object);
    }
  }

  // --- A step

  void Push(Rigidbody& body, btRigidBody& object, float seconds) {
    const auto& way = std::exchange(body._linear, {});
    const auto& turn = std::exchange(body._angular, {});
    auto velocity = body._linearVelocity, spin = body._angularVelocity;
    velocity += way.velocity + way.acceleration * seconds + (way.force * seconds + way.impulse) / body.mass;
    spin += turn.velocity + turn.acceleration * seconds;
    spin += ToVector(object.getInvInertiaTensorWorld() * ToBullet(turn.force * seconds + turn.impulse));
    // Scripts may ask for any loss; more than all of it is all of it.
    velocity = velocity * std::clamp(1 - body.linearDamping * seconds, 0.0f, 1.0f);
    spin = spin * std::clamp(1 - body.angularDamping * seconds, 0.0f, 1.0f);
    auto limit = [](Vector3 v, float most) {
      const float length = Length(v);
      return length > most && most >= 0 ? v * (most / length) : v;
    };
    velocity = limit(velocity, body.maxLinearVelocity);
    spin = limit(spin, body.maxAngularVelocity);
    if (!IsFinite(velocity) || !IsFinite(spin)) return;
    if (ToVector(object.getLinearVelocity()) != velocity || ToVector(object.getAngularVelocity()) != spin) {
      object.setLinearVelocity(ToBullet(velocity));
      object.setAngularVelocity(ToBullet(spin));
    }
  }

  void Simulate(float seconds) {
    if (isSimulating) throw Error("the world is taking a step already");
    struct Step {
      explicit Step(bool& is) : is(is = true) {}
      ~Step() { is = false; }
      bool& is;
    } step(isSimulating);
    Sync();
    for (auto* body : bodies) {
      auto found = thingOf.find(body);
      if (found == thingOf.end()) continue;
      auto& thing = *found->second;
      auto& object = *thing.Moving();
      TakeOver(thing);
      if (body->isKinematic) {
        auto pose = body->GetPose();
        if (auto next = std::exchange(body->_nextPosition, {})) pose.position = *next;
        if (auto next = std::exchange(body->_nextRotation, {})) pose.rotation = *next;
        if (IsReachable(pose)) {
          object.setWorldTransform(ToBullet(pose) * btTransform(btQuaternion::getIdentity(), thing.center));
        }
        continue;
      }
      if (std::exchange(body->_isAwakened, false)) object.activate(true);
      thing.velocity = {};
      if (!object.isActive()) continue;
      Push(*body, object, seconds);
      thing.velocity = ToVector(object.getLinearVelocity());
    }
    WakeSleepers();
    world.getSolverInfo().m_numIterations = std::clamp(owner.settings.DefaultSolverIterations, 1, 50);
    world.getSolverInfo().m_restitutionVelocityThreshold = owner.settings.BounceThreshold / 10;
    world.stepSimulation(seconds, 0);
    for (auto* body : bodies) {
      auto found = thingOf.find(body);
      if (found == thingOf.end()) continue;
      auto& thing = *found->second;
      auto& object = *thing.Moving();
      body->_linearVelocity = ToVector(object.getLinearVelocity());
      body->_angularVelocity = ToVector(object.getAngularVelocity());
      body->_isSleeping = !object.isActive();
      if (body->_isSleeping) continue;
      const auto pose = ToPose(object.getWorldTransform() * btTransform(btQuaternion::getIdentity(), -thing.center));
      if (!IsReachable(pose)) continue;
      auto& node = body->Owner();
      node.SetPosition(pose.position);
      node.SetRotation(pose.rotation);
      node.LocalToWorld();  // from now on its version tells of others who move it
      thing.version = node.Version();
      for (auto* part : thing.parts) {
        if (&part->collider->Owner() == &node) part->version = thing.version;
      }
    }
    FindPairs();
    TellPairs();
  }

  static bool Listens(const Collider& collider) {
    auto listens = [](const Node& node) {
      return std::ranges::any_of(node.Components(), [](auto& component) { return component->_hearsTouches; });
    };
    auto* body = collider.AttachedRigidbody();
    return listens(collider.Owner()) || (body && &body->Owner() != &collider.Owner() && listens(body->Owner()));
  }

  void FindPairs() {
    std::swap(pairs, earlier);
    pairs.clear();
    points.clear();
    const bool isHeard = owner.touched.HasListeners();
    for (int i = 0; i < dispatcher.getNumManifolds(); ++i) {
      const auto& manifold = *dispatcher.getManifoldByIndexInternal(i);
      auto &a = ThingOf(manifold.getBody0()), &b = ThingOf(manifold.getBody1());
      const bool isTrigger = a.parts.front()->isTrigger || b.parts.front()->isTrigger;
      for (int p = 0; p < manifold.getNumContacts(); ++p) {
        const auto& point = manifold.getContactPoint(p);
        if (isTrigger && point.getDistance() > 0) continue;
        auto *one = a.PartAt(point.m_partId0, point.m_index0).collider,
             *other = b.PartAt(point.m_partId1, point.m_index1).collider;
        const bool isTurned = one->InstanceId() > other->InstanceId();
        if (isTurned) std::swap(one, other);
        const auto key = KeyOf(*one, *other);
        if (pairs.empty() || pairs.back().Key() != key) {
          const auto speed = [](const Thing& thing) {
            const auto* object = thing.isKinematic ? thing.Moving() : nullptr;
            return object ? ToVector(object->getLinearVelocity()) : thing.velocity;
          };
          const auto way = speed(b) - speed(a);
          pairs.push_back({key.first, key.second, isTrigger, one, other, {}, isTurned ? -way : way, points.size()});
        }
        auto& pair = pairs.back();
        if (isTrigger) continue;
        const auto normal = ToVector(point.m_normalWorldOnB) * (isTurned ? -1.0f : 1.0f);
        const auto impulse = normal * point.getAppliedImpulse();
        pair.impulse += impulse;
        if (!isHeard && !Listens(*one) && !Listens(*other)) continue;
        points.push_back(
            {ToVector(point.getPositionWorldOnB()), normal, impulse, key.first, key.second, point.getDistance()});
        ++pair.pointCount;
      }
    }
    std::ranges::sort(pairs, {}, &Pair::Key);
    // Parts of one compound may come up more than once.
    const auto same = std::ranges::unique(pairs, {}, &Pair::Key);
    pairs.erase(same.begin(), same.end());
  }

  void TellPairs() {
    if (!owner.settings.InvokeCollisionCallbacks) return;
    struct News {
      Touch::Phase phase;
      Pair pair;
    };
    std::vector<News> news;
    auto old = earlier.begin();
    for (auto& pair : pairs) {
      for (; old != earlier.end() && old->Key() < pair.Key(); ++old) news.push_back({Touch::Phase::End, *old});
      const bool isOld = old != earlier.end() && old->Key() == pair.Key();
      if (isOld) ++old;
      news.push_back({isOld ? Touch::Phase::Continue : Touch::Phase::Begin, pair});
    }
    for (; old != earlier.end(); ++old) news.push_back({Touch::Phase::End, *old});
    const auto told = std::exchange(points, {});
    for (auto& [phase, pair] : news) {
      auto from = std::span(told).subspan(phase == Touch::Phase::End ? 0 : pair.firstPoint,
                                          phase == Touch::Phase::End ? 0 : pair.pointCount);
      const Touch touch{phase, pair.isTrigger, pair.a, pair.b, pair.impulse, pair.velocity, from};
      if (owner.touched.HasListeners()) owner.touched.SendToAll(touch);
      if (phase == Touch::Phase::Begin && pair.isTrigger && pair.a && pair.b) TellTriggers(pair);
      Tell(touch);
      std::vector<ContactPoint> turned(from.begin(), from.end());
      for (auto& point : turned) {
        point.normal = -point.normal;
        point.impulse = -point.impulse;
        std::swap(point.thisCollider, point.otherCollider);
      }
      Tell({phase, pair.isTrigger, pair.b, pair.a, -pair.impulse, -pair.velocity, turned});
    }
  }

  static void TellTriggers(const Pair& pair) {
    for (auto [trigger, other] : {std::pair(pair.a, pair.b), {pair.b, pair.a}}) {
      if (!trigger || !other || !trigger->onEntered) continue;
      const auto onEntered = trigger->onEntered;
      Guarded([&] { onEntered(*other); });
    }
  }

  static void Tell(const Touch& touch) {
    if (!touch.own) return;
    auto* body = touch.own->AttachedRigidbody();
    Handle<Node> places[] = {&touch.own->Owner(),
                             body && &body->Owner() != &touch.own->Owner() ? &body->Owner() : nullptr};
    for (auto& place : places) {
      for (size_t i = 0; place && i < place->Components().size(); ++i) {
        auto& component = *place->Components()[i];
        if (component._hearsTouches && component.IsActive()) Guarded([&] { component.OnTouched(touch); });
      }
    }
  }

  // --- Queries

  bool IsWanted(const Part& part, const QueryFilter& filter) const {
    if (!(filter.layers >> (part.collider->Owner().Layer() & 31) & 1)) return false;
    return !part.isTrigger || filter.triggers.value_or(owner.settings.QueriesHitTriggers);
  }

  template <class Callback>  // of the library
  struct Found final : Callback {
    std::vector<Thing*> things;
    bool process(const btBroadphaseProxy* proxy) override {
      things.push_back(&ThingOf(static_cast<btCollisionObject*>(proxy->m_clientObject)));
      return true;
    }
  };
  template <class F>
  void ForEachPart(std::span<Thing* const> things, const QueryFilter& filter, F call) {
    for (auto* thing : things) {
      for (auto* part : thing->parts) {
        if (IsWanted(*part, filter)) call(*part, thing->object->getWorldTransform() * part->place);
      }
    }
  }
  template <class F>
  void ForEachNear(const btVector3& min, const btVector3& max, const QueryFilter& filter, F call) {
    Found<btBroadphaseAabbCallback> near;
    broadphase.aabbTest(min, max, near);
    ForEachPart(near.things, filter, call);
  }

  // How far anything can be from there.
  float Reach(Vector3 from, float length) {
    btVector3 min, max;
    broadphase.getBroadphaseAabb(min, max);
    const auto low = ToVector(min) - from, high = ToVector(max) - from;
    const Vector3 most{std::max(std::abs(low.x), std::abs(high.x)), std::max(std::abs(low.y), std::abs(high.y)),
                       std::max(std::abs(low.z), std::abs(high.z))};
    const float all = Length(most) + 1;
    return std::isfinite(all) ? std::min(length, all) : std::min(length, Far);
  }

  RayHit MakeHit(const Part& part, const btTransform& place, Vector3 point, Vector3 normal, float distance,
                 int triangle) {
    RayHit hit{.collider = part.collider, .point = point, .normal = normal, .distance = distance};
    const auto& solid = part.solid;
    if (triangle < 0 || size_t(triangle) * 3 + 2 >= solid.indices.size()) return hit;
    hit.triangle = uint32_t(triangle);
    auto corner = [&](int i) { return solid.corners[size_t(solid.indices[size_t(triangle * 3 + i)])]; };
    const Vector3 a = corner(0), ab = corner(1) - a, ac = corner(2) - a;
    const Vector3 at = ToVector(place.inverse() * ToBullet(point)) - a;
    const float bb = Dot(ab, ab), bc = Dot(ab, ac), cc = Dot(ac, ac), pb = Dot(at, ab), pc = Dot(at, ac);
    if (const float area = bb * cc - bc * bc; area > 0)
      hit.corners = {(cc * pb - bc * pc) / area, (bb * pc - bc * pb) / area};
    const auto shape = part.collider->GetShape();
    const auto vertices = std::get<MeshShape>(shape).mesh->Vertices<MeshVertex>();
    if (vertices.empty()) return hit;
    auto uv = [&](int i) { return vertices[size_t(solid.indices[size_t(triangle * 3 + i)])].uv; };
    hit.uv = uv(0) + (uv(1) - uv(0)) * hit.corners.x + (uv(2) - uv(0)) * hit.corners.y;
    return hit;
  }

  // The nearest on the way through one collider, if any.
  std::optional<RayHit> MeetRay(const Part& part, const btTransform& place, const Ray& ray, float length) {
    struct Nearest final : btCollisionWorld::RayResultCallback {
      btVector3 normal;
      int triangle = -1;
      btScalar addSingleResult(btCollisionWorld::LocalRayResult& result, bool isInWorld) override {
        m_collisionObject = result.m_collisionObject;
        normal = isInWorld ? result.m_hitNormalLocal : place.getBasis() * result.m_hitNormalLocal;
        triangle = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : -1;
        return m_closestHitFraction = result.m_hitFraction;
      }
      explicit Nearest(const btTransform& place) : place(place) {}
      const btTransform& place;
    } nearest(place);
    if (!owner.settings.QueriesHitBackfaces) nearest.m_flags |= btTriangleRaycastCallback::kF_FilterBackfaces;
    const btTransform from(btQuaternion::getIdentity(), ToBullet(ray.origin));
    const btTransform to(btQuaternion::getIdentity(), ToBullet(ray.At(length)));
    btCollisionWorld::rayTestSingle(from, to, part.thing->object.get(), part.solid.shape.get(), place, nearest);
    if (!nearest.hasHit()) return std::nullopt;
    const float distance = nearest.m_closestHitFraction * length;
    return MakeHit(part, place, ray.At(distance), Normalized(ToVector(nearest.normal)), distance, nearest.triangle);
  }

  std::optional<RayHit> MeetShape(const Part& part, const btTransform& place, const btConvexShape& shape,
                                  const btTransform& from, const btTransform& to, float length) {
    struct Nearest final : btCollisionWorld::ConvexResultCallback {
      btVector3 normal, point;
      int triangle = -1;
      bool hasHit = false;
      btScalar addSingleResult(btCollisionWorld::LocalConvexResult& result, bool isInWorld) override {
        hasHit = true;
        normal = isInWorld ? result.m_hitNormalLocal : place.getBasis() * result.m_hitNormalLocal;
        point = result.m_hitPointLocal;
        triangle = result.m_localShapeInfo ? result.m_localShapeInfo->m_triangleIndex : -1;
        return m_closestHitFraction = result.m_hitFraction;
      }
      explicit Nearest(const btTransform& place) : place(place) {}
      const btTransform& place;
    } nearest(place);
    btCollisionWorld::objectQuerySingle(&shape, from, to, part.thing->object.get(), part.solid.shape.get(), place,
                                        nearest, 0);
    if (!nearest.hasHit || nearest.m_closestHitFraction <= 0) return std::nullopt;
    const float distance = nearest.m_closestHitFraction * length;
    return MakeHit(part, place, ToVector(nearest.point), Normalized(ToVector(nearest.normal)), distance,
                   nearest.triangle);
  }

  template <class F>  // all colliders around a line that is so thick
  void ForEachAlong(const btVector3& from, const btVector3& to, const btVector3& low, const btVector3& high,
                    const QueryFilter& filter, F call) {
    Found<btBroadphaseRayCallback> along;
    btVector3 way = to - from;
    along.m_lambda_max = way.length();
    if (!(along.m_lambda_max > 0)) return;
    way /= along.m_lambda_max;
    for (int i = 0; i < 3; ++i) {
      along.m_rayDirectionInverse[i] = way[i] == 0 ? BT_LARGE_FLOAT : 1 / way[i];
      along.m_signs[i] = along.m_rayDirectionInverse[i] < 0;
    }
    broadphase.rayTest(from, to, along, low, high);
    ForEachPart(along.things, filter, call);
  }

  template <class F>
  void MeetRays(const Ray& ray, float length, const QueryFilter& filter, F call) {
    const Ray straight{ray.origin, Normalized(ray.direction)};
    if (!IsReachable({ray.origin}) || straight.direction == Vector3() || !(length > 0)) return;
    Prepare();
    length = Reach(ray.origin, length);
    const btVector3 none(0, 0, 0);
    ForEachAlong(ToBullet(ray.origin), ToBullet(straight.At(length)), none, none, filter,
                 [&](const Part& part, const btTransform& place) {
                   if (auto hit = MeetRay(part, place, straight, length)) call(*hit);
                 });
  }

  void Sweep(const btConvexShape& shape, const btTransform& from, Vector3 direction, float length,
             const QueryFilter& filter, std::vector<RayHit>& hits, const Rigidbody* body = nullptr) {
    direction = Normalized(direction);
    if (!IsReachable(ToPose(from)) || direction == Vector3() || !(length > 0)) return;
    btVector3 low, high;
    shape.getAabb(btTransform(from.getRotation()), low, high);
    length = Reach(ToVector(from.getOrigin()), length) + (high - low).length();
    const btTransform to(from.getRotation(), from.getOrigin() + ToBullet(direction * length));
    ForEachAlong(from.getOrigin(), to.getOrigin(), low, high, filter, [&](const Part& part, const btTransform& place) {
      if (body && part.body == body) return;
      if (auto hit = MeetShape(part, place, shape, from, to, length)) hits.push_back(*hit);
    });
  }

  struct Closeness final : btCollisionWorld::ContactResultCallback {
    explicit Closeness(float reach) { m_closestDistanceThreshold = reach; }
    float distance = std::numeric_limits<float>::infinity();
    Vector3 onA, onB, normal;  // out of b
    btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper*, int, int,
                             const btCollisionObjectWrapper*, int, int) override {
      if (point.getDistance() >= distance) return 0;
      distance = point.getDistance();
      onA = ToVector(point.getPositionWorldOnA());
      onB = ToVector(point.getPositionWorldOnB());
      normal = ToVector(point.m_normalWorldOnB);
      return 0;
    }
  };
  Closeness Compare(btCollisionShape& a, const btTransform& placeA, btCollisionShape& b, const btTransform& placeB,
                    float reach) {
    btCollisionObject first, second;
    first.setCollisionShape(&a);
    first.setWorldTransform(placeA);
    second.setCollisionShape(&b);
    second.setWorldTransform(placeB);
    Closeness closeness(reach);
    world.contactPairTest(&first, &second, closeness);
    return closeness;
  }

  template <class F>  // until the call says that it is enough
  void Overlap(const Shape& shape, const Pose& pose, const QueryFilter& filter, F call) {
    if (!IsReachable(pose)) return;
    Prepare();
    const auto solid = Build(shape, {1, 1, 1}, true);
    if (!solid.shape) return;
    const auto place = ToBullet(pose) * solid.offset;
    btVector3 low, high;
    solid.shape->getAabb(place, low, high);
    bool isEnough = false;
    ForEachNear(low, high, filter, [&](const Part& part, const btTransform& other) {
      if (!isEnough && Compare(*solid.shape, place, *part.solid.shape, other, 0).distance <= 0) {
        isEnough = call(*part.collider);
      }
    });
  }

  void Prepare() {
    if (owner.settings.AutoSyncTransforms || isOutdated) Sync();
    isOutdated = false;
  }
  bool isOutdated = false;  // colliders have come since the last step
  bool isFull = false;      // there have been too many bodies
  bool isSimulating = false;
};

PhysicsWorld::PhysicsWorld() : _state(std::make_unique<State>(*this)) {}
PhysicsWorld::~PhysicsWorld() = default;

void PhysicsWorld::Add(Collider& collider) {
  auto& state = *_state;
  auto& part = state.parts.emplace_back(&collider);
  part.self = std::prev(state.parts.end());
  state.partOf[&collider] = &part;
  part.version = collider.Owner().Version() - 1;  // built before the next step or query
  part.changes = collider.Changes() - 1;
  state.isOutdated = true;
}

void PhysicsWorld::Remove(Collider& collider) {
  auto& state = *_state;
  auto found = state.partOf.find(&collider);
  if (found == state.partOf.end()) return;
  auto* part = found->second;
  if (part->thing) {
    auto* body = part->thing->Moving() ? part->body : nullptr;
    state.RemoveThing(*part->thing);
    if (body) state.outdated.insert(body);
    state.isOutdated |= body != nullptr;
  }
  state.partOf.erase(found);
  state.parts.erase(part->self);
}

void PhysicsWorld::Add(Rigidbody& body) {
  if (_state->bodies.size() >= MostBodies) {
    if (!std::exchange(_state->isFull, true)) LogWarning("there are too many bodies: some don't move");
    return;
  }
  _state->bodies.push_back(&body);
  _state->outdated.insert(&body);
  _state->isOutdated = true;
  for (auto& part : _state->parts) {  // they may have stood still until now
    if (part.collider->AttachedRigidbody() == &body) part.changes = part.collider->Changes() - 1;
  }
}

void PhysicsWorld::Remove(Rigidbody& body) {
  auto& state = *_state;
  std::erase(state.bodies, &body);
  state.outdated.erase(&body);
  if (auto found = state.thingOf.find(&body); found != state.thingOf.end()) state.RemoveThing(*found->second);
  for (auto& part : state.parts) {
    if (part.body != &body) continue;
    if (part.thing) state.RemoveThing(*part.thing);
    part.body = nullptr;
    part.changes = part.collider->Changes() - 1;
    state.isOutdated = true;
  }
}

void PhysicsWorld::Refresh(Rigidbody& body) {
  _state->outdated.insert(&body);
  _state->isOutdated = true;
}

void PhysicsWorld::PutToSleep(Rigidbody& body) {
  auto found = _state->thingOf.find(&body);
  if (found == _state->thingOf.end() || body.isKinematic) return;
  auto& object = *found->second->Moving();
  object.clearForces();
  object.setLinearVelocity({0, 0, 0});
  object.setAngularVelocity({0, 0, 0});
  object.forceActivationState(ISLAND_SLEEPING);
}

float PhysicsWorld::VolumeOf(const Rigidbody& body) const {
  _state->Sync();
  float volume = 0;
  for (auto& part : _state->parts) {
    if (part.body == &body && !part.isTrigger) volume += part.solid.volume;
  }
  return volume;
}

void PhysicsWorld::Step() {
  if (settings.SimulationMode == 0) _state->Simulate(FrameTime::FixedDelta);
}

void PhysicsWorld::Simulate(float seconds) {
  if (std::isfinite(seconds) && seconds > 0) _state->Simulate(std::min(seconds, 1.0f));
}

void PhysicsWorld::SyncTransforms() { _state->Sync(); }

void PhysicsWorld::IgnoreLayers(int layer, int other, bool ignored) {
  if (layer < 0 || layer > 31 || other < 0 || other > 31) throw Error("there are 32 layers");
  for (auto [one, another] : {std::pair(layer, other), {other, layer}}) {
    auto& meets = _state->layers[size_t(one)];
    meets = ignored ? meets & ~(1u << another) : meets | 1u << another;
  }
  _state->RefreshPairs();
}

bool PhysicsWorld::AreLayersIgnored(int layer, int other) const {
  if (layer < 0 || layer > 31 || other < 0 || other > 31) return false;
  return !(_state->layers[size_t(layer)] >> other & 1);
}

void PhysicsWorld::IgnoreColliders(Collider& collider, Collider& other, bool ignored) {
  const auto key = State::KeyOf(collider, other);
  ignored ? void(_state->ignored.insert(key)) : void(_state->ignored.erase(key));
  auto found = _state->partOf.find(&collider);
  if (found != _state->partOf.end() && found->second->thing) _state->RefreshPairs(*found->second->thing);
}

bool PhysicsWorld::AreCollidersIgnored(const Collider& collider, const Collider& other) const {
  return _state->ignored.contains(State::KeyOf(collider, other));
}

size_t PhysicsWorld::Raycast(const Ray& ray, std::span<RayHit> hits, uint32_t layers, float length) {
  size_t count = 0;
  _state->MeetRays(ray, length, {layers}, [&](const RayHit& hit) {
    if (count == hits.size() && (hits.empty() || hits.back().distance <= hit.distance)) return;
    if (count < hits.size()) ++count;
    size_t place = count - 1;
    for (; place > 0 && hits[place - 1].distance > hit.distance; --place) hits[place] = hits[place - 1];
    hits[place] = hit;
  });
  return count;
}

std::vector<RayHit> PhysicsWorld::RaycastAll(const Ray& ray, float length, QueryFilter filter) const {
  std::vector<RayHit> hits;
  _state->MeetRays(ray, length, filter, [&](const RayHit& hit) { hits.push_back(hit); });
  std::ranges::sort(hits, {}, &RayHit::distance);
  return hits;
}

std::optional<RayHit> PhysicsWorld::RaycastFirst(const Ray& ray, float length, QueryFilter filter) const {
  std::optional<RayHit> nearest;
  _state->MeetRays(ray, length, filter, [&](const RayHit& hit) {
    if (!nearest || hit.distance < nearest->distance) nearest = hit;
  });
  return nearest;
}

std::vector<RayHit> PhysicsWorld::Cast(const Shape& shape, const Pose& pose, Vector3 direction, float length,
                                       QueryFilter filter) const {
  std::vector<RayHit> hits;
  if (!pose.IsFinite()) return hits;
  _state->Prepare();
  const auto solid = Build(shape, {1, 1, 1}, true);
  if (auto* convex = solid.Convex()) {
    _state->Sweep(*convex, ToBullet(pose) * solid.offset, direction, length, filter, hits);
  }
  std::erase_if(hits, [&](auto& hit) { return hit.distance > length; });
  std::ranges::sort(hits, {}, &RayHit::distance);
  return hits;
}

std::vector<RayHit> PhysicsWorld::Sweep(const Rigidbody& body, Vector3 direction, float length) const {
  std::vector<RayHit> hits;
  _state->Prepare();
  auto found = _state->thingOf.find(&body);
  if (found == _state->thingOf.end()) return hits;
  for (auto* part : found->second->parts) {
    auto* convex = part->solid.Convex();
    if (!convex) continue;
    const size_t before = hits.size();
    _state->Sweep(*convex, found->second->object->getWorldTransform() * part->place, direction, length, {~0u}, hits,
                  &body);
    const auto meets = [&](const RayHit& hit) { return _state->Meets(*part, *_state->partOf.at(hit.collider)); };
    hits.erase(std::remove_if(hits.begin() + ptrdiff_t(before), hits.end(), std::not_fn(meets)), hits.end());
  }
  std::erase_if(hits, [&](auto& hit) { return hit.distance > length; });
  std::ranges::sort(hits, {}, &RayHit::distance);
  return hits;
}

std::vector<Collider*> PhysicsWorld::Overlap(const Shape& shape, const Pose& pose, QueryFilter filter) const {
  std::vector<Collider*> found;
  _state->Overlap(shape, pose, filter, [&](Collider& collider) {
    found.push_back(&collider);
    return false;
  });
  return found;
}

bool PhysicsWorld::Check(const Shape& shape, const Pose& pose, QueryFilter filter) const {
  bool isThere = false;
  _state->Overlap(shape, pose, filter, [&](Collider&) { return isThere = true; });
  return isThere;
}

Vector3 PhysicsWorld::ClosestPoint(const Collider& collider, const Pose& pose, Vector3 point) const {
  const auto solid = Build(collider.GetShape(), collider.Owner().LossyScale(), false);
  if (!solid.shape || !IsReachable(pose) || !IsReachable({point})) return point;
  btSphereShape dot(Thin);
  const auto place = ToBullet(pose) * solid.offset;
  const auto at = btTransform(btQuaternion::getIdentity(), ToBullet(point));
  const auto found = _state->Compare(dot, at, *solid.shape, place, Far);
  return found.distance + Thin <= 0 || !std::isfinite(found.distance) ? point : found.onB;
}

std::optional<Penetration> PhysicsWorld::FindPenetration(const Collider& collider, const Pose& pose,
                                                         const Collider& other, const Pose& otherPose) const {
  if (!IsReachable(pose) || !IsReachable(otherPose)) return std::nullopt;
  const auto a = Build(collider.GetShape(), collider.Owner().LossyScale(), false);
  const auto b = Build(other.GetShape(), other.Owner().LossyScale(), false);
  if (!a.shape || !b.shape || (!a.Convex() && !b.Convex())) return std::nullopt;
  const auto found = _state->Compare(*a.shape, ToBullet(pose) * a.offset, *b.shape, ToBullet(otherPose) * b.offset, 0);
  if (!(found.distance < 0)) return std::nullopt;
  return Penetration{found.normal, -found.distance};
}

}  // namespace Vaziza::Engine
