#pragma once

namespace Vaziza::Engine {

// The physics settings that come with the scene of a world.
struct SerializedPhysics {
  Vector3 Gravity{0, -9.81f, 0};
  float BounceThreshold = 2;  // slower collisions don't bounce
  float DefaultMaxDepenetrationVelocity = 10;
  float SleepThreshold = 0.005f;
  float DefaultContactOffset = 0.01f;
  int DefaultSolverIterations = 6;
  int DefaultSolverVelocityIterations = 1;
  bool QueriesHitBackfaces = false;
  bool QueriesHitTriggers = true;
  int SimulationMode = 0;  // 0: in the fixed steps of the frame loop, 1: once a frame, 2: only by hand
  bool AutoSyncTransforms = false;
  bool ReuseCollisionCallbacks = false;
  bool InvokeCollisionCallbacks = true;
  Vector3 ClothGravity{0, -9.81f, 0};
  bool ImprovedPatchFriction = false;
  float DefaultMaxAngularSpeed = 50;
  bool InterCollisionSettingsToggle = false;
  float InterCollisionDistance = 0.1f;
  float InterCollisionStiffness = 0.2f;
};

}  // namespace Vaziza::Engine
