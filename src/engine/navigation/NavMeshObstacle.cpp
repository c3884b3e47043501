/*
 * Reads the obstacle's fields and gives the box around its shape in the world.
 */
#include "engine/navigation/NavMeshObstacle.h"

#include "engine/scene/ComponentClass.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(NavMeshObstacle);

Bounds NavMeshObstacle::WorldBounds() const {
  // Half sizes: a capsule of radius 0.5 and height 2 gives 0.5, 1, 0.5, its height including the
  // round ends.
  const Vector3 half = shape == Form::Box ? size * 0.5f : Vector3{radius, height / 2, radius};
  return Owner().ToWorld(Bounds{center, half});
}

void NavMeshObstacle::ReadFields(ComponentFields& fields) {
  Behaviour::ReadFields(fields);
  FIELDS(shape, center, size, radius, height, velocity, carving, carveOnlyStationary, carvingMoveThreshold,
         carvingTimeToStationary);
}

}  // namespace Vaziza::Engine
