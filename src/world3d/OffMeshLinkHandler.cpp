/*
 * Fills a link's move type and its two multipliers from the component's fields, after the base
 * class has read its own.
 */
#include "world3d/OffMeshLinkHandler.h"

#include "engine/scene/ComponentClass.h"

namespace Vaziza {

COMPONENT_CLASS(OffMeshLinkHandler);

void OffMeshLinkHandler::ReadFields(Engine::ComponentFields& fields) {
  Component::ReadFields(fields);
  FIELDS(_moveType, _speedMultiplier, _heightMultiplier);
}

}  // namespace Vaziza
