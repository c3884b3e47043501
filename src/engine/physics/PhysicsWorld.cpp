/*
 * Mirrors the scene's colliders and bodies in a Bullet world, advances that world and reports who
 * touches whom. Adding, removing or changing something mostly just marks it; Sync later compares
 * version numbers and rebuilds or moves the library's objects. Simulate runs Sync first, hands
 * over settings, targets and forces, takes one step and writes poses back into the nodes, and then
 * FindPairs gathers contacts and TellPairs calls listeners. Callbacks come last, when the lists
 * are complete. The library asks its filter as a pair forms, so whatever alters the answer of
 * Meets has to refresh the pairs as well.
 */
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionDispatch/btCompoundCompoundCollisionAlgorithm.h>

#include "base/Usage.h"
#include "engine/EngineLog.h"
#include "engine/physics/PhysicsState.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

namespace {

// In one place, each body meets all others: that many take a tenth of a second for a step.
constexpr size_t MostBodies = 2'000;
constexpr int MostPairs = 20'000;  // of what may touch; beyond them all goes through each other
constexpr int MostMeetings = 50'000;  // the same for the colliders of bodies that have several
// To find out which colliders of two bodies are near takes a second for 15 millions of them. What would take longer is
// left out of the step; two bodies that could take longer alone, with 5,000 colliders each, never meet.
constexpr int MostLooks = 10'000'000;
constexpr size_t MostLooksOfTwo = 25'000'000;
// Shared by all worlds, since the plain functions that count with them carry no state. Simulate
// sets both to zero right before the library steps, so the limits hold for a single step.
int s_looks = 0, s_wholeBodies = 0;  // in this step

// Bullet by itself would multiply: two colliders of 0.5 would bounce with 0.25, where the mean
// keeps 0.5.
float AverageBounciness(const btCollisionObject* a, const btCollisionObject* b) {
  return (a->getRestitution() + b->getRestitution()) / 2;
}
float AverageFriction(const btCollisionObject* a, const btCollisionObject* b) {
  return (a->getFriction() + b->getFriction()) / 2;
}

// The library calls this for pairs whose boxes overlap. AreToMeet raises s_looks while compounds
// are compared, so once the limit is reached the remaining pairs of this step get no new contacts
// computed, whatever they are.
void Meet(btBroadphasePair& pair, btCollisionDispatcher& dispatcher, const btDispatcherInfo& info) {
  if (s_looks < MostLooks) btCollisionDispatcher::defaultNearCallback(pair, dispatcher, info);
}

// One of the columns is as long as the node stretches that axis.
Vector3 Stretch(const Matrix4x4& matrix) {
  // The lengths lose the sign, so a mirrored axis looks the same here as one that isn't; Sync uses
  // the result just to notice a change of size.
  auto length = [&](int column) {
    return Length(Vector3{matrix.m[column][0], matrix.m[column][1], matrix.m[column][2]});
  };
  return {length(0), length(1), length(2)};
}

}  // namespace

// The three callbacks set first are globals of the library and serve every world, which is why
// AreToMeet has to find its world through the collider. The near callback and the filter belong to
// this world alone.
PhysicsWorld::State::State(PhysicsWorld& owner) : owner(owner) {
  gCalculateCombinedRestitutionCallback = AverageBounciness;
  gCalculateCombinedFrictionCallback = AverageFriction;
  gCompoundChildShapePairCallback = gCompoundCompoundChildShapePairCallback = AreToMeet;
  dispatcher.setNearCallback(Meet);
  broadphase.getOverlappingPairCache()->setOverlapFilterCallback(this);
  // From here on a step refreshes the boxes of active objects alone. Whoever moves an object from
  // outside must call updateSingleAabb, as Sync does, or a sleeping one would be looked for at its
  // old place.
  world.setForceUpdateAllAabbs(false);
  layers.fill(~0u);
}

// The things are declared after the world and so are destroyed before it. The world's own
// destructor still touches the objects it holds, so they have to leave while they exist. Going
// from the end keeps the index valid while the array shrinks.
PhysicsWorld::State::~State() {
  while (world.getNumCollisionObjects() > 0) {
    world.removeCollisionObject(world.getCollisionObjectArray()[world.getNumCollisionObjects() - 1]);
  }
}

// --- Who is near whom

btBroadphasePair* PhysicsWorld::State::Neighbours::addOverlappingPair(btBroadphaseProxy* a, btBroadphaseProxy* b) {
  // The library may refuse the pair through the filter or return one it already has. Comparing the
  // size of the cache before and after counts just the pairs that are really new.
  const int before = getNumOverlappingPairs();
  auto* pair = btHashedOverlappingPairCache::addOverlappingPair(a, b);
  if (getNumOverlappingPairs() > before) ++CountOf(*a), ++CountOf(*b);
  return pair;
}

