#pragma once
#include "base/EnumNames.h"
#include "engine/graphics/Mesh.h"
#include "engine/navigation/NavigationWorld.h"
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

struct NavGround;  // what a surface has built

// Where one can walk: found from the things in a scene when somebody asks for it, within that call.
class NavMeshSurface final : public Behaviour {
 public:
  enum class Objects { All = 0, Volume = 1, Children = 2, Marked = 3 };
  enum class Geometry { Renderers = 0, Colliders = 1 };

  int agentTypeID = 0;
  Objects collectObjects = Objects::All;
  Geometry useGeometry = Geometry::Renderers;
  Vector3 center{0, 2, 0}, size{10, 10, 10};  // of the volume
  uint32_t layerMask = ~0u;
  int defaultArea = NavigationWorld::Walkable;
  float minRegionArea = 2;
  bool overrideTileSize = false, overrideVoxelSize = false;
  int tileSize = 256;
  float voxelSize = 1 / 6.0f;
  bool buildHeightMesh = false, ignoreNavMeshAgent = true, ignoreNavMeshObstacle = true;
  Ref<const Mesh> mesh{};  // instead of all of these: the ground itself, with its copy kept

  NavBuildSettings BuildSettings() const;  // from the agent types of the scene, and what is overridden here
  bool BuildNavMesh();                     // false: nothing came of it, and the ground stays as it was
  void AddData();                          // what was built counts from now on
  void RemoveData();
  bool HasData() const { return _ground != nullptr; }

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void ReadFields(ComponentFields& fields) override;

 private:
  friend class NavigationWorld;
  NavGeometry Collect() const;
  std::shared_ptr<NavGround> _ground;
};
ENUM_NAMES(NavMeshSurface::Objects, All, Volume, Children, Marked)
ENUM_NAMES(NavMeshSurface::Geometry, Renderers, Colliders)

// Marks its node, and all below it, for surfaces that collect only what is marked.
class NavMeshModifier final : public Behaviour {};

}  // namespace Vaziza::Engine
