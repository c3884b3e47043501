/*
 * Gives scripts the Physics functions of their own world: settings, collision rules, simulation
 * and the many forms of casts and overlaps. A query first turns its arguments into a Placed, a
 * shape with a pose, or into a ray, and the cast functions then return all their Hits. First and
 * All wrap the same cast functions and differ in whether FirstOf or AllOf makes the script's
 * answer from those hits. Overlap and check queries use the placing functions directly through
 * Inside. Settings and queries both reach the current world through Physics().
 */
#include "base/VectorMath.h"
#include "bindings/physics/Queries.h"

namespace Vaziza::Lua {

namespace {

using Engine::Collider;
using Engine::Pose;
using Settings = Engine::SerializedPhysics;

struct PhysicsKind;  // "Physics": no object, only what belongs to the type

// ---- Settings of the world's own physics: they go with it

template <auto field>
auto Get() { return Physics().settings.*field; }
// The parameter type is worked out from the setting itself, so one template fits numbers, flags
// and vectors alike.
template <auto field>
void Set(std::remove_cvref_t<decltype(std::declval<Settings&>().*field)> value) { Physics().settings.*field = value; }

// ---- Queries

Placed SphereAt(WorldPosition center, float radius) { return {Engine::SphereShape{{}, radius}, {center}}; }
// The two positions are the centers of the round ends, while the engine's height runs from tip to
// tip.
Placed CapsuleBetween(WorldPosition one, WorldPosition other, float radius) {
  const Vector3 way = other - one;
  // Capsules stand along y until turned. When both ends coincide there is no direction to turn to,
  // so the rotation stays the default and the shape is as tall as a sphere of that radius.
  const auto turn = way == Vector3() ? Quaternion() : FromToRotation({0, 1, 0}, way);
  // Ends at y = 0 and y = 2 with radius 0.5 give a height of 2 + 2 * 0.5 = 3 and a center at y =
  // 1.
  return {Engine::CapsuleShape{.radius = radius, .height = Length(way) + 2 * radius}, {one + way * 0.5f, turn}};
}
Placed TurnedBoxAt(WorldPosition center, Vector3 halfExtents, Quaternion orientation) {
  return {Engine::BoxShape{{{}, halfExtents}}, {center, orientation}};
}
// Has a function of its own because a template argument such as Inside<&BoxAt> needs an exact
// signature, and default arguments don't count there.
Placed BoxAt(WorldPosition center, Vector3 halfExtents) { return TurnedBoxAt(center, halfExtents, {}); }

// The common end of all casts that move a shape; the span supplies how far to go and which
// colliders count.
Hits Throw(const Placed& placed, Vector3 direction, const Span& span) {
  return Physics().Cast(placed.shape, placed.pose, direction, span.length, span.filter);
}
// The span leads in every cast function, ahead of what the script gives. Cast relies on this one
// order to wrap them all, so a new cast should keep it.
Hits CastRay(Span span, WorldRay ray) { return Physics().RaycastAll(ray, span.length, span.filter); }
Hits CastFrom(Span span, WorldPosition origin, Vector3 direction) { return CastRay(span, Ray{origin, direction}); }
Hits CastSphereAlong(Span span, WorldRay ray, float radius) {
  return Throw(SphereAt(ray.origin, radius), ray.direction, span);
}
Hits CastSphere(Span span, WorldPosition origin, float radius, Vector3 direction) {
  return Throw(SphereAt(origin, radius), direction, span);
}
Hits CastCapsule(Span span, WorldPosition one, WorldPosition other, float radius, Vector3 direction) {
  return Throw(CapsuleBetween(one, other, radius), direction, span);
}
Hits CastBox(Span span, WorldPosition center, Vector3 halfExtents, Vector3 direction, Quaternion orientation) {
  return Throw(TurnedBoxAt(center, halfExtents, orientation), direction, span);
}
// Leaves out the orientation for the script forms that give none, and passes the default rotation
// on.
Hits CastUprightBox(Span span, WorldPosition center, Vector3 halfExtents, Vector3 direction) {
  return CastBox(span, center, halfExtents, direction, {});
}

// Turns two points into a ray cast that ends at the second one: from (0, 0, 0) to (0, 3, 4) the
// length is 5, so colliders beyond the end aren't reached. Without layers, the default filter
// applies.
auto CastLine(WorldPosition start, WorldPosition end, std::optional<int> layers) {
  const Vector3 way = end - start;
  // The default goes through int because the optional holds one; casting back to unsigned restores
  // the same bits.
  const Engine::QueryFilter filter{uint32_t(layers.value_or(int(Engine::QueryFilter::Default)))};
  return FirstOf(CastFrom({Length(way), filter}, start, way));
}

// Pairs a cast with FirstOf, for the script functions that report a single hit.
template <auto cast>
using First = Cast<&FirstOf, cast>;
template <auto cast>
using All = Cast<&AllOf, cast>;

// The layer constants are bit masks: ignoreRaycastLayer, 4, is a single bit, and
// defaultRaycastLayers, -5, is all bits except that one. The macros in this chain only spell out
// repeated arguments and are undefined after use; WITHIN is defined twice, first for the overlap
// functions that return what is inside and then for the checks that only ask whether anything is.
// Box casts list the forms without an orientation before those with one.
const Bound physics = Bind<PhysicsKind>("Physics")
    .Constant<"allLayers", -1>().Constant<"defaultRaycastLayers", -5>().Constant<"ignoreRaycastLayer", 4>()
#define SETTING(name, Field) .StaticProperty<name, &Get<&Settings::Field>, &Set<&Settings::Field>>()
    SETTING("autoSyncTransforms", AutoSyncTransforms)
    SETTING("bounceThreshold", BounceThreshold)
    SETTING("clothGravity", ClothGravity)
    SETTING("defaultContactOffset", DefaultContactOffset)
    SETTING("defaultMaxAngularSpeed", DefaultMaxAngularSpeed)
    SETTING("defaultMaxDepenetrationVelocity", DefaultMaxDepenetrationVelocity)
    SETTING("defaultSolverIterations", DefaultSolverIterations)
    SETTING("defaultSolverVelocityIterations", DefaultSolverVelocityIterations)
    SETTING("gravity", Gravity)
    SETTING("improvedPatchFriction", ImprovedPatchFriction)
    SETTING("interCollisionDistance", InterCollisionDistance)
    SETTING("interCollisionSettingsToggle", InterCollisionSettingsToggle)
    SETTING("interCollisionStiffness", InterCollisionStiffness)
    SETTING("invokeCollisionCallbacks", InvokeCollisionCallbacks)
    SETTING("queriesHitBackfaces", QueriesHitBackfaces)
    SETTING("queriesHitTriggers", QueriesHitTriggers)
    SETTING("reuseCollisionCallbacks", ReuseCollisionCallbacks)
    SETTING("sleepThreshold", SleepThreshold)
#undef SETTING

