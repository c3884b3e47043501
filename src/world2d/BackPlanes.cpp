/*
 * Builds the surfaces that rays meet on a room's walls and floor, and draws a grid on them. Each
 * surface is a child node with a collider, and the visible grid hangs below it as a node of its
 * own. Clear destroys the nodes listed so far. Create only adds to that list, so Clear has to come
 * first when a room is laid out anew.
 */
#include "world2d/BackPlanes.h"

#include "engine/graphics/Material.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Renderer.h"
#include "world2d/furniture/RoomLayout.h"

namespace Vaziza::VirtualWorld {

namespace {

using Corners = std::vector<Engine::MeshVertex>;

// Takes corners in fours, in order round each rectangle, and cuts it in two along the diagonal
// from the first corner to the third.
Ref<Engine::Mesh> MakeMesh(const Corners& corners) {
  std::vector<uint16_t> indices;
  for (size_t first = 0; first < corners.size(); first += 4) {
    for (int corner : {0, 1, 2, 0, 2, 3}) indices.push_back(uint16_t(first + corner));
  }
  return Engine::Mesh::Create(corners, indices, Engine::CpuCopy::Keep);
}

// Texture coordinates are lengths in world units: a wall three long and two high gets 3 by 2. They
// stay positive when up points down, as it does for the hidden planes.
Ref<Engine::Mesh> Rectangle(Vector3 right, Vector3 up) {
  const Vector2 size{Length(right), Length(up)};
  return MakeMesh({{{}, {}}, {up, {0, size.y}}, {up + right, size}, {right, {size.x, 0}}});
}

}  // namespace

void BackPlanes::Create(const RoomLayout& layout, int wallHeight, float builtHeight) {
  AddWalls(layout, true, wallHeight, builtHeight);
  AddWalls(layout, false, wallHeight, builtHeight);
  AddFloor(layout);
}

void BackPlanes::Clear() {
  // The list is emptied before anything is destroyed, and nodes that have already gone are passed
  // over.
  for (auto& plane : std::exchange(_planes, {})) {
    if (plane) plane->Destroy();
  }
}

// One for each straight run of wall tiles, and another one below it: a thing that is dragged there still has its wall.
void BackPlanes::AddWalls(const RoomLayout& layout, bool isAlongX, int height, float builtHeight) {
  const Vector2Int size = layout.Size();
  const int length = isAlongX ? size.x : size.y, lines = isAlongX ? size.y : size.x;
  const Vector3 along = isAlongX ? Vector3{1, 0, 0} : Vector3{0, 0, 1}, up{0, float(height), 0};
  for (int line = 0; line < lines; ++line) {
    auto isWall = [&](int place) {
      return isAlongX ? layout.IsWallX(place, line) : layout.IsWallZ(line, place);
    };
    for (int first = 0; first < length; ++first) {
      int end = first;
      while (end < length && isWall(end)) ++end;
      if (end == first) continue;
      const Vector3 origin = along * float(first) + (isAlongX ? Vector3{0, 0, 1} : Vector3{1, 0, 0}) * float(line + 1);
      const Vector3 run = along * float(end - first);
      const auto mesh = Rectangle(run, up);
      auto& wall = AddPlane(isAlongX ? "wall_x" : "wall_z", origin, mesh);
      Draw(wall, mesh, WallOrder, 0.1f);
      if (builtHeight > 0) Draw(wall, Rectangle(run, {0, builtHeight, 0}), WallOrder, 0.6f);
      AddPlane(isAlongX ? "wall_x_hidden" : "wall_z_hidden", origin, Rectangle(run, -up));
      first = end;
    }
  }
}

void BackPlanes::AddFloor(const RoomLayout& layout) {
  Corners corners;
  for (int x = 0; x < layout.Size().x; ++x) {
    for (int z = 0; z < layout.Size().y; ++z) {
      if (layout.GetTile(x, z) == RoomLayout::Empty) continue;
      for (auto [i, j] : {std::pair(0, 0), {0, 1}, {1, 1}, {1, 0}}) {
        const Vector2 place{float(x + i), float(z + j)};
        // The place itself serves as texture coordinate, so the picture runs on from tile to tile.
        corners.push_back({{place.x, 0, place.y}, place});
      }
    }
  }
  const auto mesh = MakeMesh(corners);
  Draw(AddPlane("Floor", {}, mesh), mesh, -1);  // over the tiles, below what stands there
}

Engine::Node& BackPlanes::AddPlane(std::string name, Vector3 origin, Ref<Engine::Mesh> mesh) {
  auto& node = Owner().AddChild(std::move(name));
  node.SetLocalPosition(origin);
  node.Add<Engine::MeshCollider>().SetMesh(std::move(mesh));
  _planes.emplace_back(&node);
  return node;
}

void BackPlanes::Draw(Engine::Node& plane, Ref<Engine::Mesh> mesh, int sortOrder, float opacity) {
  auto& renderer = plane.AddChild("Grid").Add<Engine::MeshRenderer>();
  // Each grid gets its own copy of the material, as the opacity set on a shared one would change
  // the others too.
  auto material = std::make_shared<Engine::Material>(*_material);
  material->SetMainColor({1, 1, 1, opacity});
  renderer.SetMesh(std::move(mesh));
  renderer.SetMaterial(std::move(material));
  renderer.SetSortOrder(sortOrder);
}

}  // namespace Vaziza::VirtualWorld