void* PhysicsWorld::State::Neighbours::removeOverlappingPair(btBroadphaseProxy* a, btBroadphaseProxy* b,
                                                             btDispatcher* dispatcher) {
  // Keeps the count in balance with addOverlappingPair: a pair that wasn't in the cache must not
  // lower it, or a thing with neighbours could reach zero and its pairs would be left behind.
  const int before = getNumOverlappingPairs();
  auto* result = btHashedOverlappingPairCache::removeOverlappingPair(a, b, dispatcher);
  if (getNumOverlappingPairs() < before) --CountOf(*a), --CountOf(*b);
  return result;
}

void PhysicsWorld::State::Neighbours::removeOverlappingPairsContainingProxy(btBroadphaseProxy* proxy,
                                                                            btDispatcher* dispatcher) {
  // The base goes through the whole cache and calls removeOverlappingPair for the matches, which
  // lowers the counts. With a count of zero there is nothing to find, so the walk is saved.
  if (CountOf(*proxy) > 0) btHashedOverlappingPairCache::removeOverlappingPairsContainingProxy(proxy, dispatcher);
}

void PhysicsWorld::State::Neighbours::cleanProxyFromPairs(btBroadphaseProxy* proxy, btDispatcher* dispatcher) {
  if (CountOf(*proxy) > 0) btHashedOverlappingPairCache::cleanProxyFromPairs(proxy, dispatcher);
}

// --- Who meets whom

bool PhysicsWorld::State::Meets(const Part& a, const Part& b) const {
  // The mask keeps index and shift within 32 bits: layer 33 would count as 1. For layers 3 and 5,
  // bit 5 of layers[3] is read; IgnoreLayers keeps bit 3 of layers[5] equal to it, so the order of
  // a and b doesn't matter here.
  const int layer = a.collider->Owner().Layer() & 31, other = b.collider->Owner().Layer() & 31;
  bool meets = layers[size_t(layer)] >> other & 1;
  // What a collider or its body says of a layer goes before the rules; the higher priority decides.
  auto apply = [&](const Part& part, int against) {
    const uint32_t bit = 1u << against;
    const uint32_t includes = part.collider->includeLayers | (part.body ? part.body->includeLayers : 0);
    const uint32_t excludes = part.collider->excludeLayers | (part.body ? part.body->excludeLayers : 0);
    // Within one part the exclusion is applied last, so a layer that is both included and excluded
    // is excluded.
    if (includes & bit) meets = true;
    if (excludes & bit) meets = false;
  };
  // The one applied last wins. If a has priority 1 and excludes the layer of b, while b has 0 and
  // includes that of a, b speaks first and a then forbids it. With equal priorities b is applied
  // last.
  const bool isFirst = a.collider->layerOverridePriority > b.collider->layerOverridePriority;
  if (isFirst) apply(b, layer), apply(a, other);
  else apply(a, other), apply(b, layer);
  // Two ignored colliders stay apart even if their layers or overrides let them meet. The look at
  // the size saves building a key while nothing is ignored.
  return meets && !(ignored.size() && ignored.contains(KeyOf(*a.collider, *b.collider)));
}

// Of bodies with several colliders.
bool PhysicsWorld::State::AreToMeet(const btCollisionShape* a, const btCollisionShape* b) {
  ++s_looks;
  auto *one = static_cast<Part*>(a->getUserPointer()), *other = static_cast<Part*>(b->getUserPointer());
  if (!one || !other) return ++s_wholeBodies < MostMeetings;  // all of a body with one collider of another
  // BuildPart left the part in the user pointer of its shape; from there the way leads over
  // collider, node and scene back to the state whose rules apply.
  const auto& state = *one->collider->Owner().GetScene().Physics()->_state;
  return state.dispatcher.getNumManifolds() < MostMeetings && state.Meets(*one, *other);
}

// Asked when two boxes begin to overlap, for whole things and not for single colliders. One pair
// of parts that may meet is enough to let the things through; AreToMeet then sorts out the parts
// of compounds.
bool PhysicsWorld::State::needBroadphaseCollision(btBroadphaseProxy* first, btBroadphaseProxy* second) const {
  const auto& a = ThingOf(static_cast<btCollisionObject*>(first->m_clientObject));
  const auto& b = ThingOf(static_cast<btCollisionObject*>(second->m_clientObject));
  if (a.parts.empty() || b.parts.empty()) return false;
  if (!a.body && !b.body) return false;  // neither ever moves by itself
  // The solid part of a body and its own triggers are separate things, and without this they would
  // touch all the time.
  if (a.body == b.body) return false;
  // The first part speaks for the whole thing: a trigger is alone in its thing, and BuildBody puts
  // no triggers among the parts of a body.
  const bool isTrigger = a.parts.front()->isTrigger || b.parts.front()->isTrigger;
  if (a.parts.front()->isTrigger && b.parts.front()->isTrigger && !a.body && !b.body) return false;
  // Solid things that are both still or kinematic can't push each other, so their contacts would
  // be wasted. A trigger is let through, so it also notices kinematic bodies.
  if (!isTrigger && (!a.body || a.isKinematic) && (!b.body || b.isKinematic)) return false;
  if (!a.detects || !b.detects) return false;
  if (a.parts.size() * b.parts.size() > MostLooksOfTwo) return false;
  if (world.getBroadphase()->getOverlappingPairCache()->getNumOverlappingPairs() >= MostPairs) return false;
  return std::ranges::any_of(a.parts, [&](auto* one) {
    return std::ranges::any_of(b.parts, [&](auto* other) { return Meets(*one, *other); });
  });
}

