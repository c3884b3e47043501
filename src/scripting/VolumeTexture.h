#pragma once
#include "engine/graphics/Texture.h"

namespace Vaziza::Lua {

// A texture with a depth, for scripts that look values up in it. No shader reads one.
class VolumeTexture final : public Engine::Texture {
 public:
  VolumeTexture(Vector2Int size, int depth)
      : Texture(0, size, 0, Engine::TextureFormat::Rgba32), depth(std::max(depth, 1)), pixels(size_t(size.x) * size.y * this->depth) {}
  const int depth;
  std::vector<Color32> pixels;  // row by row, slice by slice
};

}  // namespace Vaziza::Lua
