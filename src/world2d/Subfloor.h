#pragma once
#include "world/Entity.h"
#include "world/INavManager.h"

namespace Vaziza::VirtualWorld {

// One tile of a room's bare floor, from its near corner on. People walk on it; a tap means it when it means nothing
// else.
class Subfloor final : public Entity, public INavGridSurface {
 public:
  Subfloor() { LocalBounds = {{0.5f, 0, 0.5f}, {0.5f, 0, 0.5f}}; }
  Bounds SurfaceBounds() const override { return WorldBounds(); }
  bool IsWalkable() const override { return true; }
};

}  // namespace Vaziza::VirtualWorld