void PhysicsWorld::State::RefreshPairs() {
  for (auto& thing : things) RefreshPairs(thing);
}

// Rules are asked just when a pair enters the cache. Making the proxy anew drops the old pairs and
// has the filter judge the neighbours again. A thing that isn't in the world yet has no proxy and
// is left alone, which lets BuildBody call TakeOver before adding the object.
void PhysicsWorld::State::RefreshPairs(const Thing& thing) {
  WakeAround(thing);
  if (thing.object->getBroadphaseHandle()) world.refreshBroadphaseProxy(thing.object.get());
}

// What sleeps on it would stay in the air once it is gone, or lets others through: the next step wakes them.
void PhysicsWorld::State::WakeAround(const Thing& thing) {
  constexpr size_t mostPlaces = 64;  // the last one takes in all that come later
  const auto* place = thing.object->getBroadphaseHandle();
  if (!place) return;
  if (changed.size() < mostPlaces) {
    changed.emplace_back(place->m_aabbMin, place->m_aabbMax);
  } else {
    // Joined places form one box around all of them: 0 to 1 and 5 to 6 become 0 to 6 on an axis.
    // That may wake a few bodies in between for nothing, but leaves none out.
    changed.back().first.setMin(place->m_aabbMin);
    changed.back().second.setMax(place->m_aabbMax);
  }
}