    .Static<"BakeMesh", [](int, bool) {}>()  // a mesh is made ready once, when the first collider has it
    .Static<"Simulate", [](float seconds) { Physics().Simulate(seconds); }>()
    .Static<"SyncTransforms", [] { Physics().SyncTransforms(); }>()
    .Static<"GetIgnoreCollision", [](Collider& one, Collider& other) {
      return Physics().AreCollidersIgnored(one, other);
    }>()
    .Static<"GetIgnoreLayerCollision", [](int one, int other) { return Physics().AreLayersIgnored(one, other); }>()
    .Static<"IgnoreCollision", [](Collider& one, Collider& other) { Physics().IgnoreColliders(one, other); },
            [](Collider& one, Collider& other, bool ignored) { Physics().IgnoreColliders(one, other, ignored); }>()
    .Static<"IgnoreLayerCollision", [](int one, int other) { Physics().IgnoreLayers(one, other); },
            [](int one, int other, bool ignored) { Physics().IgnoreLayers(one, other, ignored); }>()
    .Static<"ClosestPoint", [](WorldPosition point, Collider& collider, WorldPosition position, Quaternion rotation) {
      // The collider is tested as if it stood at the given position and rotation, which need not
      // be its own.
      return Physics().ClosestPoint(collider, {position, rotation}, point);
    }>()
    .Static<"ComputePenetration", [](Collider& one, WorldPosition position, Quaternion rotation, Collider& other,
                                     WorldPosition otherPosition, Quaternion otherRotation) {
      auto found = Physics().FindPenetration(one, {position, rotation}, other, {otherPosition, otherRotation});
      // Scripts get three values in any case; without an overlap they are false, a zero direction
      // and a distance of 0.
      return std::tuple(found.has_value(), found ? found->direction : Vector3(), found ? found->distance : 0);
    }>()

#define CAST(Kind, cast) &Kind<&cast>::Endless, &Kind<&cast>::Far, &Kind<&cast>::Masked
#define FIRST(cast) CAST(First, cast), &First<&cast>::Given
    .Static<"Raycast", FIRST(CastRay), FIRST(CastFrom)>("__Static_Raycast")
    .Static<"RaycastAll", CAST(All, CastRay), CAST(All, CastFrom)>("__Static_RaycastAll")
    .Static<"SphereCast", FIRST(CastSphereAlong), FIRST(CastSphere)>("__Static_SphereCast")
    .Static<"SphereCastAll", CAST(All, CastSphereAlong), CAST(All, CastSphere)>("__Static_SphereCastAll")
    .Static<"CapsuleCast", FIRST(CastCapsule)>("__Static_CapsuleCast")
    .Static<"CapsuleCastAll", CAST(All, CastCapsule)>("__Static_CapsuleCastAll")
    .Static<"BoxCast", &First<&CastUprightBox>::Endless, &First<&CastUprightBox>::Given,
            CAST(First, CastBox)>("__Static_BoxCast")
    .Static<"BoxCastAll", &All<&CastUprightBox>::Endless, CAST(All, CastBox)>("__Static_BoxCastAll")
#undef FIRST
#undef CAST
    .Static<"Linecast", &CastLine, [](WorldPosition start, WorldPosition end, RaycastHit) {
      // The hit a script passes here only selects this form: its value isn't read, and the answer
      // comes back as the return value. The empty layers make CastLine use its default filter.
      return CastLine(start, end, {});
    }>("__Static_Linecast")
#define WITHIN(place) &Inside<&place>::All, &Inside<&place>::Masked
    .Static<"OverlapSphere", WITHIN(SphereAt)>("__Static_OverlapSphere")
    .Static<"OverlapCapsule", WITHIN(CapsuleBetween)>("__Static_OverlapCapsule")
    .Static<"OverlapBox", &Inside<&BoxAt>::All, WITHIN(TurnedBoxAt)>("__Static_OverlapBox")
#undef WITHIN
#define WITHIN(place) &Inside<&place>::Any, &Inside<&place>::AnyMasked
    .Static<"CheckSphere", WITHIN(SphereAt)>("__Static_CheckSphere")
    .Static<"CheckCapsule", WITHIN(CapsuleBetween)>("__Static_CheckCapsule")
    .Static<"CheckBox", &Inside<&BoxAt>::Any, WITHIN(TurnedBoxAt)>("__Static_CheckBox");
#undef WITHIN

}  // namespace

}  // namespace Vaziza::Lua
