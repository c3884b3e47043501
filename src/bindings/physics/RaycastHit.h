#pragma once
#include "engine/scene/Collider.h"
#include "scripting/Convert.h"

namespace Vaziza::Lua {

// What a ray or a shape on its way has met, as scripts hold it. All 0: nothing.
struct RaycastHit {
  Vector3 point, normal;
  uint32_t triangleIndex = 0;
  float distance = 0;
  Vector2 corners;  // how much of the triangle's second and third one
  int32_t colliderId = 0;

  static RaycastHit InScene(const Engine::RayHit& hit) {
    return {hit.point, hit.normal, hit.triangle, hit.distance, hit.corners, hit.collider->InstanceId()};
  }
  RaycastHit InWorld() const {
    auto record = *this;
    record.point -= ScriptWorld::Here().VirtualOffset;
    return record;
  }
};
static_assert(sizeof(RaycastHit) == 44);

inline Engine::Collider* FindCollider(int32_t id) {
  return dynamic_cast<Engine::Collider*>(Engine::Object::WithInstanceId(id));
}

}  // namespace Vaziza::Lua
