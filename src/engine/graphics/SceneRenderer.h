#pragma once
#include "engine/graphics/Camera.h"

namespace Vaziza::Engine {

class Mesh;
class PropertyBlock;

// One thing to draw. It refers to what its owner holds while a list of them is drawn.
struct Renderable {
  const Mesh* mesh = nullptr;  // none: not drawn yet
  const Material* material = nullptr;
  const PropertyBlock* properties = nullptr;  // its own, over the material's
  Matrix4x4 transform{};
  Bounds bounds{};  // before the transform
  int layer = 0;
  int sortOrder = 0;
};

// Draws what a camera sees: first surfaces without blending, near ones first, then the others, far ones first. Sort
// orders go before distance in both.
class SceneRenderer {
 public:
  uint32_t opaqueLayers = ~0u, transparentLayers = ~0u;
  Ref<Material> sky;  // for cameras without one of their own

  void Draw(const Camera& camera, std::span<const Renderable> renderables);

 private:
  struct Item {
    const Renderable* renderable;
    bool transparent;
    int sortOrder;
    float distance;
  };
  std::vector<Item> _items;  // kept from frame to frame
};

}  // namespace Vaziza::Engine
