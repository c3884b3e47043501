#pragma once
#include "engine/Handle.h"

namespace Vaziza::Engine {

class Collider;

// Where two colliders touch. Scripts get it as it lies here.
struct ContactPoint {
  Vector3 point;
  Vector3 normal;   // out of the other one
  Vector3 impulse;  // what the last step pushed here
  int32_t thisCollider = 0, otherCollider = 0;
  float separation = 0;  // below 0 where they are in each other
};
static_assert(sizeof(ContactPoint) == 48);

// Two colliders that met in the last step, as one of them sees it. If one is a trigger, nothing pushes, and there are no
// points. Either may have gone when it ends.
struct Touch {
  enum class Phase { Begin, Continue, End };
  Phase phase = Phase::Begin;
  bool isTrigger = false;
  Handle<Collider> own, other;
  Vector3 impulse{}, relativeVelocity{};  // on the own one, of the other one
  std::span<const ContactPoint> points{};  // for as long as the call lasts
};

}  // namespace Vaziza::Engine
