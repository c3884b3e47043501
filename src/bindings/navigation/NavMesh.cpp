/*
 * Lets scripts query and configure the navigation of the world they run in, and binds the hit,
 * path and path status types those queries use. Each call looks up the world's NavigationWorld
 * through Navigation(), so no world is kept here between calls. Queries that find a point pass
 * through Answer, which returns a found flag with the hit and moves its position by the world's
 * virtual offset. Area masks arrive as signed numbers and become unsigned bits, so allAreas, -1,
 * has every bit set.
 */
#include "bindings/navigation/NavMesh.h"

#include "scripting/Turn.h"

namespace Vaziza::Engine {
ENUM_NAMES(NavMeshPathStatus, PathComplete, PathInvalid, PathPartial)
}

namespace Vaziza::Lua {

namespace {

using Engine::NavigationWorld;
using Engine::NavMeshHit;
using Engine::NavMeshPath;

struct NavMeshKind;  // "NavMesh": no object, only what belongs to the type

// Lives as a part of the script world, so setting onPreUpdate again replaces the earlier function
// and connection.
struct BeforeUpdate {  // one function for each world
  Fn<void()> call;
  Connection connection;
};

template <auto field>
auto Get() { return Navigation().*field; }
template <auto field, class V>
void Set(V value) { Navigation().*field = value; }

// Gives the area's index in the full list, or -1 if there is none. An empty name never matches,
// because unused places in the list hold empty names.
int FindArea(const std::string& name) {
  auto& names = Navigation().areaNames;
  auto found = std::ranges::find(names, name);
  return name.empty() || found == names.end() ? -1 : int(found - names.begin());
}

const Bound navMesh = Bind<NavMeshKind>("NavMesh")
    .Constant<"allAreas", -1>()
    .StaticProperty<"avoidancePredictionTime", &Get<&NavigationWorld::avoidancePredictionTime>,
                    &Set<&NavigationWorld::avoidancePredictionTime, float>>()
    .StaticProperty<"pathfindingIterationsPerFrame", &Get<&NavigationWorld::pathfindingIterationsPerFrame>,
                    &Set<&NavigationWorld::pathfindingIterationsPerFrame, int>>()
    .StaticProperty<"onPreUpdate", []() -> OrNil<bool> { throw Error("'onPreUpdate' can be set, but not read"); },
                    [](Fn<void()> call) {
      auto& world = ScriptWorld::Here();
      auto& before = world.Part<BeforeUpdate>();
      before.call = call;
      // The world is captured here, when the function is set. Each update first asks whether that
      // world's turn is over and then skips the call; an empty function leaves a default
      // Connection instead.
      before.connection = call ? Navigation().beforeUpdate.Add([call, &world] {
        if (!Turn::IsOver(&world)) call();
      }) : Connection();
    }>()

    .Static<"SamplePosition", [](WorldPosition from, float distance, int areas) {
      return Answer(Navigation().Sample(from, distance, uint32_t(areas)));
    }>()
    .Static<"Raycast", [](WorldPosition from, WorldPosition to, int areas) {
      const auto hit = Navigation().Trace(from, to, uint32_t(areas));
      // The hit goes back even when the flag is false, so scripts must check the flag first.
      return Answer(hit.hit, hit);
    }>()
    .Static<"FindClosestEdge", [](WorldPosition from, int areas) {
      return Answer(Navigation().FindClosestEdge(from, uint32_t(areas)));
    }>()
    .Static<"CalculatePath", [](Vector3 from, Vector3 to, int areas, NavMeshPath& path) {
      // The script's path is overwritten even when the search fails, and its earlier corners are
      // gone. A partial path counts as success.
      path = Navigation().FindPath(from, to, uint32_t(areas));
      return path.status != Engine::NavMeshPathStatus::PathInvalid;
    }>()

    .Static<"GetAreaCost", [](int area) { return Navigation().AreaCost(area); }>()
    .Static<"SetAreaCost", [](int area, float cost) { Navigation().SetAreaCost(area, cost); }>()
    .Static<"GetAreaFromName", &FindArea>()
    .Static<"GetAreaNames", [] {
      std::vector<std::string> names;
      // Leaves out the unnamed areas, so a place in this list isn't an area number: from "A", "",
      // "B" come "A" and "B", yet FindArea gives 2 for "B".
      std::ranges::copy_if(Navigation().areaNames, std::back_inserter(names), std::not_fn(&std::string::empty));
      return names;
    }>()
    .Static<"GetSettingsCount", [] { return int(Navigation().agentTypes.size()); }>()
    .Static<"GetSettingsNameFromID", [](int id) {
      auto found = std::ranges::find(Navigation().agentTypes, id, &Engine::NavAgentType::id);
      // An unknown id gives an empty name and no error.
      return found == Navigation().agentTypes.end() ? std::string() : found->name;
    }>()
    .Static<"RemoveSettings", [](int id) {
      auto& types = Navigation().agentTypes;
      if (types.size() > 1) std::erase_if(types, [&](auto& type) { return type.id == id && types.size() > 1; });
    }>()
    .Static<"RemoveAllNavMeshData", [] { Navigation().RemoveAll(); }>();

const Bound navMeshHit = Bind<NavMeshHit>("NavMeshHit")
    .Field<"position", &NavMeshHit::position>().Field<"normal", &NavMeshHit::normal>()
    .Field<"distance", &NavMeshHit::distance>().Field<"mask", &NavMeshHit::mask>()
    .Property<"hit", [](NavMeshHit hit) { return hit.hit != 0; },
              [](NavMeshHit& hit, bool isHit) { hit.hit = isHit; }>()
    .Text<[](NavMeshHit) { return "Vaziza.NavMeshHit"; }>();

const Bound navMeshPath = Bind<NavMeshPath>("NavMeshPath")
    .New<[] { return std::make_shared<NavMeshPath>(); }>()
    .Getter<"corners", [](NavMeshPath& path) {
      // Builds a new list and converts each corner to a world position; changing the list leaves
      // the path as it was.
      return std::vector<WorldPosition>(path.corners.begin(), path.corners.end());
    }>()
    .Getter<"status", &NavMeshPath::status>()
    .Method<"ClearCorners", [](NavMeshPath& path) { path = {}; }>()
    .Text<[](NavMeshPath&) { return "Vaziza.NavMeshPath"; }>();

const Bound status = BindEnum<Engine::NavMeshPathStatus>("NavMeshPathStatus");

}  // namespace

}  // namespace Vaziza::Lua
