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
  explicit BackPlanes(Ref<Engine::Material> material) : _material(std::move(material)) {}

  void Create(const RoomLayout& layout, int wallHeight);
  void Clear();

 private:
  void AddWalls(const RoomLayout& layout, bool isAlongX, int height);
  void AddFloor(const RoomLayout& layout);
  void AddPlane(std::string name, Vector3 origin, Ref<Engine::Mesh> mesh, bool isVisible);

  const Ref<Engine::Material> _material;  // its picture repeats once for each tile
  std::vector<Engine::Handle<Engine::Node>> _planes;
};

}  // namespace Vaziza::VirtualWorld
