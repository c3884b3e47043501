/*
 * Builds a four-cornered mesh around a center from two half-edges, the cross product giving the
 * sideways one.
 */
#include "content/MeshUtils.h"

#include "engine/graphics/Mesh.h"

namespace Vaziza {

Ref<Engine::Mesh> MeshUtils::Quad(Vector3 center, Vector3 normal, Vector3 up, Vector2 size) {
  Vector3 right = Cross(normal, up) * size.x;
  up = up * size.y;
  // With perpendicular unit vectors, size {2, 1} puts corners 2 sideways and 1 up or down: 4 by 2.
  const Engine::MeshVertex vertices[] = {{center - right + up, {0, 1}},
                                         {center + right + up, {1, 1}},
                                         {center + right - up, {1, 0}},
                                         {center - right - up, {0, 0}}};
  const uint16_t triangles[] = {0, 1, 2, 0, 2, 3};
  return Engine::Mesh::Create(vertices, triangles);
}

}  // namespace Vaziza
