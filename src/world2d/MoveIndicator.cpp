/*
 * Hides a sign once the local user's avatar enters the collider on the same node; other avatars
 * leave it as it is.
 */
#include "world2d/MoveIndicator.h"

#include "engine/scene/Collider.h"
#include "engine/scene/ComponentClass.h"
#include "world2d/characters/Avatar2D.h"

namespace Vaziza::VirtualWorld {

COMPONENT_CLASS(MoveIndicator);

void MoveIndicator::ReadFields(Engine::ComponentFields& fields) {
  Component::ReadFields(fields);
  FIELDS(_root);
}

void MoveIndicator::OnStart() {
  auto* place = Owner().Get<Engine::Collider>();
  if (!place) return;
  // The handle lets the callback notice when the indicator has gone before the collider.
  place->onEntered = [self = Engine::Handle(this)](Engine::Collider& body) {
    const auto* avatar = body.Owner().GetAbove<Avatar2D>();
    if (self && avatar && avatar->IsLocal()) (self->_root ? *self->_root : self->Owner()).SetActive(false);
  };
}

}  // namespace Vaziza::VirtualWorld
