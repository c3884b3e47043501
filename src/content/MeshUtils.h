#pragma once

namespace Vaziza {

namespace Engine {
class Mesh;
}

class MeshUtils {
 public:
  // A rectangle that faces `normal`, with the whole of a texture on it; `size` is half its width and height.
  static Ref<Engine::Mesh> Quad(Vector3 center, Vector3 normal, Vector3 up, Vector2 size);
};

}  // namespace Vaziza
