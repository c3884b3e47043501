/*
 * Lets a place for one character be found through the entity that it belongs to: it joins a tap
 * handler above it on start and on a change of room, and TryGetAnchor later asks that handler by
 * index.
 */
#include "world2d/Anchor2D.h"

#include "world2d/AnchorTapHandler.h"
#include "world2d/furniture/FurnitureState.h"

namespace Vaziza::VirtualWorld {

void Anchor2D::Bind(const FurnitureAnchor& anchor) {
  _avatarAnimation = anchor.AvatarState;
  _index = anchor.Index;
  _isSit = anchor.AvatarState.starts_with("sit");
  _isLegacy = true;
}

// If no parent is tappable, the climb ends at the topmost one, and the handler goes there.
void Anchor2D::UpdateHandler() {
  auto* host = Parent();
  if (!host) return;
  while (!host->Owner().Get<ITappable>() && host->Parent()) host = host->Parent();
  auto& handler = host->Owner().GetOrAdd<AnchorTapHandler>();
  if (_tapHandler) _tapHandler->RemoveAnchor(*this);
  _tapHandler = &handler;
  handler.AddAnchor(*this);
}

Anchor2D* TryGetAnchor(const EntityCollection& entities, ObjectId id, int index) {
  auto* entity = entities.TryGet(id);
  auto* handler = entity ? entity->Owner().GetAbove<AnchorTapHandler>() : nullptr;
  return handler ? handler->TryGetAnchor(index) : nullptr;
}

}  // namespace Vaziza::VirtualWorld
