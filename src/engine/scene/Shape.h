#pragma once

namespace Vaziza::Engine {

class Mesh;

// What colliders are, and what is looked for in a world, in a space of their own: that of a node, or of a pose.
struct BoxShape {
  Bounds box{{}, {0.5f, 0.5f, 0.5f}};
};
struct SphereShape {
  Vector3 center{};
  float radius = 0.5f;
};
struct CapsuleShape {
  Vector3 center{};
  float radius = 0.5f, height = 2;  // with both ends; one that is too low is a sphere
  int axis = 1;                     // x, y, z
  Vector3 HalfLine() const {        // from the center to the middle of its upper end
    const float half = std::max(0.0f, height / 2 - radius);
    return {axis == 0 ? half : 0, axis == 1 ? half : 0, axis == 2 ? half : 0};
  }
};
struct MeshShape {
  Ref<const Mesh> mesh{};
  bool isConvex = false;  // the hull around it; what moves has to be
};
using Shape = std::variant<BoxShape, SphereShape, CapsuleShape, MeshShape>;

}  // namespace Vaziza::Engine
