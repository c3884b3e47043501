/*
 * Converts colours between floats, bytes and hex text, and blends two of them. Parsed text passes
 * through a byte colour, so its channels land on 256 steps, and ToHex writes the eight-digit form
 * that ParseHexColor reads back.
 */
#include "base/Color.h"

#include "base/Numbers.h"

namespace Vaziza {

Color Lerp(Color from, Color to, float t) {
  t = std::clamp(t, 0.0f, 1.0f);
  return {std::lerp(from.r, to.r, t), std::lerp(from.g, to.g, t), std::lerp(from.b, to.b, t),
          std::lerp(from.a, to.a, t)};
}

Color32 ToColor32(Color color) {
  auto byte = [](float part) { return SaturateRounded<uint8_t>(part * 255); };
  return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

Color ToColor(Color32 color) { return {color.r / 255.0f, color.g / 255.0f, color.b / 255.0f, color.a / 255.0f}; }

std::optional<Color> ParseHexColor(std::string_view text) {
  if (text.starts_with('#')) text.remove_prefix(1);
  std::string digits;
  // Up to four characters are the short form, with each one doubled: "F80" becomes "FF8800", and
  // the next line adds "ff" for full opacity.
  for (char digit : text) digits.append(text.size() <= 4 ? 2 : 1, digit);
  if (digits.size() == 6) digits += "ff";
  uint32_t value = 0;
  auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value, 16);
  // A stray character stops the parsing early without an error, so the end has to be checked too.
  if (digits.size() != 8 || error != std::errc() || end != digits.data() + 8) return std::nullopt;
  return ToColor({uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)});
}

std::string ToHex(Color32 color) { return fmt::format("{:02X}{:02X}{:02X}{:02X}", color.r, color.g, color.b, color.a); }

}  // namespace Vaziza
