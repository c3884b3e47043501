#pragma once
#include "engine/FrameLoop.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Pose.h"

namespace Vaziza::Engine {

class PhysicsWorld;

enum class ForceMode { Force = 0, Impulse = 1, VelocityChange = 2, Acceleration = 5 };  // scripts know the numbers

// Moves its node as forces, speed and whatever it meets say. Its colliders are those on its node and below, up to the
// next body. Only in scenes with physics; in others it has no effect.
class Rigidbody final : public Component {
 public:
  // Taken over with the next step. What is no number has no effect.
  float mass = 1;
  float linearDamping = 0, angularDamping = 0.05f;  // the part of the speed that is lost each second
  float maxLinearVelocity = 1e16f, maxAngularVelocity = 50, maxDepenetrationVelocity = 10;
  float sleepThreshold = 0.005f;  // energy for each unit of mass
  int solverIterations = 6, solverVelocityIterations = 1;
  bool useGravity = true, isKinematic = false, freezeRotation = false, detectCollisions = true;
  uint32_t includeLayers = 0, excludeLayers = 0;  // over the rules of the world; what is excluded wins

  // The middle of the mass, in the space of the node, and how hard it is to turn about each axis. Both follow from the
  // colliders until they are set by hand.
  bool automaticCenterOfMass = true, automaticInertiaTensor = true;
  Vector3 CenterOfMass() const;
  void SetCenterOfMass(Vector3 center);
  void ResetCenterOfMass();
  Vector3 WorldCenterOfMass() const;
  Vector3 InertiaTensor() const;
  void SetInertiaTensor(Vector3 inertia);
  void ResetInertiaTensor();
  Quaternion inertiaTensorRotation{};
  void SetDensity(float density);  // the mass follows from the size of the colliders

  Vector3 LinearVelocity() const { return _linearVelocity; }
  Vector3 AngularVelocity() const { return _angularVelocity; }  // radians a second
  void SetLinearVelocity(Vector3 velocity);
  void SetAngularVelocity(Vector3 velocity);
  Vector3 PointVelocity(Vector3 point) const;

  // At once, without anything in between.
  Pose GetPose() const;
  void SetPose(const Pose& pose);
  // Kinematic ones get there in the next step and push what is in the way.
  void MovePosition(Vector3 position);
  void MoveRotation(Quaternion rotation);

  void AddForce(Vector3 force, ForceMode mode = ForceMode::Force);
  void AddTorque(Vector3 torque, ForceMode mode = ForceMode::Force);
  void AddForceAtPosition(Vector3 force, Vector3 position, ForceMode mode = ForceMode::Force);
  // Less with the distance from its middle, if it has a radius. Moving the middle down by `upwards` lifts things.
  void AddExplosionForce(float force, Vector3 middle, float radius, float upwards = 0,
                         ForceMode mode = ForceMode::Force);
  Vector3 AccumulatedForce(float step = FrameTime::FixedDelta) const;  // what the next step would add
  Vector3 AccumulatedTorque(float step = FrameTime::FixedDelta) const;

  void Sleep();
  void WakeUp();
  bool IsSleeping() const { return _isSleeping; }
  Bounds WorldBounds() const;  // around its colliders

 protected:
  void OnCreated() override;
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  friend class PhysicsWorld;
  struct Push {  // for the next step
    Vector3 force{}, impulse{}, acceleration{}, velocity{};
  };
  void Add(Push& push, Vector3 amount, ForceMode mode);

  PhysicsWorld* _world = nullptr;  // while it is active in one
  Vector3 _linearVelocity{}, _angularVelocity{}, _centerOfMass{}, _inertiaTensor{1, 1, 1};
  Push _linear, _angular;
  std::optional<Vector3> _nextPosition;
  std::optional<Quaternion> _nextRotation;
  bool _isSleeping = false, _isAwakened = false;
};

}  // namespace Vaziza::Engine
