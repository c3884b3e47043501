#pragma once
#include "engine/graphics/Texture.h"
#include "scripting/AssetNotes.h"

namespace Vaziza::Lua {

// What a texture has for scripts alone.
struct TextureNotes {
  bool isReadable = true;  // if there is a copy to read
  int anisoLevel = 1, minimumMipmapLevel = 0, requestedMipmapLevel = 0;
  float mipMapBias = 0;
  bool ignoreMipmapLimit = false;
  uint32_t updateCount = 0;
};
inline TextureNotes& NotesOf(const Ref<Engine::Texture>& texture) {
  return AssetNotes<Engine::Texture, TextureNotes>::Of(texture);
}

// The pixels that a script reads or writes, level by level: each has half the size of the last one.
struct PixelView {
  std::span<Color32> pixels;
  Vector2Int size;
  int depth = 1;

  Color At(int x, int y, int z, int level) const;  // beyond its sides lies what is there
  Color Between(float u, float v, float w, int level) const;
  void RequireBlock(int x, int y, int width, int height, int level) const;  // throws unless it lies within
  std::vector<Color> Block(int x, int y, int width, int height, int level) const;
  Vector2Int SizeOf(int level) const { return {std::max(size.x >> level, 1), std::max(size.y >> level, 1)}; }
  void Set(int x, int y, int z, Color color, int level) const;
};

}  // namespace Vaziza::Lua
