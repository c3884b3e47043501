/*
 * Packs colours into integers, chooses text colours by brightness, lays one colour over another
 * and converts from hue, saturation and value. Both integer layouts share Pack and Unpack: the
 * signed one uses them as they are, the unsigned one swaps red and blue before packing or after
 * unpacking.
 */
#include "base/ColorExtensions.h"

#include "base/Numbers.h"

namespace Vaziza {

namespace {

uint32_t Pack(Color32 c) { return uint32_t(c.a) << 24 | uint32_t(c.r) << 16 | uint32_t(c.g) << 8 | c.b; }
Color32 Unpack(uint32_t argb) { return {uint8_t(argb >> 16), uint8_t(argb >> 8), uint8_t(argb), uint8_t(argb >> 24)}; }
Color32 RedAndBlueSwapped(Color32 c) { return {c.b, c.g, c.r, c.a}; }

// Packing cuts the fraction off, where ToColor32 rounds.
Color32 Truncated(Color color) {
  auto byte = [](float part) { return Saturate<uint8_t>(part * 255); };
  return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}

}  // namespace

Color ToColor(int32_t argb) { return ToColor(Unpack(uint32_t(argb))); }
int32_t ToInt(Color color) { return int32_t(Pack(Truncated(color))); }
Color32 ToColor32(uint32_t abgr) { return RedAndBlueSwapped(Unpack(abgr)); }
uint32_t ToUInt(Color color) { return ToUInt(Truncated(color)); }
uint32_t ToUInt(Color32 color) { return Pack(RedAndBlueSwapped(color)); }
// Goes through the rounding ToColor32, so a digit pair can be one higher than the same byte from
// ToInt.
std::string ToHex(Color color) { return "#" + ToHex(ToColor32(color)).substr(0, 6); }

float ToLuma(Color color) { return 0.2126f * color.r + 0.7152f * color.g + 0.0722f * color.b; }
// A background less than half opaque counts as dark whatever its colour. Among opaque ones, pure
// green (0.7152) gets dark text and pure red (0.2126) light text.
bool IsTextLight(Color background) { return background.a < 0.5f || ToLuma(background) < 0.6f; }
Color ToTextColor(Color background, Color light, Color dark) { return IsTextLight(background) ? light : dark; }
std::string_view ToTextState(Color background) { return IsTextLight(background) ? "text-light" : "text-dark"; }

Color ComposeWith(Color background, Color foreground) {
  // The background counts only as far as the foreground lets it through: half opaque black over
  // opaque white gives behind 0.5, alpha 1 and a grey of 0.5.
  float behind = background.a * (1 - foreground.a), alpha = foreground.a + behind;
  // Two fully transparent colours would otherwise divide zero by zero below.
  if (alpha == 0) return Color::Clear();
  auto mix = [&](float back, float front) { return (front * foreground.a + back * behind) / alpha; };
  return {mix(background.r, foreground.r), mix(background.g, foreground.g), mix(background.b, foreground.b), alpha};
}

Color FromHSV(float hue, float saturation, float value, bool isBright) {
  if (saturation == 0) return {value, value, value, 1};
  if (value == 0) return {0, 0, 0, 1};
  // A hue of 0.25 gives sixth 1 and rest 0.5, so full saturation and value make {0.5, 1, 0}. Hue 1
  // falls into sixth 6 with rest 0, the same red as hue 0, and hues just below 0 into sixth -1.
  // Hues further out match no case and stay black.
  float sixth = std::floor(hue * 6), rest = hue * 6 - sixth;
  float p = value * (1 - saturation), q = value * (1 - saturation * rest), t = value * (1 - saturation * (1 - rest));
  Color color{0, 0, 0, 1};
  if (sixth == 0 || sixth == 6) color = {value, t, p, 1};
  if (sixth == 1) color = {q, value, p, 1};
  if (sixth == 2) color = {p, value, t, 1};
  if (sixth == 3) color = {p, q, value, 1};
  if (sixth == 4) color = {t, p, value, 1};
  if (sixth == 5 || sixth == -1) color = {value, p, q, 1};
  auto clamp = [&](float part) { return isBright ? part : part < 0 ? 0 : part > 1 ? 1 : part; };
  return {clamp(color.r), clamp(color.g), clamp(color.b), 1};
}

}  // namespace Vaziza
