/*
 * Gives scripts random numbers, points, rotations and colors, drawn from one generator per script
 * world. Floats come from Value and whole numbers from RangeInt, so both advance the same
 * sequence. After InitState a script can replay it, and changing how many draws a helper makes
 * shifts what later calls return.
 */
#include <random>

#include "base/ColorExtensions.h"
#include "base/VectorMath.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

// Each world has numbers of its own: nobody guesses or steers those of the app.
struct Random {
  std::mt19937 numbers{std::random_device()()};

  static Random& Here() { return ScriptWorld::Here().Part<Random>(); }
};

// Keeps 24 bits, as many as a float holds exactly; the largest, 16777215, divides to exactly 1.
float Value() { return float(Random::Here().numbers() >> 8) / float((1 << 24) - 1); }  // both ends may come
float Range(float min, float max) { return min + (max - min) * Value(); }

Vector3 OnSphere() {
  // An evenly spread z covers the sphere evenly, without crowding at the poles. The max keeps
  // rounding from giving sqrt a negative number.
  float z = Range(-1, 1), radius = std::sqrt(std::max(0.0f, 1 - z * z)), angle = Range(0, 2 * float(M_PI));
  return {radius * std::cos(angle), radius * std::sin(angle), z};
}
Vector2 InCircle() {
  // Area grows with the square of the radius, so the root spreads points evenly: half of them lie
  // beyond 0.707.
  float radius = std::sqrt(Value()), angle = Range(0, 2 * float(M_PI));
  return {radius * std::cos(angle), radius * std::sin(angle)};
}
Quaternion Rotation() {  // all are equally likely
  float share = Value(), a = Range(0, 2 * float(M_PI)), b = Range(0, 2 * float(M_PI));
  // The squares of the four parts add up to 1 - share + share = 1, so no normalizing is needed.
  float first = std::sqrt(1 - share), second = std::sqrt(share);
  return {first * std::sin(a), first * std::cos(a), second * std::sin(b), second * std::cos(b)};
}
int RangeInt(int min, int max) {
  // An empty or reversed range gives min without a draw, and keeps the remainder below from
  // dividing by zero.
  if (max <= min) return min;
  // Uses 64 bits because the span may not fit an int. The upper end is left out: 0 to 3 gives 0, 1
  // or 2.
  return int(min + int64_t(Random::Here().numbers() % (uint64_t(int64_t(max) - min))));
}

Color AnyColor(float hueMin, float hueMax, float saturationMin, float saturationMax, float valueMin, float valueMax,
               float alphaMin, float alphaMax) {
  // Four draws are made even where both ends are equal, as for a fixed alpha.
  float hue = Range(hueMin, hueMax), saturation = Range(saturationMin, saturationMax);
  float value = Range(valueMin, valueMax), alpha = Range(alphaMin, alphaMax);
  return FromHSV(hue, saturation, value, true).WithAlpha(alpha);
}

const Bound random = Bind<Random>("Random")
    .StaticProperty<"value", &Value>()
    .StaticProperty<"insideUnitCircle", &InCircle>()
    .StaticProperty<"insideUnitSphere", [] { return OnSphere() * std::cbrt(Value()); }>()
    .StaticProperty<"onUnitSphere", &OnSphere>()
    .StaticProperty<"rotation", &Rotation>().StaticProperty<"rotationUniform", &Rotation>()
    .Static<"Range", &Range>()
    .Static<"RangeInt", [](int min, int max) { return float(RangeInt(min, max)); }>()
    .Static<"InitState", [](int seed) { Random::Here().numbers.seed(uint32_t(seed)); }>()
    .Static<"ColorHSV", [] { return AnyColor(0, 1, 0, 1, 0, 1, 1, 1); },
            [](float a, float b) { return AnyColor(a, b, 0, 1, 0, 1, 1, 1); },
            [](float a, float b, float c, float d) { return AnyColor(a, b, c, d, 0, 1, 1, 1); },
            [](float a, float b, float c, float d, float e, float f) { return AnyColor(a, b, c, d, e, f, 1, 1); },
            &AnyColor>();

}  // namespace

}  // namespace Vaziza::Lua
