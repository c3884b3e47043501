/*
 * Exposes colors to scripts, with arithmetic, blending and conversions to and from other color
 * spaces. Sums, scaling and blending pass through Vector4 by way of V and ToColor, so alpha is
 * treated like the other channels and results may leave 0 to 1. The gamma and linear getters are
 * different: they convert red, green and blue and pass alpha on as it is.
 */
#include "base/ColorExtensions.h"
#include "base/VectorMath.h"
#include "bindings/math/IsSame.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using C = Color;

Vector4 V(C c) { return {c.r, c.g, c.b, c.a}; }
C ToColor(Vector4 v) { return {v.x, v.y, v.z, v.w}; }
// Takes t as it comes: the script's Lerp limits it to 0 to 1 beforehand, LerpUnclamped does not.
C Mix(C a, C b, float t) { return ToColor(Lerp(V(a), V(b), t)); }

std::tuple<float, float, float> ToHSV(C c) {
  auto from = [](float offset, float most, float a, float b) -> std::tuple<float, float, float> {
    // Black has no hue, and its saturation would divide by zero below.
    if (most == 0) return {0, 0, 0};
    float range = most - std::min(a, b);
    // The offset counts sixths of the color circle: 0 for red, 2 for green, 4 for blue. Color (0,
    // 1, 0.5) gives (2 + 0.5) / 6, about 0.417.
    float hue = (range == 0 ? offset + (a - b) : offset + (a - b) / range) / 6;
    // Reds that lean to blue come out below zero and wrap round: (1, 0, 0.5) gives -0.083, then
    // 0.917.
    return {hue < 0 ? hue + 1 : hue, range == 0 ? 0 : range / most, most};
  };
  // On a tie the later cases win, so gray ends up in the red one with range 0 and hue 0.
  if (c.b > c.g && c.b > c.r) return from(4, c.b, c.r, c.g);
  if (c.g > c.r) return from(2, c.g, c.b, c.r);
  return from(0, c.r, c.g, c.b);
}

float ToGamma(float value) {
  // The sRGB curve: a straight line near zero, a power above. Negative values take the line, so
  // pow gets no negative base.
  return value <= 0.0031308f ? value * 12.92f : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f;
}
float ToLinear(float value) {
  return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f);
}

const Bound color = Bind<C>("Color")
    .Constant<"black", C{0, 0, 0, 1}>().Constant<"blue", C{0, 0, 1, 1}>().Constant<"clear", C{0, 0, 0, 0}>()
    .Constant<"cyan", C{0, 1, 1, 1}>().Constant<"gray", C{0.5f, 0.5f, 0.5f, 1}>().Constant<"green", C{0, 1, 0, 1}>()
    .Constant<"grey", C{0.5f, 0.5f, 0.5f, 1}>().Constant<"magenta", C{1, 0, 1, 1}>().Constant<"red", C{1, 0, 0, 1}>()
    .Constant<"white", C{1, 1, 1, 1}>().Constant<"yellow", C{1, 235 / 255.0f, 4 / 255.0f, 1}>()
    .New<[](float r, float g, float b) { return C{r, g, b, 1}; },
         [](float r, float g, float b, float a) { return C{r, g, b, a}; }>()
    .Static<"HSVToRGB", [](float h, float s, float v) { return FromHSV(h, s, v, true); }, &FromHSV>()
    .Static<"Lerp", [](C a, C b, float t) { return Mix(a, b, Clamp01(t)); }>()
    .Static<"LerpUnclamped", &Mix>()
    .Static<"RGBToHSV", &ToHSV>()
    .Operator<"__add", [](C a, C b) { return ToColor(V(a) + V(b)); }>()
    .Operator<"__sub", [](C a, C b) { return ToColor(V(a) - V(b)); }>()
    .Operator<"__mul", [](C a, C b) { return a * b; }, [](C a, float b) { return ToColor(V(a) * b); },
              [](float a, C b) { return ToColor(V(b) * a); }>()
    .Operator<"__div", [](C a, float b) { return ToColor(V(a) / b); }>()
    .Operator<"__eq", [](C a, C b) { return IsNearlyEqual(V(a), V(b)); }>()
    .Text<[](C c) { return "RGBA" + FixedText({c.r, c.g, c.b, c.a}, 3); }>()
    .Field<"r", &C::r>().Field<"g", &C::g>().Field<"b", &C::b>().Field<"a", &C::a>()
    .Getter<"gamma", [](C c) { return C{ToGamma(c.r), ToGamma(c.g), ToGamma(c.b), c.a}; }>()
    .Getter<"linear", [](C c) { return C{ToLinear(c.r), ToLinear(c.g), ToLinear(c.b), c.a}; }>()
    .Getter<"grayscale", [](C c) { return c.r * 0.299f + c.g * 0.587f + c.b * 0.114f; }>()
    .Getter<"maxColorComponent", [](C c) { return std::max({c.r, c.g, c.b}); }>()
    .Method<"Alpha", [](C& c, float alpha) { return c.WithAlpha(alpha); }>()
    .Method<"Equals", [](C& a, C b) {
      // Exact except that NaN equals NaN, whereas == on colors tolerates small differences.
      return IsSame(a.r, b.r) && IsSame(a.g, b.g) && IsSame(a.b, b.b) && IsSame(a.a, b.a);
    }>()
    .Method<"MultiplyAlpha", [](C& c, float factor) { return MultiplyAlpha(c, factor); }>()
    .Method<"ToHex", [](C& c) { return Vaziza::ToHex(c); }>()
    .Method<"ToLuma", [](C& c) { return Vaziza::ToLuma(c); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
