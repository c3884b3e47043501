#pragma once
#include "engine/ScreenSpace.h"

namespace Vaziza::Engine {

class Mesh;
class Texture;

// A region of a texture, with its size in the world.
struct Sprite {
  std::string name{};
  Ref<Texture> texture{};
  TextureRect region{};
  Vector2 pivot{0.5f, 0.5f};  // within the region, from the bottom left
  float pixelsPerUnit = 100;

  static Sprite Whole(Ref<Texture> texture);
  Rect Uv() const;
  Ref<Mesh> CreateMesh() const;  // upright, with the pivot at the origin; a MeshVertex per corner, copy kept
};

}  // namespace Vaziza::Engine
