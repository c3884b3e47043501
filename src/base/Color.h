#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Vaziza {

// Red, green, blue and opacity from 0 to 1, not premultiplied.
struct Color {
  float r = 0, g = 0, b = 0, a = 1;

  static constexpr Color White() { return {1, 1, 1, 1}; }
  static constexpr Color Black() { return {0, 0, 0, 1}; }
  static constexpr Color Clear() { return {0, 0, 0, 0}; }
  constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  friend constexpr bool operator==(const Color&, const Color&) = default;
  friend constexpr Color operator*(Color x, Color y) { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
};

struct Color32 {
  uint8_t r = 0, g = 0, b = 0, a = 255;
  friend constexpr bool operator==(const Color32&, const Color32&) = default;
};

Color Lerp(Color from, Color to, float t);  // t within 0..1
Color32 ToColor32(Color color);
Color ToColor(Color32 color);

// "#RGB", "#RGBA", "#RRGGBB" or "#RRGGBBAA", with or without the number sign.
std::optional<Color> ParseHexColor(std::string_view text);
std::string ToHex(Color32 color);  // "RRGGBBAA"

}  // namespace Vaziza