void PhysicsWorld::State::WakeSleepers() {
  // Takes the list and empties it at once, so a place wakes its neighbours in one step and not
  // again in the next.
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

void PhysicsWorld::State::RemoveThing(Thing& thing) {
  // This has to come while the object still has its box in the broadphase, as WakeAround reads the
  // place from there. Leaving the world comes next and needs the thing alive, since dropping its
  // pairs lowers its count of neighbours. The thing itself goes last.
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

// An inactive body counts as none, so its colliders are built as things that stand still.
Rigidbody* PhysicsWorld::State::BodyOf(const Collider& collider) {
  auto* body = collider.AttachedRigidbody();
  return body && body->IsActive() ? body : nullptr;
}

// Of the whole collider, without its scale.
btTransform PhysicsWorld::State::PlaceOf(const Part& part) {
  const auto& node = part.collider->Owner();
  return ToBullet(Pose{node.Position(), node.Rotation()}) * part.solid.offset;
}

btTransform PhysicsWorld::State::PlaceOf(const Rigidbody& body) { return ToBullet(body.GetPose()); }

bool PhysicsWorld::State::IsMoving(const Rigidbody* body) { return body && !body->isKinematic; }

// Keeps part.body and the index partsOf in agreement; an entry without parts is erased. The inner
// map is sorted by number, so BuildBody sees the colliders in the order in which they were added.
void PhysicsWorld::State::SetBody(Part& part, Rigidbody* body) {
  if (part.body == body) return;
  if (auto found = partsOf.find(part.body); found != partsOf.end()) {
    found->second.erase(part.number);
    if (found->second.empty()) partsOf.erase(found);
  }
  part.body = body;
  if (body) partsOf[body][part.number] = &part;
}

// Also records the state that Sync compares with later, so a part that was just built isn't taken
// for changed. It reads part.body, so SetBody must have run before.
void PhysicsWorld::State::BuildPart(Part& part) {
  const auto& node = part.collider->Owner();
  part.changes = part.collider->Changes();
  part.stretch = Stretch(node.LocalToWorld());
  part.version = node.Version();
  // A collider with a handler in onEntered acts as a trigger even if its flag isn't set.
  part.isTrigger = part.collider->isTrigger || part.collider->onEntered;
  const auto scale = node.LossyScale();
  part.isMoving = IsMoving(part.body);
  // A scale that isn't finite leaves the part without a shape; AddSingle and BuildBody then pass
  // it over until something changes.
  part.solid = IsFinite(scale) ? Build(part.collider->GetShape(), scale, part.isMoving) : Solid();
  // AreToMeet gets back to the part through this. The address stays valid, as the parts live in a
  // list and don't move when others come or go.
  if (part.solid.shape) part.solid.shape->setUserPointer(&part);
}

// Objects and parts keep pointers to their thing, which a list leaves in place. The iterator kept
// in the thing lets RemoveThing erase it without a search.
auto PhysicsWorld::State::AddThing() -> Thing& {
  auto& thing = things.emplace_back();
  thing.self = std::prev(things.end());
  return thing;
}

// A trigger, or what stands still.
void PhysicsWorld::State::AddSingle(Part& part) {
  if (!part.solid.shape) return;
  const auto place = PlaceOf(part);
  if (!IsReachable(ToPose(place))) return;
  auto& thing = AddThing();
  thing.parts = {&part};
  thing.body = part.body;
  // Set even for a trigger on a dynamic body: for the filter, such a thing is one that isn't
  // pushed. Its object is no btRigidBody, so Moving() gives null and Sync moves it directly.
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
  // The library skips pairs in which both sides sleep. A trigger that travels with a body stays
  // active, so it goes on noticing sleepers.
  if (part.body) thing.object->setActivationState(DISABLE_DEACTIVATION);
  // Must come before the object is added, because that may already form pairs, and the filter
  // reaches the thing through this pointer.
  thing.object->setUserPointer(&thing);
  world.addCollisionObject(thing.object.get());
}

// Makes the object of a body from scratch out of its solid colliders, whose shapes must be built
// by now. For the library the origin of a body is its center of mass, so places are first taken
// relative to the body and then shifted by that center.
void PhysicsWorld::State::BuildBody(Rigidbody& body) {
  if (auto found = thingOf.find(&body); found != thingOf.end()) RemoveThing(*found->second);
  const auto place = PlaceOf(body);
  if (!IsReachable(ToPose(place))) return LogWarning("a body stands nowhere");
  auto& thing = AddThing();
  thing.body = &body;
  float volume = 0;
  btVector3 middle(0, 0, 0);
  if (auto own = partsOf.find(&body); own != partsOf.end()) {
    for (auto& [number, part] : own->second) {
      if (part->isTrigger || !part->solid.shape) continue;
      part->place = place.inverse() * PlaceOf(*part);
      thing.parts.push_back(part);
      middle += part->place.getOrigin() * part->solid.volume;
      volume += part->solid.volume;
    }
  }
  // The mean is weighted by volume: a collider of volume 1 at x = 0 and one of 3 at x = 4 give (0
  // + 12) / 4 = 3. After the shift below they lie at -3 and 1. Without volume the center is the
  // body's own origin.
  if (body.automaticCenterOfMass) body._centerOfMass = volume > 0 ? ToVector(middle / volume) : Vector3();
  thing.center = ToBullet(body._centerOfMass);
  const btTransform fromCenter(btQuaternion::getIdentity(), -thing.center);
  for (auto* part : thing.parts) part->place = fromCenter * part->place;
  btCollisionShape* shape = nullptr;
  // A single collider that sits at the center and isn't turned needs no compound around it. The
  // absolute value is taken because a quaternion and its negative mean the same turn.
  const bool isSimple = thing.parts.size() == 1 && thing.parts[0]->place.getOrigin().length2() < 1e-10f &&
                        std::abs(thing.parts[0]->place.getRotation().w()) > 0.99999f;
  if (isSimple) {
    shape = thing.parts[0]->solid.shape.get();
    thing.parts[0]->place.setIdentity();
  } else {
    thing.compound = std::make_unique<btCompoundShape>(thing.parts.size() > 4, int(thing.parts.size()));
    // Children are added in the order of thing.parts; PartAt relies on that when it uses a child's
    // index to find the collider.
    for (auto* part : thing.parts) thing.compound->addChildShape(part->place, part->solid.shape.get());
    shape = thing.compound.get();
  }
  for (auto* part : thing.parts) part->thing = &thing;
  // The mass of 1 is a placeholder. thing.mass starts at -1 and a clamped mass is positive, so
  // TakeOver sets the real values on its first call.
  btRigidBody::btRigidBodyConstructionInfo info(1, nullptr, shape);
  info.m_startWorldTransform = place * btTransform(btQuaternion::getIdentity(), thing.center);
  if (!thing.parts.empty()) {
    // The library knows one bounciness and one friction for an object, so the oldest solid
    // collider decides for the whole body.
    info.m_restitution = thing.parts[0]->collider->bounciness;
    info.m_friction = thing.parts[0]->collider->friction;
  }
  auto object = std::make_unique<btRigidBody>(info);
  object->setUserPointer(&thing);
  // Otherwise adding the body would replace the gravity that TakeOver has given it with that of
  // the world.
  object->setFlags(object->getFlags() | BT_DISABLE_WORLD_GRAVITY);
  // Velocities are kept in the Rigidbody, so a body that is rebuilt in flight, say because it lost
  // a collider, goes on as before.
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
void PhysicsWorld::State::TakeOver(Thing& thing) {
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
    // A mass of 0 makes the library mark the object as static. That is why the flags are set after
    // it: the static mark is cleared, and a kinematic body gets its own.
    object.setMassProps(body.isKinematic ? 0 : mass, body.isKinematic ? btVector3(0, 0, 0) : inertia);
    object.updateInertiaTensor();
    constexpr int moves = btCollisionObject::CF_KINEMATIC_OBJECT | btCollisionObject::CF_STATIC_OBJECT;
    object.setCollisionFlags((object.getCollisionFlags() & ~moves) |
                             (body.isKinematic ? btCollisionObject::CF_KINEMATIC_OBJECT : 0));
    // The plain setter refuses to leave DISABLE_DEACTIVATION, so a body that stops being kinematic
    // could never sleep again. Forcing gets around that.
    object.forceActivationState(body.isKinematic ? DISABLE_DEACTIVATION : ACTIVE_TAG);
  }
  const bool isGoverned = body.detectCollisions == thing.detects && body.includeLayers == thing.includes &&
                          body.excludeLayers == thing.excludes && !isOther;
  // The filter looks at these values and at isKinematic, so the pairs formed under the old ones
  // must be judged anew.
  if (!isGoverned) {
    thing.detects = body.detectCollisions;
    thing.includes = body.includeLayers;
    thing.excludes = body.excludeLayers;
    RefreshPairs(thing);
  }
  const auto gravity = body.useGravity ? owner.settings.Gravity : Vector3();
  if (ToVector(object.getGravity()) != gravity && IsFinite(gravity)) {
    object.setGravity(ToBullet(gravity));
    // A sleeper would not notice that gravity has changed and would stay in the air.
    if (!body.isKinematic) object.activate();
  }
  const float turns = body.freezeRotation ? 0 : 1;
  if (object.getAngularFactor().x() != turns) object.setAngularFactor(turns);
  // The threshold is an energy per unit of mass, and v²/2 = E gives the speed: 0.005 becomes the
  // root of 0.01, which is 0.1, and 0.2 for turning. A negative one counts as zero.
  const float slow = std::sqrt(std::max(0.0f, 2 * body.sleepThreshold));
  if (object.getLinearSleepingThreshold() != slow) object.setSleepingThresholds(slow, slow * 2);
}

void PhysicsWorld::State::Rebuild(Part& part) {
  // A single thing is replaced at once. The object of a body is shared with other colliders, so
  // the body is just marked here and Sync rebuilds it once, however many of its parts have
  // changed.
  if (part.thing && (!part.thing->Moving() || !part.body)) RemoveThing(*part.thing);
  // The body the part leaves must be marked before SetBody forgets it; the one it joins is marked
  // below. Both lose or gain a shape and perhaps another center of mass.
  if (part.body) outdated.insert(part.body);
  auto* body = BodyOf(*part.collider);
  SetBody(part, body);
  BuildPart(part);
  if (body) outdated.insert(body);
  if (!body || part.isTrigger) AddSingle(part);
}

// Follows nodes that somebody else has moved, turned, stretched or hung elsewhere.
void PhysicsWorld::State::Sync() {
  const double end = SecondsWorked() + 1;  // what takes longer goes on in the next step
  const bool hadNewBodies = std::exchange(hasNewBodies, false);
  for (auto& part : parts) {
    // A counter that is off by one looks like a change, so the part is rebuilt below and finds its
    // new body.
    if (hadNewBodies && BodyOf(*part.collider) != part.body) part.changes = part.collider->Changes() - 1;
    const auto& node = part.collider->Owner();
    const bool isTrigger = part.collider->isTrigger || part.collider->onEntered;
    const bool isMoving = IsMoving(part.body);
    const Rules rules{node.Layer(), part.collider->includeLayers, part.collider->excludeLayers,
                      part.collider->layerOverridePriority};
    // Layers and overrides don't affect shapes, so new pairs are enough and the part needs no
    // rebuilding for them.
    if (std::exchange(part.rules, rules) != rules && part.thing) RefreshPairs(*part.thing);
    if (part.version == node.Version() && part.changes == part.collider->Changes() && isTrigger == part.isTrigger &&
        isMoving == part.isMoving) {
      continue;
    }
    // A new version may just mean that the node moved. The shape is rebuilt for a real difference
    // in size: with a stretch of 2 along x, the largest change must reach 0.0001 * (1 + 2) =
    // 0.0003. Rounding in a turning matrix stays below that.
    const auto stretch = Stretch(node.LocalToWorld());
    const auto change = Absolute(stretch - part.stretch);
    const bool isOther = part.changes != part.collider->Changes() || isTrigger != part.isTrigger ||
                         isMoving != part.isMoving || BodyOf(*part.collider) != part.body ||
                         !(std::max({change.x, change.y, change.z}) < 1e-4f * (1 + std::abs(stretch.x)));
    // Left before the version is stored, so the part still counts as changed in the next call.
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
  // Comes after all parts are up to date, as BuildBody uses their shapes and places. Bodies that
  // were turned away by the limit in Add aren't in the list and get no object.
  for (auto* body : std::exchange(outdated, {})) {
    if (std::ranges::find(bodies, body) != bodies.end()) BuildBody(*body);
  }
  for (auto* body : bodies) {
    auto found = thingOf.find(body);
    if (found == thingOf.end()) continue;
    auto& thing = *found->second;
    // Simulate stores the version after its own writes, so a difference here means that somebody
    // else has moved the node.
    if (thing.version == body->Owner().Version()) continue;
    const auto place = PlaceOf(*body);
    thing.version = body->Owner().Version();
    if (!IsReachable(ToPose(place))) continue;  // it stays where it was
    auto& object = *thing.Moving();
    object.setWorldTransform(place * btTransform(btQuaternion::getIdentity(), thing.center));
    // A dynamic body is simply put there. For a kinematic one the interpolation transform stays
    // behind, because the library derives its velocity from the distance between the two and lets
    // it push others with that.
    if (!body->isKinematic) {
      object.setInterpolationWorldTransform(object.getWorldTransform());
      object.activate();
    }
    world.updateSingleAabb(&object);
  }
}

// --- A step

void PhysicsWorld::State::Push(Rigidbody& body, btRigidBody& object, float seconds) {
  // Taking the sums empties them, so a force works for one step and has to be asked for again.
  const auto& way = std::exchange(body._linear, {});
  const auto& turn = std::exchange(body._angular, {});
  auto velocity = body._linearVelocity, spin = body._angularVelocity;
  // Velocity and acceleration ignore the mass, force and impulse are divided by it: a force of 10
  // on a mass of 2 for 0.02 seconds adds 10 * 0.02 / 2 = 0.1.
  velocity += way.velocity + way.acceleration * seconds + (way.force * seconds + way.impulse) / body.mass;
  spin += turn.velocity + turn.acceleration * seconds;
  spin += ToVector(object.getInvInertiaTensorWorld() * ToBullet(turn.force * seconds + turn.impulse));
  // Scripts may ask for any loss; more than all of it is all of it.
  velocity = velocity * std::clamp(1 - body.linearDamping * seconds, 0.0f, 1.0f);
  spin = spin * std::clamp(1 - body.angularDamping * seconds, 0.0f, 1.0f);
  auto limit = [](Vector3 v, float most) {
    const float length = Length(v);
    // Shortens and keeps the direction: a speed of 10 with a limit of 5 is multiplied by 0.5. A
    // negative limit means none.
    return length > most && most >= 0 ? v * (most / length) : v;
  };
  velocity = limit(velocity, body.maxLinearVelocity);
  spin = limit(spin, body.maxAngularVelocity);
  // The object then keeps the velocity it had; what was asked for is gone all the same.
  if (!IsFinite(velocity) || !IsFinite(spin)) return;
  if (ToVector(object.getLinearVelocity()) != velocity || ToVector(object.getAngularVelocity()) != spin) {
    object.setLinearVelocity(ToBullet(velocity));
    object.setAngularVelocity(ToBullet(spin));
  }
}

void PhysicsWorld::State::Simulate(float seconds) {
  if (isSimulating) throw Error("the world is taking a step already");
  // Listeners run inside the step and could ask for another one, which would change the lists
  // being worked on. The destructor clears the flag even if something throws, so a failed step
  // doesn't block later ones.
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
      // Targets are taken out even if the place can't be reached, so a bad one isn't tried again.
      // The interpolation transform is left behind here too, which gives the body its velocity
      // during the step.
      if (auto next = std::exchange(body->_nextPosition, {})) pose.position = *next;
      if (auto next = std::exchange(body->_nextRotation, {})) pose.rotation = *next;
      if (IsReachable(pose)) {
        object.setWorldTransform(ToBullet(pose) * btTransform(btQuaternion::getIdentity(), thing.center));
      }
      continue;
    }
    if (std::exchange(body->_isAwakened, false)) object.activate(true);
    thing.velocity = {};
    // What was asked of a sleeper stays in its sums until a step finds it awake.
    if (!object.isActive()) continue;
    Push(*body, object, seconds);
    // Kept for FindPairs: after the step the velocity has already been changed by the collision.
    thing.velocity = ToVector(object.getLinearVelocity());
  }
  // Stands after the loop, as TakeOver may have added places to wake around.
  WakeSleepers();
  world.getSolverInfo().m_numIterations = std::clamp(owner.settings.DefaultSolverIterations, 1, 50);
  world.getSolverInfo().m_restitutionVelocityThreshold = owner.settings.BounceThreshold / 10;
  s_looks = s_wholeBodies = 0;
  // With no substeps allowed, the library takes exactly one step of the given length and doesn't
  // save up time for later.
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
    // The object's origin is the center of mass; the shift back gives the pose of the node.
    const auto pose = ToPose(object.getWorldTransform() * btTransform(btQuaternion::getIdentity(), -thing.center));
    if (!IsReachable(pose)) continue;
    auto& node = body->Owner();
    node.SetPosition(pose.position);
    node.SetRotation(pose.rotation);
    node.LocalToWorld();  // from now on its version tells of others who move it
    thing.version = node.Version();
    // Solid colliders on the body's own node moved with it and count as up to date. Its triggers
    // aren't among these parts, so Sync sees their nodes as moved and lets them follow before the
    // next step.
    for (auto* part : thing.parts) {
      if (&part->collider->Owner() == &node) part->version = thing.version;
    }
  }
  FindPairs();
  TellPairs();
}

