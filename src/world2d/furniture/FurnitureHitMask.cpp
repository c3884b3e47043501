/*
 * Keeps the alpha of a picture at reduced size and answers whether a point or an area of it is
 * opaque enough.
 */
#include "world2d/furniture/FurnitureHitMask.h"

#include "base/Numbers.h"

namespace Vaziza::VirtualWorld {

FurnitureHitMask::FurnitureHitMask(std::span<const uint8_t> rgba, Vector2Int size)
    : _size{std::max(size.x / Scale, 1), std::max(size.y / Scale, 1)}, _mask(size_t(_size.x) * _size.y) {
  for (int y = 0; y < _size.y; ++y) {
    for (int x = 0; x < _size.x; ++x) {
      // One source pixel stands for a whole cell, without averaging: 10 pixels in 4 cells read 0,
      // 2, 5 and 7.
      const size_t from = size_t(size.y * int64_t(y) / _size.y) * size.x + size_t(size.x * int64_t(x) / _size.x);
      _mask[size_t(y) * _size.x + x] = rgba[from * 4 + 3];
    }
  }
}

bool FurnitureHitMask::IsHit(Vector2Int pixel, float tolerance) const {
  // Here pixel counts cells of the mask. A uv of 1 gives one past the last cell, which the clamp
  // brings back.
  const int x = std::clamp(pixel.x, 0, _size.x - 1), y = std::clamp(pixel.y, 0, _size.y - 1);
  return float(_mask[size_t(y) * _size.x + x]) / 255 >= tolerance;
}

bool FurnitureHitMask::IsHit(Vector2 uv, float tolerance) const {
  return IsHit(Vector2Int{Saturate<int>(std::clamp(uv.x, 0.0f, 1.0f) * float(_size.x)),
                          Saturate<int>(std::clamp(uv.y, 0.0f, 1.0f) * float(_size.y))},
               tolerance);
}

bool FurnitureHitMask::IsVisible(const Rect& pixels) const {
  const Vector2 end = pixels.Max();
  // Cells that are only partly covered count too.
  for (int y = int(pixels.y) / Scale; float(y * Scale) < end.y; ++y) {
    for (int x = int(pixels.x) / Scale; float(x * Scale) < end.x; ++x) {
      if (IsHit(Vector2Int{x, y})) return true;
    }
  }
  return false;
}

}  // namespace Vaziza::VirtualWorld
