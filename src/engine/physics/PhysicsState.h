#pragma once
#include <list>

#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Solid.h"

namespace Vaziza::Engine {

// What a world knows of its colliders and bodies, as the library has them. PhysicsWorld.cpp keeps it and takes the
// steps, PhysicsQueries.cpp looks into it.
struct PhysicsWorld::State final : btOverlapFilterCallback {
  explicit State(PhysicsWorld& owner);
  ~State() override;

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
    uint64_t number = 0;               // the older ones have lower ones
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
    int neighbours = 0;

    btRigidBody* Moving() const { return btRigidBody::upcast(object.get()); }
    // Where it was touched; of a mesh the library tells the triangle, and not which part it is.
    Part& PartAt(int piece, int index) const {
      if (!compound) return *parts[0];
      if (piece < 0) return *parts[size_t(index) < parts.size() ? size_t(index) : 0];
      auto mesh = std::ranges::find_if(parts, [](auto* part) { return !part->solid.shape->isConvex(); });
      return mesh == parts.end() ? *parts[0] : **mesh;
    }
  };
  static Thing& ThingOf(const btCollisionObject* object) { return *static_cast<Thing*>(object->getUserPointer()); }

  struct Pair {
    int32_t first, second;  // ids of the colliders, the smaller first
    bool isTrigger;
    Handle<Collider> a, b;
    Vector3 impulse, velocity;
    size_t firstPoint = 0, pointCount = 0;
    auto Key() const { return std::pair(first, second); }
  };
  static std::pair<int32_t, int32_t> KeyOf(const Collider& a, const Collider& b) {
    return std::minmax(a.InstanceId(), b.InstanceId());
  }

  // Things that are near each other. To let one go the library looks at all pairs, though most things are in none.
  struct Neighbours final : btHashedOverlappingPairCache {
    btBroadphasePair* addOverlappingPair(btBroadphaseProxy* a, btBroadphaseProxy* b) override;
    void* removeOverlappingPair(btBroadphaseProxy* a, btBroadphaseProxy* b, btDispatcher* dispatcher) override;
    void removeOverlappingPairsContainingProxy(btBroadphaseProxy* proxy, btDispatcher* dispatcher) override;
    void cleanProxyFromPairs(btBroadphaseProxy* proxy, btDispatcher* dispatcher) override;
    static int& CountOf(const btBroadphaseProxy& proxy) {
      return ThingOf(static_cast<btCollisionObject*>(proxy.m_clientObject)).neighbours;
    }
  };

  PhysicsWorld& owner;
  btDefaultCollisionConfiguration configuration;
  btCollisionDispatcher dispatcher{&configuration};
  Neighbours neighbours;
  btDbvtBroadphase broadphase{&neighbours};
  btSequentialImpulseConstraintSolver solver;
  btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};

  std::array<uint32_t, 32> layers;  // whom each layer meets
  std::set<std::pair<int32_t, int32_t>> ignored;
  std::list<Part> parts;
  std::unordered_map<const Collider*, Part*> partOf;
  std::unordered_map<const Rigidbody*, std::map<uint64_t, Part*>> partsOf;  // by their numbers
  std::list<Thing> things;
  std::unordered_map<const Rigidbody*, Thing*> thingOf;
  std::vector<Rigidbody*> bodies;
  std::set<Rigidbody*> outdated;  // whose colliders are others now
  std::vector<std::pair<btVector3, btVector3>> changed;  // corners of places where something went or holds others now
  std::vector<Pair> pairs, earlier;
  std::vector<ContactPoint> points;
  uint64_t lastPart = 0;
  bool hasNewBodies = false;  // since the last step: colliders may have stood still until then
  bool isOutdated = false;    // colliders have come since the last step
  bool isFull = false;        // there have been too many bodies
  bool isSimulating = false;

  // Who meets whom
  bool Meets(const Part& a, const Part& b) const;
  static bool AreToMeet(const btCollisionShape* a, const btCollisionShape* b);
  bool needBroadphaseCollision(btBroadphaseProxy* first, btBroadphaseProxy* second) const override;
  void RefreshPairs();
  void RefreshPairs(const Thing& thing);
  void WakeAround(const Thing& thing);
  void WakeSleepers();

  // What there is
  void SetBody(Part& part, Rigidbody* body);
  void RemoveThing(Thing& thing);
  static Rigidbody* BodyOf(const Collider& collider);
  static btTransform PlaceOf(const Part& part);
  static btTransform PlaceOf(const Rigidbody& body);
  static bool IsMoving(const Rigidbody* body);
  void BuildPart(Part& part);
  Thing& AddThing();
  void AddSingle(Part& part);
  void BuildBody(Rigidbody& body);
  void TakeOver(Thing& thing);
  void Rebuild(Part& part);
  void Sync();

  // A step
  static void Push(Rigidbody& body, btRigidBody& object, float seconds);
  void Simulate(float seconds);
  static bool Listens(const Collider& collider);
  void FindPairs();
  void TellPairs();
  static void TellTriggers(const Pair& pair);
  static void Tell(const Touch& touch);

  struct Queries;
};

}  // namespace Vaziza::Engine