// Looks in the same two places that Tell goes to. FindPairs uses it to skip storing points nobody
// would get.
bool PhysicsWorld::State::Listens(const Collider& collider) {
  auto listens = [](const Node& node) {
    return std::ranges::any_of(node.Components(), [](auto& component) { return component->_hearsTouches; });
  };
  auto* body = collider.AttachedRigidbody();
  return listens(collider.Owner()) || (body && &body->Owner() != &collider.Owner() && listens(body->Owner()));
}

// Turns the library's contacts into one pair for two colliders, with the lower id first. The pairs
// of the step before move to earlier, where TellPairs compares them with the new ones.
void PhysicsWorld::State::FindPairs() {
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
      // The library keeps contacts from a little before things touch. For a trigger just a real
      // overlap counts.
      if (isTrigger && point.getDistance() > 0) continue;
      auto *one = a.PartAt(point.m_partId0, point.m_index0).collider,
           *other = b.PartAt(point.m_partId1, point.m_index1).collider;
      const bool isTurned = one->InstanceId() > other->InstanceId();
      if (isTurned) std::swap(one, other);
      const auto key = KeyOf(*one, *other);
      // Points of the same colliders that follow each other share a pair. Its points therefore lie
      // side by side, and firstPoint and pointCount are enough to find them.
      if (pairs.empty() || pairs.back().Key() != key) {
        const auto speed = [](const Thing& thing) {
          // The library works out the velocity of a kinematic body from its way in this step.
          // Others use the one saved before the step; what stands still has zero.
          const auto* object = thing.isKinematic ? thing.Moving() : nullptr;
          return object ? ToVector(object->getLinearVelocity()) : thing.velocity;
        };
        const auto way = speed(b) - speed(a);
        pairs.push_back({key.first, key.second, isTrigger, one, other, {}, isTurned ? -way : way, points.size()});
      }
      auto& pair = pairs.back();
      if (isTrigger) continue;
      // The library's normal points from its second object to the first. When the colliders were
      // swapped, it is reversed along with the velocity, so normal and impulse are as the first
      // collider of the pair feels them.
      const auto normal = ToVector(point.m_normalWorldOnB) * (isTurned ? -1.0f : 1.0f);
      const auto impulse = normal * point.getAppliedImpulse();
      pair.impulse += impulse;
      if (!isHeard && !Listens(*one) && !Listens(*other)) continue;
      points.push_back(
          {ToVector(point.getPositionWorldOnB()), normal, impulse, key.first, key.second, point.getDistance()});
      ++pair.pointCount;
    }
  }
  // TellPairs walks through the old and the new pairs side by side and needs both in the order of
  // their keys.
  std::ranges::sort(pairs, {}, &Pair::Key);
  // Parts of one compound may come up more than once.
  const auto same = std::ranges::unique(pairs, {}, &Pair::Key);
  pairs.erase(same.begin(), same.end());
}

