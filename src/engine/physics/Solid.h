#pragma once
#include <btBulletDynamicsCommon.h>

#include "engine/scene/Collider.h"
#include "engine/scene/Pose.h"

// For the sources of physics alone: whoever includes this sees the library.

namespace Vaziza::Engine {

constexpr float Thin = 0.001f;    // nothing is thinner: the library divides by it
constexpr float Far = 1'000'000;  // nobody simulates what is further away

inline btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
inline btQuaternion ToBullet(Quaternion q) { return {q.x, q.y, q.z, q.w}; }
inline btTransform ToBullet(const Pose& pose) { return btTransform(ToBullet(pose.rotation), ToBullet(pose.position)); }
inline Vector3 ToVector(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
inline Pose ToPose(const btTransform& transform) {
  const auto q = transform.getRotation();
  return {ToVector(transform.getOrigin()), {q.x(), q.y(), q.z(), q.w()}};
}

inline bool IsFinite(Vector3 v) { return std::isfinite(Dot(v, v)); }
inline bool IsReachable(const Pose& pose) { return pose.IsFinite() && Dot(pose.position, pose.position) < Far * Far; }
inline float Thick(float size) { return std::isfinite(size) ? std::clamp(std::abs(size), Thin, Far) : Thin; }
inline Vector3 Absolute(Vector3 v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }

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

Solid Build(const Shape& shape, Vector3 scale, bool isMoving);  // what moves by itself has to be convex

}  // namespace Vaziza::Engine
