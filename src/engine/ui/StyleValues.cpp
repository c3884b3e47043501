/*
 * Compares style values, converts angles and writes values as text. Vectors and colours are equal
 * within a small distance, while plain numbers and units have to match exactly. Enumerations may
 * hold numbers without a name, so the switches over units are followed by a result for those.
 */
#include "engine/ui/StyleValues.h"

namespace Vaziza::Engine {

namespace {

// The square of the distance 0.00001, because IsClose compares squared distances and so needs no
// root.
constexpr float Closeness = 1e-5f * 1e-5f;

// How much of each unit makes one turn.
float PerTurn(AngleUnit unit) {
  // Gives 0 for a number that names no unit, which To() uses to recognise it.
  switch (unit) {
    case AngleUnit::Degree: return 360;
    case AngleUnit::Gradian: return 400;
    case AngleUnit::Radian: return 6.2831855f;
    case AngleUnit::Turn: return 1;
  }
  return 0;
}

std::string Number(float value, std::string_view unit) {
  // What counts as 0 is written without its unit: "0" for 0 pixels, but "10px".
  return Approximately(value, 0) ? fmt::to_string(value) : fmt::format("{}{}", value, unit);
}
std::string ToString(Vector3 v) { return fmt::format("({:.2f}, {:.2f}, {:.2f})", v.x, v.y, v.z); }

}  // namespace

// Closeness doesn't carry over: a may be close to b and b to c, but a not to c. NaN isn't close to
// anything, itself included.
bool IsClose(Vector3 a, Vector3 b) { return Dot(a - b, a - b) < Closeness; }
bool IsClose(const Color& a, const Color& b) {
  float dr = a.r - b.r, dg = a.g - b.g, db = a.b - b.b, da = a.a - b.a;
  return dr * dr + dg * dg + db * db + da * da < Closeness;
}

float Angle::To(AngleUnit other) const {
  // Leaves the value untouched by rounding if nothing has to be converted.
  if (unit == other) return PerTurn(unit) > 0 ? value : 0;
  float perTurn = PerTurn(unit);
  // Goes by way of turns: 90 degrees are 90 / 360 * 400 = 100 gradians. If only the other unit is
  // unknown, its factor of 0 makes the result 0.
  return perTurn > 0 ? value / perTurn * PerTurn(other) : 0;
}

bool operator==(const Rotate& a, const Rotate& b) {
  // Angles are compared as written, so 360 degrees and 1 turn are different rotations here.
  return a.angle == b.angle && IsClose(a.axis, b.axis) && a.isNone == b.isNone;
}
bool operator==(const Scale& a, const Scale& b) { return IsClose(a.value, b.value); }
bool operator==(const TextShadow& a, const TextShadow& b) {
  return IsClose(Vector3{a.offset.x, a.offset.y}, Vector3{b.offset.x, b.offset.y}) && a.blurRadius == b.blurRadius &&
         IsClose(a.color, b.color);
}
bool operator==(const Background& a, const Background& b) {
  // Textures and sprites are equal only if they are the same object, but paths are compared by
  // their text, so the same path read from two sheets counts as equal.
  return a.texture == b.texture && a.sprite == b.sprite &&
         (a.path == b.path || (a.path && b.path && *a.path == *b.path));
}

std::string ToString(Length length) {
  switch (length.Unit()) {
    case LengthUnit::Pixel: return Number(length.Value(), "px");
    case LengthUnit::Percent: return fmt::format("{}%", length.Value());
    case LengthUnit::Auto: return "auto";
    case LengthUnit::None: return "none";
  }
  // Reached only with a unit that has no name; the bare number is written then.
  return fmt::to_string(length.Value());
}
std::string ToString(Angle angle) {
  switch (angle.unit) {
    // Of the angles, only those in degrees lose their unit at 0: "0", but "0turn".
    case AngleUnit::Degree: return Number(angle.value, "deg");
    case AngleUnit::Gradian: return fmt::format("{}grad", angle.value);
    case AngleUnit::Radian: return fmt::format("{}rad", angle.value);
    case AngleUnit::Turn: return fmt::format("{}turn", angle.value);
  }
  if (static_cast<int>(angle.unit) == 4) return "";  // no angle at all; no name of a unit leads here
  return fmt::to_string(angle.value);
}
std::string ToString(const Rotate& rotate) { return ToString(rotate.angle) + ' ' + ToString(rotate.axis); }
std::string ToString(const Scale& scale) { return ToString(scale.value); }
std::string ToString(const Translate& translate) {
  return fmt::format("{} {} {}", ToString(translate.x), ToString(translate.y), translate.z);
}
std::string ToString(const TransformOrigin& origin) {
  return fmt::format("{} {} {}", ToString(origin.x), ToString(origin.y), origin.z);
}
std::string ToString(const BackgroundPosition& position) {
  return fmt::format("(type:{} x:{})", ToString(position.keyword), ToString(position.offset));
}
std::string ToString(BackgroundRepeat repeat) {
  return fmt::format("(x:{}, y:{})", ToString(repeat.x), ToString(repeat.y));
}
std::string ToString(const BackgroundSize& size) {
  // Under Cover and Contain the lengths are usually still written, as the zeros that setting the
  // type leaves: "(sizeType:Cover x:0, y:0)".
  return fmt::format("(sizeType:{} x:{}, y:{})", ToString(size.SizeType()), ToString(size.X()), ToString(size.Y()));
}
std::string ToString(const TextShadow& shadow) {
  return fmt::format("offset=({:.2f}, {:.2f}), blurRadius={}, color={}", shadow.offset.x, shadow.offset.y,
                     shadow.blurRadius, ToString(shadow.color));
}
std::string ToString(const Color& color) {
  return fmt::format("RGBA({:.3f}, {:.3f}, {:.3f}, {:.3f})", color.r, color.g, color.b, color.a);
}

// Called by StyleValue::Value() for rotations, scales, translations and origins under Auto or a
// number that is no keyword.
void ThrowNoValue(StyleKeyword keyword) {
  throw Error(fmt::format("A transform has no value under the keyword {}", ToString(keyword)));
}

}  // namespace Vaziza::Engine