void PhysicsWorld::State::TellPairs() {
  if (!owner.settings.InvokeCollisionCallbacks) return;
  // Everything is collected as copies before the first listener is called, since listeners may add
  // or remove colliders.
  struct News {
    Touch::Phase phase;
    Pair pair;
  };
  std::vector<News> news;
  auto old = earlier.begin();
  for (auto& pair : pairs) {
    // A merge of two sorted lists. With 1-2 and 3-4 before, and 3-4 and 5-6 now, 1-2 has ended,
    // 3-4 continues and 5-6 begins.
    for (; old != earlier.end() && old->Key() < pair.Key(); ++old) news.push_back({Touch::Phase::End, *old});
    const bool isOld = old != earlier.end() && old->Key() == pair.Key();
    if (isOld) ++old;
    news.push_back({isOld ? Touch::Phase::Continue : Touch::Phase::Begin, pair});
  }
  for (; old != earlier.end(); ++old) news.push_back({Touch::Phase::End, *old});
  const auto told = std::exchange(points, {});
  for (auto& [phase, pair] : news) {
    // A pair that ended comes from the step before, and its indices belong to points that are
    // gone. It gets none.
    auto from = std::span(told).subspan(phase == Touch::Phase::End ? 0 : pair.firstPoint,
                                        phase == Touch::Phase::End ? 0 : pair.pointCount);
    const Touch touch{phase, pair.isTrigger, pair.a, pair.b, pair.impulse, pair.velocity, from};
    if (owner.touched.HasListeners()) owner.touched.SendToAll(touch);
    // The handles are asked again here because a listener called earlier may have destroyed a
    // collider.
    if (phase == Touch::Phase::Begin && pair.isTrigger && pair.a && pair.b) TellTriggers(pair);
    Tell(touch);
    // The second collider gets the same touch from its own side: normals, impulses and velocity
    // change sign, and the colliders trade places.
    std::vector<ContactPoint> turned(from.begin(), from.end());
    for (auto& point : turned) {
      point.normal = -point.normal;
      point.impulse = -point.impulse;
      std::swap(point.thisCollider, point.otherCollider);
    }
    Tell({phase, pair.isTrigger, pair.b, pair.a, -pair.impulse, -pair.velocity, turned});
  }
}

