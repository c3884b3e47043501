/*
 * Binds the two measured values that styles are built from, angles and lengths. An angle is a
 * number with a unit that scripts may read, write and convert; a length is reached through
 * accessors, with Auto and None as special cases a script can ask about.
 */
#include "engine/ui/StyleValues.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

using Engine::Angle, Engine::AngleUnit;
using L = Engine::Length;

// Members that are fetched from one and called without it do nothing.
template <>
constexpr bool FailsInSilence<Angle> = true;
template <>
constexpr bool FailsInSilence<L> = true;

namespace {

// Both fields are written directly, so changing the unit leaves the number alone: 90 in degrees
// becomes 90 radians. To get the same angle in another unit, scripts use the To methods.
const Bound angle = Bind<Angle>("Angle")
    .New<[](float degrees) { return Angle{degrees}; }, [](float value, AngleUnit unit) { return Angle{value, unit}; }>()
    .Static<"Degrees", [](float value) { return Angle{value}; }>()
    .Static<"Gradians", [](float value) { return Angle{value, AngleUnit::Gradian}; }>()
    .Static<"Radians", [](float value) { return Angle{value, AngleUnit::Radian}; }>()
    .Static<"Turns", [](float value) { return Angle{value, AngleUnit::Turn}; }>()
    .Operator<"__eq", [](Angle a, Angle b) { return a == b; }>()
    .Text<[](Angle& angle) { return ToString(angle); }>()
    .Field<"unit", &Angle::unit>().Field<"value", &Angle::value>()
    .Method<"Equals", [](Angle& a, Angle b) { return a == b; }>()
    .Method<"ToDegrees", [](Angle& angle) { return angle.To(AngleUnit::Degree); }>()
    .Method<"ToGradians", [](Angle& angle) { return angle.To(AngleUnit::Gradian); }>()
    .Method<"ToRadians", [](Angle& angle) { return angle.To(AngleUnit::Radian); }>()
    .Method<"ToTurns", [](Angle& angle) { return angle.To(AngleUnit::Turn); }>();

// A bare number means pixels, and percentages need Length.Percent. The unit is not bound, so
// IsAuto and IsNone are how scripts tell those two from a measured length.
const Bound length = Bind<L>("Length")
    .New<[](float pixels) { return L(pixels); }>()
    .Static<"Auto", &L::Auto>().Static<"None", &L::None>().Static<"Percent", &L::Percent>()
    .Operator<"__eq", [](L a, L b) { return a == b; }>()
    .Text<[](L& length) { return ToString(length); }>()
    .Property<"value", &L::Value, &L::SetValue>()
    .Method<"Equals", [](L& a, L b) { return a == b; }>()
    .Method<"IsAuto", &L::IsAuto>().Method<"IsNone", &L::IsNone>();

}  // namespace

}  // namespace Vaziza::Lua
