/*
 * Binds the rigid body to scripts: plain values as fields, the rest through small adapters that
 * fill in defaults and convert types before they hand on to the engine's body. Forces and torques
 * share one template, which takes the engine's method and the frame of reference as parameters.
 * Sweeps ask the scene's physics and turn its hits into records; in a scene without physics they
 * throw. Some members go by two names, such as drag and linearDamping, so a change through one
 * shows in the other.
 */
#include "engine/physics/Rigidbody.h"

#include "base/VectorMath.h"
#include "bindings/physics/Queries.h"

namespace Vaziza::Engine {
ENUM_NAMES(ForceMode, Acceleration, Force, Impulse, VelocityChange)
}

namespace Vaziza::Lua {

namespace {

using Body = Engine::Rigidbody;
using Engine::ForceMode;
using Mode = std::optional<ForceMode>;

// Scripts hold a mask as a signed number, the body as an unsigned one. The bits stay the same on
// both ways: a mask with all 32 set reads as -1 and goes back as it was.
template <auto field>
LayerMask GetLayers(Body& body) { return {int(body.*field)}; }
template <auto field>
void SetLayers(Body& body, LayerMask layers) { body.*field = uint32_t(layers.value); }

// Forces come as a vector or as three numbers. A call without any does nothing, as worlds may rely on.
template <auto add, bool isRelative>
struct Push {
  // The other two forms end here, and FORCE further down binds all three under one name. A
  // relative push is turned by the body's rotation first: with the body half turned about y, (0,
  // 0, 1) becomes (0, 0, -1). There is no method of its own for relative torque, only AddTorque
  // with this turn before it.
  static void Vector(Body& body, std::optional<Vector3> push, Mode mode) {
    if (!push) return;
    (body.*add)(isRelative ? body.GetPose().rotation * *push : *push, mode.value_or(ForceMode::Force));
  }
  // The empty mode becomes Force in Vector, so three bare numbers act as a bare vector does.
  static void Numbers(Body& body, float x, float y, float z) { Vector(body, Vector3{x, y, z}, {}); }
  static void All(Body& body, float x, float y, float z, ForceMode mode) { Vector(body, Vector3{x, y, z}, mode); }
};

std::pair<bool, RaycastHit> Sweep(Body& body, Vector3 direction) {
  auto hits = Physics().Sweep(body, direction);
  return hits.empty() ? std::pair(false, RaycastHit()) : std::pair(true, RaycastHit::InScene(hits.front()));
}

// A negative step counts as none, so -1 makes the callers take FixedDelta. 0 is kept as a step of
// its own. NaN fails the comparison and is dropped as well.
std::optional<float> StepOf(std::optional<float> step) { return step && *step >= 0 ? step : std::nullopt; }

const Bound forceMode = BindEnum<ForceMode>("ForceMode");

// Turning automaticCenterOfMass or automaticInertiaTensor on calls the reset method, while turning
// it off just clears the flag and leaves the value alone; the cast to void gives both branches one
// type. SetPose takes position and rotation together, so the setter of one reads the other from
// the current pose and hands it back unchanged.
const Bound rigidbody = Bind<Body, Engine::Component>("Rigidbody")
    .Field<"mass", &Body::mass>()
    .Field<"linearDamping", &Body::linearDamping>().Field<"drag", &Body::linearDamping>()
    .Field<"angularDamping", &Body::angularDamping>().Field<"angularDrag", &Body::angularDamping>()
    .Field<"maxLinearVelocity", &Body::maxLinearVelocity>().Field<"maxAngularVelocity", &Body::maxAngularVelocity>()
    .Field<"maxDepenetrationVelocity", &Body::maxDepenetrationVelocity>()
    .Field<"sleepThreshold", &Body::sleepThreshold>()
    .Field<"solverIterations", &Body::solverIterations>()
    .Field<"solverVelocityIterations", &Body::solverVelocityIterations>()
    .Property<"automaticCenterOfMass", &Body::automaticCenterOfMass, [](Body& body, bool is) {
      is ? body.ResetCenterOfMass() : void(body.automaticCenterOfMass = false);
    }>()
    .Property<"automaticInertiaTensor", &Body::automaticInertiaTensor, [](Body& body, bool is) {
      is ? body.ResetInertiaTensor() : void(body.automaticInertiaTensor = false);
    }>()
    .Field<"detectCollisions", &Body::detectCollisions>().Field<"freezeRotation", &Body::freezeRotation>()
    .Field<"isKinematic", &Body::isKinematic>().Field<"useGravity", &Body::useGravity>()
    .Field<"inertiaTensorRotation", &Body::inertiaTensorRotation>()
    .Property<"excludeLayers", &GetLayers<&Body::excludeLayers>, &SetLayers<&Body::excludeLayers>>()
    .Property<"includeLayers", &GetLayers<&Body::includeLayers>, &SetLayers<&Body::includeLayers>>()
    .Property<"angularVelocity", &Body::AngularVelocity, &Body::SetAngularVelocity>()
    .Property<"linearVelocity", &Body::LinearVelocity, &Body::SetLinearVelocity>()
    .Property<"velocity", &Body::LinearVelocity, &Body::SetLinearVelocity>()
    .Property<"centerOfMass", &Body::CenterOfMass, &Body::SetCenterOfMass>()
    .Property<"inertiaTensor", &Body::InertiaTensor, &Body::SetInertiaTensor>()
    .Getter<"worldCenterOfMass", &Body::WorldCenterOfMass>()
    .Property<"position", [](Body& body) { return body.GetPose().position; },
              [](Body& body, Vector3 position) { body.SetPose({position, body.GetPose().rotation}); }>()
    .Property<"rotation", [](Body& body) { return body.GetPose().rotation; },
              [](Body& body, Quaternion rotation) { body.SetPose({body.GetPose().position, rotation}); }>()

#define FORCE(Add, isRelative) \
  &Push<&Body::Add, isRelative>::Vector, &Push<&Body::Add, isRelative>::Numbers, &Push<&Body::Add, isRelative>::All
    .Method<"AddForce", FORCE(AddForce, false)>().Method<"AddRelativeForce", FORCE(AddForce, true)>()
    .Method<"AddTorque", FORCE(AddTorque, false)>().Method<"AddRelativeTorque", FORCE(AddTorque, true)>()
#undef FORCE
    .Method<"AddForceAtPosition", [](Body& body, Vector3 force, WorldPosition position, Mode mode) {
      body.AddForceAtPosition(force, position, mode.value_or(ForceMode::Force));
    }>()
    .Method<"AddExplosionForce", [](Body& body, float force, WorldPosition middle, float radius,
                                    std::optional<float> upwards, Mode mode) {
      // Force, middle and radius are enough: without the rest there is no upwards shift, and the
      // mode is Force.
      body.AddExplosionForce(force, middle, radius, upwards.value_or(0), mode.value_or(ForceMode::Force));
    }>()
    .Method<"GetAccumulatedForce", [](Body& body, std::optional<float> step) {
      return body.AccumulatedForce(StepOf(step).value_or(Engine::FrameTime::FixedDelta));
    }>()
    .Method<"GetAccumulatedTorque", [](Body& body, std::optional<float> step) {
      return body.AccumulatedTorque(StepOf(step).value_or(Engine::FrameTime::FixedDelta));
    }>()
    .Method<"ClosestPointOnBounds", [](Body& body, Vector3 point) {
      const auto bounds = body.WorldBounds();
      // Each axis is clamped on its own: in bounds from (0, 0, 0) to (2, 2, 2), the point (3, 1,
      // -1) becomes (2, 1, 0). A point inside comes back as it is. This is the box around the
      // body, not the surface of its colliders.
      return Min(Max(point, bounds.Min()), bounds.Max());
    }>()
    .Method<"GetPointVelocity", &Body::PointVelocity>()
    .Method<"GetRelativePointVelocity", [](Body& body, Vector3 point) {
      // The point is local to the body's node, but PointVelocity wants it in world space. With an
      // unturned, unscaled node at (5, 0, 0), the point (1, 0, 0) is asked for as (6, 0, 0).
      return body.PointVelocity(body.Owner().ToWorld(point));
    }>()
    .Method<"Move", [](Body& body, Vector3 position, Quaternion rotation) {
      // The same two engine calls that MovePosition and MoveRotation bind, so Move equals one
      // after the other.
      body.MovePosition(position);
      body.MoveRotation(rotation);
    }>()
    .Method<"MovePosition", &Body::MovePosition>().Method<"MoveRotation", &Body::MoveRotation>()
    .Method<"PublishTransform", [](Body&) {}>()  // its node has moved with the step already
    .Method<"ResetCenterOfMass", &Body::ResetCenterOfMass>()
    .Method<"ResetInertiaTensor", &Body::ResetInertiaTensor>()
    .Method<"SetDensity", &Body::SetDensity>()
    .Method<"IsSleeping", &Body::IsSleeping>().Method<"Sleep", &Body::Sleep>().Method<"WakeUp", &Body::WakeUp>()
    .Method<"SweepTest", &Sweep, [](Body& body, Vector3 direction, RaycastHit) { return Sweep(body, direction); },
            [](Body& body, Vector3 direction, float length) {
              return FirstOf(Physics().Sweep(body, direction, length));
            }>()
    .Method<"SweepTestAll", [](Body& body, Vector3 direction, std::optional<float> length) {
      // Without hits the script gets an empty list, not null.
      std::vector<RaycastHit> records;
      for (auto& hit : Physics().Sweep(body, direction, length.value_or(Engine::Collider::Endless))) {
        records.push_back(RaycastHit::InScene(hit));
      }
      return records;
    }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