// Goes through the pair both ways, so when both colliders have a handler, both are called.
void PhysicsWorld::State::TellTriggers(const Pair& pair) {
  for (auto [trigger, other] : {std::pair(pair.a, pair.b), {pair.b, pair.a}}) {
    if (!trigger || !other || !trigger->onEntered) continue;
    // The copy lives on if the handler replaces itself or removes its collider while it runs.
    const auto onEntered = trigger->onEntered;
    Guarded([&] { onEntered(*other); });
  }
}

void PhysicsWorld::State::Tell(const Touch& touch) {
  if (!touch.own) return;
  auto* body = touch.own->AttachedRigidbody();
  // The body's node is left out when it is the collider's own, or its components would hear of the
  // touch twice. Handles are used because a component may destroy a node in between.
  Handle<Node> places[] = {&touch.own->Owner(),
                           body && &body->Owner() != &touch.own->Owner() ? &body->Owner() : nullptr};
  for (auto& place : places) {
    // An index and a fresh look at the size in each round, as OnTouched may add or remove
    // components.
    for (size_t i = 0; place && i < place->Components().size(); ++i) {
      auto& component = *place->Components()[i];
      if (component._hearsTouches && component.IsActive()) Guarded([&] { component.OnTouched(touch); });
    }
  }
}

