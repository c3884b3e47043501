/*
 * Gathers the triangles from which the ground of a surface is made, and the settings for it.
 * Collect takes either the surface's own mesh or whatever colliders or renderers below a root node
 * pass its filter. A Collector turns them into one list of corners in world space and one of
 * indices, three for each triangle.
 */
#include "engine/navigation/NavMeshSurface.h"

#include "engine/navigation/NavGround.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/navigation/NavMeshObstacle.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Collider.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/MeshFilter.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(NavMeshSurface);
COMPONENT_CLASS(NavMeshModifier);

void NavMeshSurface::ReadFields(ComponentFields& fields) {
  Behaviour::ReadFields(fields);
  FIELDS(agentTypeID, collectObjects, useGeometry, center, size, layerMask, defaultArea, minRegionArea, overrideTileSize,
         overrideVoxelSize, tileSize, voxelSize, buildHeightMesh, ignoreNavMeshAgent, ignoreNavMeshObstacle, mesh);
}

NavBuildSettings NavMeshSurface::BuildSettings() const {
  NavBuildSettings settings{.agent = Owner().GetScene().Navigation().AgentType(agentTypeID)};
  // Sizes of the surface count if their switch is on; otherwise those of the settings stay. The
  // smallest region is taken from the surface in either case.
  if (overrideTileSize) settings.tileSize = tileSize;
  if (overrideVoxelSize) settings.voxelSize = voxelSize;
  settings.minRegionArea = minRegionArea;
  return settings;
}

namespace {

// Appends shape after shape. Indices of a shape count from its own first corner, so each Add
// shifts them by the corners already there: after one box, index 2 of a mesh becomes 10.
class Collector {
 public:
  NavGeometry geometry;

  void Add(const Mesh& mesh, const Matrix4x4& toWorld) {
    const auto first = int(geometry.corners.size());
    constexpr uint32_t most = 4'000'000;
    constexpr size_t mostIndices = 40'000'000;  // ground of so many would be too large
    // Checked before a mesh is added, so one may still go past the limit. As it brings at most 4
    // million corners itself, meshes end below 8 million, which an int holds easily.
    if (geometry.corners.size() >= most || geometry.indices.size() >= mostIndices) return;
    // Corners above the highest index are left out; unused ones below it are copied, or the
    // indices would no longer fit. A mesh without indices gets the limit here and is skipped by
    // the next line.
    const uint32_t last = mesh.Indices().empty() ? most : std::ranges::max(mesh.Indices());
    if (last >= most) return;
    for (uint32_t i = 0; i <= last; ++i) AddCorner(toWorld.MultiplyPoint3x4(mesh.PositionOf(i)));
    for (auto index : mesh.Indices()) geometry.indices.push_back(first + int(index));
  }
  void Add(const Bounds& box, const Matrix4x4& toWorld) {
    const auto first = int(geometry.corners.size());
    // The bits of i choose the side on x, y and z: 5 is +x, -y, +z.
    for (int i = 0; i < 8; ++i) {
      const auto e = box.extents;
      AddCorner(
          toWorld.MultiplyPoint3x4(box.center + Vector3{i & 1 ? e.x : -e.x, i & 2 ? e.y : -e.y, i & 4 ? e.z : -e.z}));
    }
    // Twelve triangles, wound so that (b - a) x (c - a) points out of the box. 2, 6, 3 on the top
    // gives +y; turned round, it would face down, and Recast wouldn't take it for walkable.
    constexpr int sides[] = {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                             2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5};
    for (int corner : sides) geometry.indices.push_back(first + corner);
  }
  void Add(const Collider& collider) {
    const auto shape = collider.GetShape();
    auto* mesh = std::get_if<MeshShape>(&shape);
    // Any shape but a mesh becomes the box around it, so a sphere has a flat top here.
    if (!mesh) return Add(collider.LocalBounds(), collider.Owner().LocalToWorld());
    if (mesh->mesh) Add(*mesh->mesh, collider.Owner().LocalToWorld());
  }

 private:
  void AddCorner(Vector3 corner) {
    // A corner that isn't finite moves to the origin instead of being dropped, which would shift
    // all indices after it.
    geometry.corners.push_back(std::isfinite(Dot(corner, corner)) ? corner : Vector3());
  }
};

}  // namespace

NavGeometry NavMeshSurface::Collect() const {
  Collector collector;
  // With a mesh of its own, the surface looks at nothing else: layers, volume and the other
  // filters don't apply.
  if (mesh) {
    collector.Add(*mesh, Owner().LocalToWorld());
    // A member of a local object isn't moved by itself on return; without this, both lists would
    // be copied.
    return std::move(collector.geometry);
  }
  const Bounds volume =
      Owner().ToWorld(Bounds{center, {std::abs(size.x) / 2, std::abs(size.y) / 2, std::abs(size.z) / 2}});
  const auto isWanted = [&](const Component& component, const Bounds& bounds) {
    const auto& node = component.Owner();
    // The mask with 31 keeps the shift within 32 bits. Layer 3 asks for bit 3, the value 8.
    if (!(layerMask >> (node.Layer() & 31) & 1)) return false;
    if (bounds.Max().y < -Farthest) return false;  // it has fallen for minutes
    // What falls goes far, though damping may hold it at some 5 m/s: all ground would be seen as coarsely as what
    // reaches there.
    if (const auto* body = node.GetAbove<Rigidbody>(); body && !body->isKinematic && body->LinearVelocity().y < -4)
      return false;
    if (ignoreNavMeshAgent && node.GetAbove<NavMeshAgent>()) return false;
    if (ignoreNavMeshObstacle && node.GetAbove<NavMeshObstacle>()) return false;
    if (collectObjects == Objects::Marked) return node.GetAbove<NavMeshModifier>() != nullptr;
    if (collectObjects != Objects::Volume) return true;
    const auto low = volume.Min(), high = volume.Max(), min = bounds.Min(), max = bounds.Max();
    // Boxes overlap if they do so on all three axes; touching is enough.
    return min.x <= high.x && max.x >= low.x && min.y <= high.y && max.y >= low.y && min.z <= high.z && max.z >= low.z;
  };
  const Node& root = collectObjects == Objects::Children ? Owner() : Owner().GetScene().Root();
  if (useGeometry == Geometry::Colliders) {
    root.ForEachBelow<Collider>([&](Collider& collider) {
      if (!collider.isTrigger && isWanted(collider, collider.WorldBounds())) collector.Add(collider);
    });
  } else {
    root.ForEachBelow<MeshRenderer>([&](MeshRenderer& renderer) {
      if (!isWanted(renderer, renderer.WorldBounds())) return;
      const auto* filter = renderer.Owner().Get<MeshFilter>();
      Ref<const Mesh> shown = renderer.GetMesh();  // whose copy is kept
      if (filter && filter->GetMesh()) shown = filter->GetMesh()->MakeSolid();
      if (shown && !shown->Indices().empty()) collector.Add(*shown, renderer.Owner().LocalToWorld());
    });
  }
  return std::move(collector.geometry);
}

}  // namespace Vaziza::Engine
