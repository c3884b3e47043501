/*
 * Makes the sprite material on first request and returns that same one until the module unloads;
 * null while it isn't loaded.
 */
#include "world/Shaders.h"

#include "engine/graphics/Material.h"

namespace Vaziza {

MODULE_CLASS(Shaders)

Ref<Engine::Material> Shaders::WorldUI() {
  if (!IsLoaded()) return nullptr;
  auto& material = Instance()->_worldUI;
  if (!material) material = std::make_shared<Engine::Material>("Sprite");
  return material;
}

}  // namespace Vaziza
