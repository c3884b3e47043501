/*
 * Tells where the ends of a link are in the world, and reads the fields of both kinds of link into
 * the same members.
 */
#include "engine/navigation/NavMeshLink.h"

#include "engine/scene/ComponentClass.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(NavMeshLink);
COMPONENT_CLASS(OffMeshLink);

// A node given for an end goes before the point, which is in the space of the link's own node.
Vector3 NavLink::Start() const { return startTransform ? startTransform->Position() : Owner().ToWorld(startPoint); }
Vector3 NavLink::End() const { return endTransform ? endTransform->Position() : Owner().ToWorld(endPoint); }

void NavMeshLink::ReadFields(ComponentFields& fields) {
  NavLink::ReadFields(fields);
  FIELDS(startPoint, endPoint, startTransform, endTransform, width, costModifier, area, agentTypeID, bidirectional,
         autoUpdate, activated);
}

void OffMeshLink::ReadFields(ComponentFields& fields) {
  NavLink::ReadFields(fields);
  // Names and members are paired by their order, so both lists must change together.
  fields.Read("start, end, biDirectional, costOverride, area, autoUpdatePositions, activated", startTransform,
              endTransform, bidirectional, costModifier, area, autoUpdate, activated);
}

}  // namespace Vaziza::Engine
