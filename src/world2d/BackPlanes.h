#pragma once
#include "engine/scene/Node.h"

namespace Vaziza::Engine {
class Material;
class Mesh;
}  // namespace Vaziza::Engine

namespace Vaziza::VirtualWorld {

class RoomLayout;

// Flat surfaces where a room has its walls and its floor, for rays from the screen to meet while it is furnished.
class BackPlanes final : public Engine::Component {
 public:
  static constexpr int WallOrder = -1'000'000;  // over the walls, below what hangs there

  explicit BackPlanes(Ref<Engine::Material> material) : _material(std::move(material)) {}

  // Walls can be built up to a height; above those that stand there, the grid is hardly seen.
  void Create(const RoomLayout& layout, int wallHeight, float builtHeight);
  void Clear();

 private:
  void AddWalls(const RoomLayout& layout, bool isAlongX, int height, float builtHeight);
  void AddFloor(const RoomLayout& layout);
  Engine::Node& AddPlane(std::string name, Vector3 origin, Ref<Engine::Mesh> mesh);
  void Draw(Engine::Node& plane, Ref<Engine::Mesh> mesh, int sortOrder, float opacity = 1);

  const Ref<Engine::Material> _material;  // its picture repeats once for each tile
  std::vector<Engine::Handle<Engine::Node>> _planes;
};

}  // namespace Vaziza::VirtualWorld
