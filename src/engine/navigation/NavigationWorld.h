#pragma once
#include "base/Event.h"
#include "engine/Handle.h"
#include "engine/scene/Pose.h"

namespace Vaziza::Engine {

class NavMeshAgent;
class NavLink;
class NavMeshObstacle;
class NavMeshSurface;
struct NavGround;
struct Voxels;

// A point of the ground on which one can walk. Scripts get it as it lies here.
struct NavMeshHit {
  Vector3 position{}, normal{};  // of an edge: out of the wall
  float distance = 0;            // from where the search began
  int32_t mask = 0;              // the area there, as a bit
  int32_t hit = 0;               // whether anything was found, or stood in the way
};
static_assert(sizeof(NavMeshHit) == 36);

enum class NavMeshPathStatus { PathComplete = 0, PathPartial = 1, PathInvalid = 2 };  // scripts know the numbers

struct NavMeshPath {
  std::vector<Vector3> corners{};  // from start to end
  NavMeshPathStatus status = NavMeshPathStatus::PathInvalid;
  std::map<size_t, Handle<NavLink>> links{};  // that lead from a corner to the next one
  float Length() const;
};

// Who walks: a world has a mesh of its own for each size.
struct NavAgentType {
  int id = 0;
  std::string name = "Humanoid";
  float radius = 0.5f, height = 2;
  float stepHeight = 0.4f, maxSlope = 45;
  float dropHeight = 0, jumpDistance = 0;  // for scripts; ways down and across are links of their own
};

struct NavBuildSettings {
  NavAgentType agent{};
  float voxelSize = 0;      // 0: a third of the radius
  int tileSize = 0;         // in voxels; 0: 256
  float minRegionArea = 2;  // smaller pieces of ground are left out
};

// Triangles in the world, of which one can walk on those whose front looks up.
struct NavGeometry {
  std::vector<Vector3> corners{};
  std::vector<int> indices{};
};

// Where one can walk in a scene, and how one gets there.
//
//   auto& navigation = scene.Navigation();
//   if (auto ground = navigation.Sample(tapped, 2)) agent.SetPath(navigation.FindPath(here, ground->position));
//
// The ground comes from surfaces (NavMeshSurface.h), the connections between its parts from links, and agents are moved
// once a frame, before the components are updated. Areas are bits of a mask, 32 of them.
class NavigationWorld {
 public:
  static constexpr uint32_t AllAreas = ~0u;
  static constexpr int Walkable = 0, NotWalkable = 1, Jump = 2;

  NavigationWorld();
  ~NavigationWorld();

  // The nearest point of the ground within a radius.
  std::optional<NavMeshHit> Sample(Vector3 near, float radius, uint32_t areas = AllAreas, int agentType = 0) const;
  // Ends as near as one can get if the target is out of reach. Both ends are looked for within a few metres.
  NavMeshPath FindPath(Vector3 from, Vector3 to, uint32_t areas = AllAreas, int agentType = 0) const;
  // Straight over the ground: `hit` says that something stands in the way, and the position where it does.
  NavMeshHit Trace(Vector3 from, Vector3 to, uint32_t areas = AllAreas, int agentType = 0) const;
  std::optional<NavMeshHit> FindClosestEdge(Vector3 from, uint32_t areas = AllAreas, int agentType = 0) const;

  std::vector<NavAgentType> agentTypes{{}};  // the first one is for whoever has an unknown one
  const NavAgentType& AgentType(int id) const;
  std::array<std::string, 32> areaNames{"Walkable", "Not Walkable", "Jump"};
  float AreaCost(int area) const;  // how much longer a metre feels there
  void SetAreaCost(int area, float cost);

  void RemoveAll();             // all ground, of all surfaces
  void Update(float seconds);   // moves agents, and builds anew where obstacles and links have changed
  Event<> beforeUpdate;
  float avoidancePredictionTime = 2;
  int pathfindingIterationsPerFrame = 100;

  std::span<NavMeshSurface* const> Surfaces() const { return _surfaces; }  // the active ones
  uint32_t Version() const;  // another number once the ground has changed

 private:
  friend class NavMeshAgent;
  friend class NavLink;
  friend class NavMeshObstacle;
  friend class NavMeshSurface;
  // All ground for one type of agent shares it; none if there is no other ground than this.
  const Voxels* GridOf(int agentType, const NavGround* but) const;
  struct State;
  std::unique_ptr<State> _state;
  std::vector<NavMeshSurface*> _surfaces;
};

}  // namespace Vaziza::Engine
