#pragma once

// Three ways to count on a screen. Each has types of its own, so that the compiler notices when they are mixed up, and
// they are converted here alone.
namespace Vaziza::Engine {

struct DisplayPoint {  // pixels from the bottom left: touches, safe areas, cameras
  float x = 0, y = 0;
  friend constexpr bool operator==(DisplayPoint, DisplayPoint) = default;
};
struct DisplayRect {
  float x = 0, y = 0, width = 0, height = 0;
  friend constexpr bool operator==(const DisplayRect&, const DisplayRect&) = default;
};

struct PanelPoint {  // units of an interface panel from the top left
  float x = 0, y = 0;
  friend constexpr bool operator==(PanelPoint, PanelPoint) = default;
};
struct PanelRect {
  float x = 0, y = 0, width = 0, height = 0;
  friend constexpr bool operator==(const PanelRect&, const PanelRect&) = default;
};

struct TextureRect {  // texels; the first row of a texture is the bottom of its picture
  float x = 0, y = 0, width = 0, height = 0;
  friend constexpr bool operator==(const TextureRect&, const TextureRect&) = default;
};

// How a panel that fills a display lies on it.
struct ScreenSpace {
  float displayHeight = 0;  // pixels
  float scale = 1;          // pixels per panel unit

  constexpr PanelPoint ToPanel(DisplayPoint p) const { return {p.x / scale, (displayHeight - p.y) / scale}; }
  constexpr DisplayPoint ToDisplay(PanelPoint p) const { return {p.x * scale, displayHeight - p.y * scale}; }
  constexpr PanelRect ToPanel(const DisplayRect& r) const {
    return {r.x / scale, (displayHeight - r.y - r.height) / scale, r.width / scale, r.height / scale};
  }
  constexpr DisplayRect ToDisplay(const PanelRect& r) const {
    return {r.x * scale, displayHeight - (r.y + r.height) * scale, r.width * scale, r.height * scale};
  }
};

// Texture coordinates of a region, from the bottom left.
constexpr Rect ToUv(const TextureRect& region, Vector2Int textureSize) {
  Vector2 size{static_cast<float>(textureSize.x), static_cast<float>(textureSize.y)};
  return {region.x / size.x, region.y / size.y, region.width / size.x, region.height / size.y};
}

}  // namespace Vaziza::Engine
