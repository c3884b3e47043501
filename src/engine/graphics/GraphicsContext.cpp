/*
 * Turns off Mesa's shader cache if the disk has less than 32 MB left, measured at the nearest
 * existing folder.
 */
#include "engine/graphics/GraphicsContext.h"

#include "engine/EngineLog.h"
#include "engine/device/Folders.h"

namespace Vaziza::Engine {

void GraphicsContext::PrepareDriver() {
  constexpr uintmax_t needed = 32 << 20;
  auto folder = Folders::Current().cache.parent_path();
  std::error_code error;
  while (!exists(folder, error) && folder.has_relative_path()) folder = folder.parent_path();
  // If the space can't be found out, the cache stays as it is.
  if (auto disk = space(folder, error); error || disk.available >= needed) return;
  setenv("MESA_SHADER_CACHE_DISABLE", "true", true);
  LogWarning(fmt::format("The disk with {} is nearly full: shaders are not kept", folder.string()));
}

}  // namespace Vaziza::Engine
