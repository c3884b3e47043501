/*
 * Keeps the state of one physics body on its node and gathers what acts on it until the world
 * takes its next step. Setters check their input, store it and mostly wake the body; forces and
 * torques pile up in two `Push` records, and kinematic targets wait beside them. `_world` is set
 * only between `OnEnabled` and `OnDisabled`, so calls outside that span still change the stored
 * values but reach no world. Mass properties that follow from the colliders are brought up to date
 * by the world when they are asked for.
 */
#include "engine/physics/Rigidbody.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(Rigidbody);

Rigidbody* Collider::AttachedRigidbody() const { return Owner().GetAbove<Rigidbody>(); }

void Rigidbody::ReadFields(ComponentFields& fields) {
  Component::ReadFields(fields);
  FIELDS(mass, linearDamping, angularDamping, maxLinearVelocity, maxAngularVelocity, maxDepenetrationVelocity,
         sleepThreshold, solverIterations, solverVelocityIterations, useGravity, isKinematic, freezeRotation,
         detectCollisions, includeLayers, excludeLayers, automaticCenterOfMass, automaticInertiaTensor);
  fields.Keep(_linearVelocity, _angularVelocity, _centerOfMass, _inertiaTensor, inertiaTensorRotation);
}

void Rigidbody::OnCreated() {
  auto* world = Owner().GetScene().Physics();
  if (!world) return;
  // A fresh body supplies the defaults to compare with. A value that still equals its default
  // gives way to the setting of the world, even if somebody chose it on purpose: a
  // `maxAngularVelocity` of exactly 50 is replaced, 49 stays.
  const Rigidbody usual;
  auto take = [](auto& value, const auto& before, const auto& settings) {
    if (value == before) value = settings;
  };
  take(maxAngularVelocity, usual.maxAngularVelocity, world->settings.DefaultMaxAngularSpeed);
  take(maxDepenetrationVelocity, usual.maxDepenetrationVelocity, world->settings.DefaultMaxDepenetrationVelocity);
  take(sleepThreshold, usual.sleepThreshold, world->settings.SleepThreshold);
}

void Rigidbody::OnEnabled() {
  _world = Owner().GetScene().Physics();
  if (_world) _world->Add(*this);
}

void Rigidbody::OnDisabled() {
  // `_world` is emptied before `Remove` runs, so nothing called from there can reach the world
  // through this body, and a second call does nothing.
  if (auto* world = std::exchange(_world, nullptr)) world->Remove(*this);
}

Vector3 Rigidbody::CenterOfMass() const {
  // Moved colliders shift an automatic center, so this getter can make the world take over every
  // pending move first.
  if (_world && automaticCenterOfMass) _world->SyncTransforms();
  return _centerOfMass;
}

void Rigidbody::SetCenterOfMass(Vector3 center) {
  // One test covers all three parts, since squares can't cancel each other out. It also turns away
  // finite vectors so long that their square overflows.
  if (!std::isfinite(Dot(center, center))) return;
  automaticCenterOfMass = false;
  _centerOfMass = center;
  if (_world) _world->Refresh(*this);
}

void Rigidbody::ResetCenterOfMass() {
  automaticCenterOfMass = true;
  if (_world) _world->Refresh(*this);
}

Vector3 Rigidbody::WorldCenterOfMass() const { return GetPose().At(CenterOfMass()); }

Vector3 Rigidbody::InertiaTensor() const {
  if (_world && automaticInertiaTensor) _world->SyncTransforms();
  return _inertiaTensor;
}

void Rigidbody::SetInertiaTensor(Vector3 inertia) {
  automaticInertiaTensor = false;
  _inertiaTensor = inertia;
}

void Rigidbody::ResetInertiaTensor() {
  automaticInertiaTensor = true;
  if (_world) _world->Refresh(*this);
}

void Rigidbody::SetDensity(float density) {
  // The lower limit keeps the mass above zero when the colliders have no volume.
  if (_world) mass = std::max(density * _world->VolumeOf(*this), 1e-7f);
}

void Rigidbody::SetLinearVelocity(Vector3 velocity) {
  if (!std::isfinite(Dot(velocity, velocity))) return;
  _linearVelocity = velocity;
  WakeUp();
}

void Rigidbody::SetAngularVelocity(Vector3 velocity) {
  if (!std::isfinite(Dot(velocity, velocity))) return;
  _angularVelocity = velocity;
  WakeUp();
}

Vector3 Rigidbody::PointVelocity(Vector3 point) const {
  // Turning adds speed across the arm from the center of mass: at (0, 2, 0) radians a second, a
  // point 1 along x gains (0, 0, -2).
  return _linearVelocity + Cross(_angularVelocity, point - WorldCenterOfMass());
}

Pose Rigidbody::GetPose() const { return {Owner().Position(), Owner().Rotation()}; }

