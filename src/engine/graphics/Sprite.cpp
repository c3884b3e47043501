/*
 * Measures a sprite's region in texture coordinates and builds a rectangle of two triangles for
 * it.
 */
#include "engine/graphics/Sprite.h"

#include "engine/graphics/Mesh.h"

namespace Vaziza::Engine {

Sprite Sprite::Whole(Ref<Texture> texture) {
  TextureRect region{0, 0, static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
  // Members are initialized in order, so the name is read before the texture is moved away.
  return {.name = texture->Name(), .texture = std::move(texture), .region = region};
}

Rect Sprite::Uv() const { return ToUv(region, texture->Size()); }

Ref<Mesh> Sprite::CreateMesh() const {
  // A region of 200 x 100 with a centred pivot and 100 pixels per unit reaches from (-1, -0.5) to
  // (1, 0.5).
  Vector2 size = Vector2{region.width, region.height} / pixelsPerUnit, low = -(pivot * size), high = low + size;
  Rect uv = Uv();
  const MeshVertex corners[] = {{{low.x, low.y, 0}, uv.Min()},
                                {{high.x, low.y, 0}, {uv.Max().x, uv.y}},
                                {{high.x, high.y, 0}, uv.Max()},
                                {{low.x, high.y, 0}, {uv.x, uv.Max().y}}};
  return Mesh::Create(corners, {{0, 1, 2, 0, 2, 3}}, CpuCopy::Keep);
}

}  // namespace Vaziza::Engine
