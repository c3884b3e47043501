/*
 * Keeps the active colliders of a scene in a plain list, finds what a ray meets by going through
 * all of it, and tells triggers which bodies have come in. Both start from bounds cached per
 * entry, which Refresh brings up to date first, so nobody has to report a move. Step remembers the
 * overlaps of the step before, so that a body that stays inside isn't announced again.
 */
#include "engine/scene/CollisionWorld.h"

namespace Vaziza::Engine {

namespace {

bool Overlap(const Bounds& a, const Bounds& b) {
  const Vector3 distance = a.center - b.center, reach = a.extents + b.extents;
  // Bounds that merely touch don't overlap.
  return std::abs(distance.x) < reach.x && std::abs(distance.y) < reach.y && std::abs(distance.z) < reach.z;
}

}  // namespace

void FlatCollisions::Add(Collider& collider) { _entries.push_back({&collider}); }
void FlatCollisions::Remove(Collider& collider) {
  std::erase_if(_entries, [&](auto& entry) { return entry.collider == &collider; });
}

void FlatCollisions::Refresh() {
  constexpr Vector3 margin{1e-4f, 1e-4f, 1e-4f};  // rounding must not make flat things thinner than nothing
  for (auto& [collider, written, bounds] : _entries) {
    // A new version of the node or a changed shape alters the sum, and only then are the bounds
    // worked out again.
    const uint64_t stamp = uint64_t(collider->Owner().Version()) + collider->Changes();
    if (stamp == written) continue;
    written = stamp;
    bounds = collider->Owner().ToWorld(collider->LocalBounds());
    bounds.extents += margin;
  }
}

size_t FlatCollisions::Raycast(const Ray& ray, std::span<RayHit> hits, uint32_t layers, float length) {
  if (hits.empty()) return 0;
  Refresh();
  size_t count = 0;
  for (auto& entry : _entries) {
    if (!(layers >> entry.collider->Owner().Layer() & 1)) continue;
    if (auto distance = Intersect(ray, entry.bounds); !distance || *distance > length) continue;
    auto hit = entry.collider->Raycast(ray, length);
    if (!hit) continue;
    // A full list only takes what is nearer than its last hit.
    if (count == hits.size() && hits.back().distance <= hit->distance) continue;
    if (count < hits.size()) ++count;
    size_t place = count - 1;
    // Moves farther hits back to keep the order. With room for two and hits at 2 and 5, a new one
    // at 3 overwrites the 5.
    for (; place > 0 && hits[place - 1].distance > hit->distance; --place) hits[place] = hits[place - 1];
    hits[place] = *hit;
  }
  return count;
}

void FlatCollisions::Step() {
  std::swap(_contacts, _earlier);
  _contacts.clear();
  // Without any body the contacts stay empty, so one that is inside later counts as entering anew.
  if (std::ranges::none_of(_entries, [](auto& entry) { return entry.collider->isBody; })) return;
  Refresh();
  for (auto& trigger : _entries) {
    if (!trigger.collider->onEntered) continue;
    for (auto& body : _entries) {
      if (body.collider->isBody && &body != &trigger && Overlap(trigger.bounds, body.bounds)) {
        _contacts.push_back({trigger.collider, body.collider});
      }
    }
  }
  // Callbacks run only after the search, since they may add or remove entries, which would upset
  // the loops above.
  for (size_t i = 0; i < _contacts.size(); ++i) {  // what is called may destroy any of them
    const auto [trigger, body] = _contacts[i];
    const bool isOld = std::ranges::find(_earlier, _contacts[i]) != _earlier.end();
    if (!trigger || !body || isOld) continue;
    // The copy keeps the function alive while it runs, even if it destroys its trigger or replaces
    // onEntered.
    const auto onEntered = trigger->onEntered;
    onEntered(*body);
  }
}

}  // namespace Vaziza::Engine
