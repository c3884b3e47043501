#pragma once
#include "engine/graphics/SceneRenderer.h"

namespace Vaziza::Engine {

class Renderer;

// The active renderers of a scene, as flat data that is written again only where something has changed.
class RenderList {
 public:
  void Add(Renderer& renderer);
  void Remove(Renderer& renderer);
  std::span<const Renderable> Collect(const Camera& camera);

 private:
  struct Source {
    Renderer* renderer;  // none: removed since the last time
    uint64_t stamp = 0;  // of what was written; 0 if nothing was
  };
  void CloseGaps();

  std::vector<Source> _sources;
  std::vector<Renderable> _renderables;
  bool _hasGaps = false;
};

}  // namespace Vaziza::Engine
