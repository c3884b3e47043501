#pragma once
#include "bindings/physics/RaycastHit.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Scene.h"

// The forms that each query of scripts has. A cast is a function that takes its way and filter first; here it also gets
// a form without these, one with a length, and one with layers as well. The same for what asks who is in a place.
namespace Vaziza::Lua {

inline Engine::PhysicsWorld& Physics() {
  auto* physics = ScriptWorld::Here().GetScene().Physics();
  if (!physics) throw Error("the scene has no physics");
  return *physics;
}

struct Span {
  float length = Engine::Collider::Endless;
  Engine::QueryFilter filter{};
};
using Hits = std::vector<Engine::RayHit>;

inline std::pair<bool, RaycastHit> FirstOf(const Hits& hits) {
  const auto record = hits.empty() ? RaycastHit() : RaycastHit::InScene(hits.front());
  return {!hits.empty(), record.InWorld()};  // the record of a miss, too
}
inline std::vector<RaycastHit> AllOf(const Hits& hits) {
  std::vector<RaycastHit> records;
  for (auto& hit : hits) records.push_back(RaycastHit::InScene(hit).InWorld());
  return records;
}

template <auto toResult, auto cast>
struct Cast;
template <auto toResult, class... A, Hits (*cast)(Span, A...)>
struct Cast<toResult, cast> {
  static auto Endless(A... a) { return toResult(cast({}, a...)); }
  // Some hand over a hit to be filled. It stays as it is: what was hit is the second result.
  static auto Given(A... a, RaycastHit) { return Endless(a...); }
  static auto Far(A... a, float length) { return toResult(cast({length}, a...)); }
  static auto Masked(A... a, float length, int layers) { return toResult(cast({length, {uint32_t(layers)}}, a...)); }
};

struct Placed {
  Engine::Shape shape;
  Engine::Pose pose;
};

template <auto place>
struct Inside;
template <class... A, Placed (*place)(A...)>
struct Inside<place> {
  using Colliders = std::vector<Engine::Collider*>;
  static Colliders All(A... a) { return Find(place(a...), ~0u); }
  static Colliders Masked(A... a, int layers) { return Find(place(a...), uint32_t(layers)); }
  static bool Any(A... a) { return Check(place(a...), Engine::QueryFilter::Default); }
  static bool AnyMasked(A... a, int layers) { return Check(place(a...), uint32_t(layers)); }

 private:
  static Colliders Find(const Placed& placed, uint32_t layers) {
    auto found = Physics().Overlap(placed.shape, placed.pose, {layers});
    std::erase_if(found, [&](auto* collider) { return !ScriptWorld::Here().Has(*collider); });
    return found;
  }
  static bool Check(const Placed& placed, uint32_t layers) {
    return Physics().Check(placed.shape, placed.pose, {layers});
  }
};

}  // namespace Vaziza::Lua
