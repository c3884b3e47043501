/*
 * Lets scripts set up navigation surfaces and build their meshes. Building takes one of two ways
 * depending on the API version of the script's world, and the older way briefly replaces the
 * world's list of agent types. The other members read and write the surface directly, apart from
 * the layer mask, which is converted to and from LayerMask.
 */
#include "engine/navigation/NavMeshSurface.h"

#include "bindings/navigation/NavMesh.h"

namespace Vaziza::Lua {

namespace {

using Surface = Engine::NavMeshSurface;

// Older worlds don't know that agents have sizes of their own.
void Build(Surface& surface) {
  if (ScriptWorld::Here().IsAPIVersionOrLater({1, 62, 0})) {
    surface.BuildNavMesh();
    return;
  }
  // A reference to the world's own list, so the build sees the replacement.
  auto& types = Navigation().agentTypes;
  // Leaves a single type that has the surface's id and default values for the rest.
  auto kept = std::exchange(types, {{.id = surface.agentTypeID}});
  // An exception that got past this line would skip the restore and leave the world with one agent
  // type, so the build runs inside Guarded.
  Guarded([&] { surface.BuildNavMesh(); });
  types = std::move(kept);
}

const Bound navMeshSurface = Bind<Surface, MonoBehaviourKind>("NavMeshSurface")
    .StaticProperty<"activeSurfaces", [] {
      auto surfaces = Navigation().Surfaces();
      return std::vector<Surface*>(surfaces.begin(), surfaces.end());
    }>()
    .Field<"agentTypeID", &Surface::agentTypeID>().Field<"defaultArea", &Surface::defaultArea>()
    .Field<"center", &Surface::center>().Field<"size", &Surface::size>()
    .Field<"buildHeightMesh", &Surface::buildHeightMesh>().Field<"minRegionArea", &Surface::minRegionArea>()
    .Field<"ignoreNavMeshAgent", &Surface::ignoreNavMeshAgent>()
    .Field<"ignoreNavMeshObstacle", &Surface::ignoreNavMeshObstacle>()
    .Field<"overrideTileSize", &Surface::overrideTileSize>().Field<"tileSize", &Surface::tileSize>()
    .Field<"overrideVoxelSize", &Surface::overrideVoxelSize>().Field<"voxelSize", &Surface::voxelSize>()
    .Property<"layerMask", [](Surface& surface) { return LayerMask{int(surface.layerMask)}; },
              [](Surface& surface, LayerMask layers) { surface.layerMask = uint32_t(layers.value); }>()
    .Method<"BuildNavMesh", &Build>()
    .Method<"AddData", &Surface::AddData>().Method<"RemoveData", &Surface::RemoveData>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
