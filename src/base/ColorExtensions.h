#pragma once
#include "base/Color.h"

namespace Vaziza {

constexpr Color MultiplyAlpha(Color color, float factor) { return color.WithAlpha(color.a * factor); }

// Packed colours. Signed ones hold opacity, red, green and blue, from the highest byte down; six digits, then, are
// fully transparent. Unsigned ones hold opacity, blue, green and red.
Color ToColor(int32_t argb);
int32_t ToInt(Color color);
Color32 ToColor32(uint32_t abgr);
uint32_t ToUInt(Color color);
uint32_t ToUInt(Color32 color);
std::string ToHex(Color color);  // "#RRGGBB", without the opacity

// Hue, saturation and value from 0 to 1. Bright ones go beyond 1, unless they are told not to.
Color FromHSV(float hue, float saturation, float value, bool isBright);

// Light or dark text for a background
float ToLuma(Color color);  // how bright it looks
bool IsTextLight(Color background);
Color ToTextColor(Color background, Color light = Color::White(), Color dark = Color::Black());
std::string_view ToTextState(Color background);  // the style class of such text

Color ComposeWith(Color background, Color foreground);  // drawn over it

}  // namespace Vaziza