// --- What others see of it

PhysicsWorld::PhysicsWorld() : _state(std::make_unique<State>(*this)) {}
PhysicsWorld::~PhysicsWorld() = default;

void PhysicsWorld::Add(Collider& collider) {
  auto& state = *_state;
  auto& part = state.parts.emplace_back(&collider);
  part.self = std::prev(state.parts.end());
  part.number = ++state.lastPart;
  state.partOf[&collider] = &part;
  // One less than the current value, here and for the changes, makes Sync see a difference and
  // build the part. Until then it has no thing.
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
    // If the collider was part of a body, the whole object goes, as it contains the shape that is
    // about to vanish. The other colliders get theirs back when Sync rebuilds the body.
    state.RemoveThing(*part->thing);
    if (body) state.outdated.insert(body);
    state.isOutdated |= body != nullptr;
  }
  // Must come before the part is erased, or partsOf would keep a pointer to it.
  state.SetBody(*part, nullptr);
  state.partOf.erase(found);
  state.parts.erase(part->self);
}

void PhysicsWorld::Add(Rigidbody& body) {
  if (_state->bodies.size() >= MostBodies) {
    // The flag makes the warning come once, not for each body over the limit.
    if (!std::exchange(_state->isFull, true)) LogWarning("there are too many bodies: some don't move");
    return;
  }
  _state->bodies.push_back(&body);
  _state->outdated.insert(&body);
  _state->isOutdated = _state->hasNewBodies = true;
}

void PhysicsWorld::Remove(Rigidbody& body) {
  auto& state = *_state;
  std::erase(state.bodies, &body);
  state.outdated.erase(&body);
  // Removes the solid object and clears the thing of its parts. What the loop below still finds
  // with a thing is a trigger, which stands alone.
  if (auto found = state.thingOf.find(&body); found != state.thingOf.end()) state.RemoveThing(*found->second);
  const auto own = state.partsOf.extract(&body);
  if (own.empty()) return;
  for (auto& [number, part] : own.mapped()) {
    if (part->thing) state.RemoveThing(*part->thing);
    // The entry in partsOf was taken out as a whole, so the link is cut here without SetBody. The
    // altered counter has Sync build the collider anew for the body it belongs to then, or as one
    // that stands still.
    part->body = nullptr;
    part->changes = part->collider->Changes() - 1;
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
  // Forced, so the body sleeps at once instead of waiting until it has been slow for long enough.
  // Kinematic bodies were turned away above, as they must stay active.
  object.forceActivationState(ISLAND_SLEEPING);
}

float PhysicsWorld::VolumeOf(const Rigidbody& body) const {
  // Colliders added or resized since the last step have no current volume before this. Triggers
  // don't count.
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
  // Zero, negative and non-finite times do nothing, and longer ones are cut: 5 seconds become a
  // single step of 1.
  if (std::isfinite(seconds) && seconds > 0) _state->Simulate(std::min(seconds, 1.0f));
}

void PhysicsWorld::SyncTransforms() { _state->Sync(); }

void PhysicsWorld::IgnoreLayers(int layer, int other, bool ignored) {
  if (layer < 0 || layer > 31 || other < 0 || other > 31) throw Error("there are 32 layers");
  // Both directions are written, since Meets reads just one of them. Ignoring 3 and 5 clears bit 5
  // of layers[3] and bit 3 of layers[5].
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
  // The key has the smaller id first, so the order of the arguments doesn't matter.
  const auto key = State::KeyOf(collider, other);
  ignored ? void(_state->ignored.insert(key)) : void(_state->ignored.erase(key));
  auto found = _state->partOf.find(&collider);
  // Refreshing one side is enough: its new proxy is compared with all its neighbours, and the
  // other collider is among them if it is near.
  if (found != _state->partOf.end() && found->second->thing) _state->RefreshPairs(*found->second->thing);
}

bool PhysicsWorld::AreCollidersIgnored(const Collider& collider, const Collider& other) const {
  return _state->ignored.contains(State::KeyOf(collider, other));
}

}  // namespace Vaziza::Engine
