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

template <auto end>
Transform GetEnd(NavLink& link) { return {(link.*end).Get()}; }
template <auto end>
void SetEnd(NavLink& link, Transform node) { link.*end = node.node; }  // none: the point counts

const Bound navMeshLink = Bind<NavMeshLink, MonoBehaviourKind>("NavMeshLink")
    .Property<"activated", [](NavMeshLink& link) { return link.activated; }, &NavMeshLink::SetActivated>()
    .Field<"agentTypeID", &NavMeshLink::agentTypeID>()
    .Field<"area", &NavMeshLink::area>().Field<"autoUpdate", &NavMeshLink::autoUpdate>()
    .Field<"bidirectional", &NavMeshLink::bidirectional>().Field<"costModifier", &NavMeshLink::costModifier>()
    .Field<"startPoint", &NavMeshLink::startPoint>().Field<"endPoint", &NavMeshLink::endPoint>()
    .Field<"width", &NavMeshLink::width>()
    .Property<"startTransform", [](NavMeshLink& link) { return GetEnd<&NavLink::startTransform>(link); },
              [](NavMeshLink& link, Transform node) { SetEnd<&NavLink::startTransform>(link, node); }>()
    .Property<"endTransform", [](NavMeshLink& link) { return GetEnd<&NavLink::endTransform>(link); },
              [](NavMeshLink& link, Transform node) { SetEnd<&NavLink::endTransform>(link, node); }>()
    .Getter<"occupied", &NavMeshLink::IsOccupied>()
    .Method<"UpdateLink", &NavMeshLink::UpdateLink>()
    .Stored();

const Bound offMeshLink = Bind<OffMeshLink, BehaviourKind>("OffMeshLink")
    .Property<"activated", [](OffMeshLink& link) { return link.activated; }, &OffMeshLink::SetActivated>()
    .Field<"area", &OffMeshLink::area>()
    .Field<"autoUpdatePositions", &OffMeshLink::autoUpdate>().Field<"biDirectional", &OffMeshLink::bidirectional>()
    .Field<"costOverride", &OffMeshLink::costModifier>()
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

const Bound navMeshObstacle = Bind<Obstacle, BehaviourKind>("NavMeshObstacle")
    .Field<"center", &Obstacle::center>().Field<"size", &Obstacle::size>()
    .Field<"radius", &Obstacle::radius>().Field<"height", &Obstacle::height>().Field<"velocity", &Obstacle::velocity>()
    .Field<"carving", &Obstacle::carving>().Field<"carveOnlyStationary", &Obstacle::carveOnlyStationary>()
    .Field<"carvingMoveThreshold", &Obstacle::carvingMoveThreshold>()
    .Field<"carvingTimeToStationary", &Obstacle::carvingTimeToStationary>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
