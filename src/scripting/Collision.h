#pragma once
#include "engine/physics/Touch.h"

namespace Vaziza::Lua {

// What a script is told of two colliders that push each other. It may keep this: nothing in here changes.
struct Collision {
  explicit Collision(const Engine::Touch& touch)
      : own(touch.own), other(touch.other), impulse(touch.impulse), relativeVelocity(touch.relativeVelocity),
        contacts(touch.points.begin(), touch.points.end()) {}

  Engine::Handle<Engine::Collider> own, other;
  Vector3 impulse, relativeVelocity;
  std::vector<Engine::ContactPoint> contacts;
};

}  // namespace Vaziza::Lua
