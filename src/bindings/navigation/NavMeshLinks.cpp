/*
 * Binds the two kinds of navigation links, the off-mesh link handler and the obstacle for scripts.
 * Both links share the fields of NavLink, so the small templates at the top serve them both and
 * take the member to work on as a template argument. Changing a rule such as area or width writes
 * the field and refreshes the link in the same call. Changing an end only stores it, and scripts
 * have UpdateLink or UpdatePositions to call afterwards. The handler can only be read, and the
 * obstacle's fields are written directly.
 */
#include "engine/navigation/NavMeshLink.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "scripting/Binding.h"
#include "world3d/OffMeshLinkHandler.h"

namespace Vaziza::Lua {

namespace {

using Engine::NavLink;
using Engine::NavMeshLink;
using Engine::OffMeshLink;
using Obstacle = Engine::NavMeshObstacle;

// Who may cross it, and at what cost, holds at once.
template <class Link, auto rule>
void Set(Link& link, std::decay_t<decltype(link.*rule)> value) {
  // The field must be written before the refresh, or the link would be refreshed with the old
  // value. The value's type is taken from the field, so a new rule needs only its member pointer.
  link.*rule = value;
  link.Refresh();
}

// Wraps the node the link holds for this end in a Transform; the member pointer chooses between
// start and end.
template <auto end>
Transform GetEnd(NavLink& link) { return {(link.*end).Get()}; }
template <auto end>
void SetEnd(NavLink& link, Transform node) { link.*end = node.node; }  // none: the point counts

// The rules are fields of the NavLink base, but Set is given the bound class as well, so that the
// setter's first parameter has the type the binding works with. Use Set for any further rule; a
// plain Field would store the value without a refresh. The lambdas around GetEnd and SetEnd serve
// the same purpose for the ends, as those take the base class.
const Bound navMeshLink = Bind<NavMeshLink, MonoBehaviourKind>("NavMeshLink")
    .Property<"activated", [](NavMeshLink& link) { return link.activated; }, &NavMeshLink::SetActivated>()
    .Property<"agentTypeID", &NavMeshLink::agentTypeID, &Set<NavMeshLink, &NavLink::agentTypeID>>()
    .Property<"area", &NavMeshLink::area, &Set<NavMeshLink, &NavLink::area>>()
    .Property<"bidirectional", &NavMeshLink::bidirectional, &Set<NavMeshLink, &NavLink::bidirectional>>()
    .Property<"costModifier", &NavMeshLink::costModifier, &Set<NavMeshLink, &NavLink::costModifier>>()
    .Property<"width", &NavMeshLink::width, &Set<NavMeshLink, &NavLink::width>>()
    .Field<"autoUpdate", &NavMeshLink::autoUpdate>()
    .Field<"startPoint", &NavMeshLink::startPoint>().Field<"endPoint", &NavMeshLink::endPoint>()
    .Property<"startTransform", [](NavMeshLink& link) { return GetEnd<&NavLink::startTransform>(link); },
              [](NavMeshLink& link, Transform node) { SetEnd<&NavLink::startTransform>(link, node); }>()
    .Property<"endTransform", [](NavMeshLink& link) { return GetEnd<&NavLink::endTransform>(link); },
              [](NavMeshLink& link, Transform node) { SetEnd<&NavLink::endTransform>(link, node); }>()
    .Getter<"occupied", &NavMeshLink::IsOccupied>()
    .Method<"UpdateLink", &NavMeshLink::UpdateLink>()
    .Stored();

// Offers the same link data under other script names: costOverride is the costModifier field,
// autoUpdatePositions is autoUpdate, and UpdatePositions calls UpdateLink. A change to the shared
// templates therefore affects both kinds of link.
const Bound offMeshLink = Bind<OffMeshLink, BehaviourKind>("OffMeshLink")
    .Property<"activated", [](OffMeshLink& link) { return link.activated; }, &OffMeshLink::SetActivated>()
    .Property<"area", &OffMeshLink::area, &Set<OffMeshLink, &NavLink::area>>()
    .Property<"biDirectional", &OffMeshLink::bidirectional, &Set<OffMeshLink, &NavLink::bidirectional>>()
    .Property<"costOverride", &OffMeshLink::costModifier, &Set<OffMeshLink, &NavLink::costModifier>>()
    .Field<"autoUpdatePositions", &OffMeshLink::autoUpdate>()
    .Property<"startTransform", [](OffMeshLink& link) { return GetEnd<&NavLink::startTransform>(link); },
              [](OffMeshLink& link, Transform node) { SetEnd<&NavLink::startTransform>(link, node); }>()
    .Property<"endTransform", [](OffMeshLink& link) { return GetEnd<&NavLink::endTransform>(link); },
              [](OffMeshLink& link, Transform node) { SetEnd<&NavLink::endTransform>(link, node); }>()
    .Getter<"occupied", &OffMeshLink::IsOccupied>()
    .Method<"UpdatePositions", &OffMeshLink::UpdateLink>()
    .Stored();

const Bound offMeshLinkHandler = Bind<OffMeshLinkHandler, MonoBehaviourKind>("OffMeshLinkHandler")
    .Getter<"speedMultiplier", &OffMeshLinkHandler::SpeedMultiplier>()
    .Getter<"heightMultiplier", &OffMeshLinkHandler::HeightMultiplier>();

// Plain fields throughout: a write from a script stores the value and calls nothing else on the
// obstacle.
const Bound navMeshObstacle = Bind<Obstacle, BehaviourKind>("NavMeshObstacle")
    .Field<"center", &Obstacle::center>().Field<"size", &Obstacle::size>()
    .Field<"radius", &Obstacle::radius>().Field<"height", &Obstacle::height>().Field<"velocity", &Obstacle::velocity>()
    .Field<"carving", &Obstacle::carving>().Field<"carveOnlyStationary", &Obstacle::carveOnlyStationary>()
    .Field<"carvingMoveThreshold", &Obstacle::carvingMoveThreshold>()
    .Field<"carvingTimeToStationary", &Obstacle::carvingTimeToStationary>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
