#pragma once

namespace Vaziza::VirtualWorld {

// Where a picture can be tapped: its opacity, at a quarter of its size.
class FurnitureHitMask {
 public:
  static constexpr int Scale = 4;
  static constexpr float Tolerance = 0.05f;  // what is clearer than this is not there

  FurnitureHitMask(std::span<const uint8_t> rgba, Vector2Int size);

  bool IsHit(Vector2Int pixel, float tolerance = Tolerance) const;  // of the mask; what lies outside counts as its edge
  bool IsHit(Vector2 uv, float tolerance = Tolerance) const;        // 0..1 from the first row
  bool IsVisible(const Rect& pixels) const;  // whether any of that part of the picture can be hit

 private:
  Vector2Int _size;
  std::vector<uint8_t> _mask;
};

}  // namespace Vaziza::VirtualWorld
