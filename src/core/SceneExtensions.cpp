#include "core/SceneExtensions.h"

#include "engine/scene/Renderer.h"

namespace Vaziza {

Bounds GetMaxRendererBounds(const Engine::Node& node) {
  std::optional<Bounds> all;
  node.ForEachBelow<Engine::Renderer>([&](auto& renderer) {
    if (all) all->Encapsulate(renderer.WorldBounds());
    else all = renderer.WorldBounds();
  });
  return all.value_or(Bounds{node.Position(), {}});
}

}  // namespace Vaziza
