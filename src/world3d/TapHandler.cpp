/*
 * Reads the fields of tap handlers, finds their nearest anchor, and follows a link when the
 * handler on the same node is performed.
 */
#include "world3d/TapHandler.h"

#include "engine/scene/ComponentClass.h"
#include "scripting/ScriptWorld.h"
#include "world3d/WorldLinks.h"
#include "world3d/characters/Anchor.h"

namespace Vaziza {

COMPONENT_CLASS(TapHandler);
COMPONENT_CLASS(DeepLinkExecutor);
COMPONENT_CLASS(SpawnPoint);

void TapHandler::ReadFields(Engine::ComponentFields& fields) {
  WorldBehaviour::ReadFields(fields);
  FIELDS(_checkDistance, _distance, _moveTo, _moveTarget);
}

Anchor* TapHandler::GetClosestAnchor(Vector3 position) const {
  Anchor* closest = nullptr;
  float shortest = std::numeric_limits<float>::max();
  for (auto& anchor : _anchors) {
    // Entries whose handle has become empty are passed over, not removed.
    if (!anchor) continue;
    const float distance = Length(anchor->Owner().Position() - position);
    // Of equally near ones the first stays: at distances 2, 1 and 1 the second is returned. An
    // anchor at a distance of NaN would pass here.
    if (distance >= shortest) continue;
    shortest = distance;
    closest = anchor.Get();
  }
  return closest;
}

void TapHandler::UnregisterAnchor(Anchor& anchor) {
  const auto found = std::ranges::find_if(_anchors, [&](auto& one) { return one.Get() == &anchor; });
  // Takes out one entry only, so an anchor that was registered twice is still there once.
  if (found != _anchors.end()) _anchors.erase(found);
}

void DeepLinkExecutor::ReadFields(Engine::ComponentFields& fields) {
  WorldBehaviour::ReadFields(fields);
  FIELDS(_url);
}

void DeepLinkExecutor::WorldOnEnable() {
  // Without a tap handler when this is enabled, nothing listens, even if one is added later.
  auto* handler = Owner().Get<TapHandler>();
  if (!handler) return;
  _listening = handler->Tapped.Add([this](auto&) { if (auto* world = World()) FollowLinkFromWorld(*world, _url); });
}

}  // namespace Vaziza