void Rigidbody::SetPose(const Pose& pose) {
  if (!pose.IsFinite()) return;
  Owner().SetPosition(pose.position);
  Owner().SetRotation(pose.rotation);
}

void Rigidbody::MovePosition(Vector3 position) {
  if (!std::isfinite(Dot(position, position))) return;
  // Only the last target before a step counts, as each call overwrites the one before.
  if (isKinematic) _nextPosition = position;
  else Owner().SetPosition(position);
}

void Rigidbody::MoveRotation(Quaternion rotation) {
  if (!std::isfinite(Dot(rotation, rotation))) return;
  if (isKinematic) _nextRotation = rotation;
  else Owner().SetRotation(rotation);
}

void Rigidbody::Add(Push& push, Vector3 amount, ForceMode mode) {
  if (!std::isfinite(Dot(amount, amount))) return;
  // The modes are summed apart because mass and step length come in only when the sums are read,
  // so a later change of `mass` still counts.
  switch (mode) {
    case ForceMode::Force: push.force += amount; break;
    case ForceMode::Impulse: push.impulse += amount; break;
    case ForceMode::VelocityChange: push.velocity += amount; break;
    case ForceMode::Acceleration: push.acceleration += amount; break;
  }
  // A zero push doesn't wake the body, so code that adds nothing each frame lets it rest.
  if (amount != Vector3()) WakeUp();
}

void Rigidbody::AddForce(Vector3 force, ForceMode mode) { Add(_linear, force, mode); }
void Rigidbody::AddTorque(Vector3 torque, ForceMode mode) { Add(_angular, torque, mode); }

void Rigidbody::AddForceAtPosition(Vector3 force, Vector3 position, ForceMode mode) {
  AddForce(force, mode);
  auto torque = Cross(position - WorldCenterOfMass(), force);
  // A change of speed means the same for any mass: here, too, the mass decides how far it turns.
  if (mode == ForceMode::VelocityChange) torque = torque * mass, mode = ForceMode::Impulse;
  if (mode == ForceMode::Acceleration) torque = torque * mass, mode = ForceMode::Force;
  AddTorque(torque, mode);
}

void Rigidbody::AddExplosionForce(float force, Vector3 middle, float radius, float upwards, ForceMode mode) {
  const auto bounds = WorldBounds();
  const auto low = bounds.Min(), high = bounds.Max();
  const Vector3 nearest{std::clamp(middle.x, low.x, high.x), std::clamp(middle.y, low.y, high.y),
                        std::clamp(middle.z, low.z, high.z)};
  // Strength fades with the distance from the true middle, while the direction below starts from
  // the lowered one. With force 100, radius 10 and distance 4, the push is 60.
  const float distance = Length(nearest - middle);
  if (radius > 0 && distance >= radius) return;
  const auto from = middle - Vector3{0, upwards, 0};
  auto direction = Normalized(nearest - from);
  // A middle inside the bounds is its own nearest point and, with `upwards` at 0, gives no
  // direction. Then the center of mass decides, and failing that, straight up.
  if (direction == Vector3()) direction = Normalized(WorldCenterOfMass() - from);
  if (direction == Vector3()) direction = {0, 1, 0};
  AddForceAtPosition(direction * force * (radius > 0 ? 1 - distance / radius : 1), nearest, mode);
}

Vector3 Rigidbody::AccumulatedForce(float step) const {
  auto& push = _linear;
  // Spreads sudden changes over the step: an impulse of 2 in 0.02 seconds counts as a force of
  // 100. Without a step length they are left out.
  const float each = step > 0 ? 1 / step : 0;
  return push.force + push.acceleration * mass + (push.impulse + push.velocity * mass) * each;
}

Vector3 Rigidbody::AccumulatedTorque(float step) const {
  const float each = step > 0 ? 1 / step : 0;
  return _angular.force + _angular.impulse * each;
}

void Rigidbody::Sleep() {
  // Written directly, since the setters would wake the body again.
  _linearVelocity = _angularVelocity = {};
  if (_world) _world->PutToSleep(*this);
  _isSleeping = true;
}

void Rigidbody::WakeUp() {
  _isSleeping = false;
  _isAwakened = true;
}

Bounds Rigidbody::WorldBounds() const {
  std::optional<Bounds> bounds;
  Owner().ForEachBelow<Collider>([&](Collider& collider) {
    // Colliders below a nested body belong to that one and don't widen these bounds.
    if (collider.AttachedRigidbody() != this) return;
    const auto box = collider.WorldBounds();
    if (bounds) bounds->Encapsulate(box);
    else bounds = box;
  });
  // Without colliders, the bounds shrink to the position of the node.
  return bounds.value_or(Bounds{Owner().Position(), {}});
}

}  // namespace Vaziza::Engine
