/*
 * Defines the plain value types of style properties and StyleValue, which holds one of them or a
 * keyword. Sheets, scripts and code all meet in these types: a setter stores a value and resets
 * the keyword, or stores a keyword over the value, and Value() works out from both what holds.
 * Memory layout is part of the contract, so fields can't be moved or added freely, nor names put
 * into the middle of an enumeration. Zeroed memory is a meaningful state, a StyleValue without a
 * keyword whose value is all zeros, and differs from the defaults of several types.
 */
#pragma once
#include <bit>
#include <concepts>

#include "base/EnumNames.h"

// The values that style properties take. World scripts and tweens copy them as raw bytes, so sizes, order and numbers
// of everything in here are fixed. No number is checked: whoever uses an enumeration treats what it doesn't know as its
// first value.
namespace Vaziza::Engine {

class Texture;
struct Sprite;

template <NamedEnum E>
std::string ToString(E value) {  // the name, or the number if it has none
  auto name = NameOf(value);
  return name.empty() ? fmt::to_string(static_cast<int32_t>(value)) : std::string(name);
}

// Numbers the names from 0 in the order given and makes them known to NameOf and EnumNames. A name
// put in the middle shifts the numbers after it. The same name can have different numbers:
// FlexStart is 1 in Align and 0 in Justify.
#define VAZIZA_ENUM(Name, ...)               \
  enum class Name : int32_t { __VA_ARGS__ }; \
  ENUM_NAMES(Name, __VA_ARGS__)

// Undefined has to stay 0, so that zeroed fields are a value and not a keyword.
VAZIZA_ENUM(StyleKeyword, Undefined, Null, Auto, None, Initial)  // Undefined: the value holds. Null: not set

VAZIZA_ENUM(Align, Auto, FlexStart, Center, FlexEnd, Stretch)
VAZIZA_ENUM(Justify, FlexStart, Center, FlexEnd, SpaceBetween, SpaceAround, SpaceEvenly)
VAZIZA_ENUM(FlexDirection, Column, ColumnReverse, Row, RowReverse)
VAZIZA_ENUM(Wrap, NoWrap, Wrap, WrapReverse)
VAZIZA_ENUM(DisplayStyle, Flex, None)
VAZIZA_ENUM(Position, Relative, Absolute)
VAZIZA_ENUM(Overflow, Visible, Hidden)
VAZIZA_ENUM(OverflowClipBox, PaddingBox, ContentBox)
VAZIZA_ENUM(Visibility, Visible, Hidden)
VAZIZA_ENUM(WhiteSpace, Normal, NoWrap, Pre, PreWrap)
VAZIZA_ENUM(TextOverflow, Clip, Ellipsis)
VAZIZA_ENUM(TextOverflowPosition, End, Start, Middle)
VAZIZA_ENUM(TextAnchor, UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft,
            LowerCenter, LowerRight)
VAZIZA_ENUM(FontStyle, Normal, Bold, Italic, BoldAndItalic)
VAZIZA_ENUM(Repeat, NoRepeat, Space, Round, Repeat)
VAZIZA_ENUM(BackgroundPositionKeyword, Center, Top, Bottom, Left, Right)
VAZIZA_ENUM(BackgroundSizeType, Length, Cover, Contain)
VAZIZA_ENUM(PickingMode, Position, Ignore)
VAZIZA_ENUM(TrickleDown, NoTrickleDown, TrickleDown)
VAZIZA_ENUM(AngleUnit, Degree, Gradian, Radian, Turn)
VAZIZA_ENUM(LengthUnit, Pixel, Percent, Auto, None)

// Vectors and colours that differ by rounding only.
bool IsClose(Vector3 a, Vector3 b);
// Opacity counts like the other three parts.
bool IsClose(const Color& a, const Color& b);

// Inside this namespace the name hides the length of a vector, which is then written Vaziza::Length.
class Length {
 public:
  static constexpr float Limit = 8388608;

  // A default length is 0 pixels, not auto.
  constexpr Length() = default;
  // Implicit, so that a plain number can be given wherever a length is expected.
  constexpr Length(float pixels) : Length(pixels, LengthUnit::Pixel) {}
  static constexpr Length Percent(float value) { return {value, LengthUnit::Percent}; }
  static constexpr Length Auto() { return {0, LengthUnit::Auto}; }
  static constexpr Length None() { return {0, LengthUnit::None}; }

  constexpr float Value() const { return _value; }
  // Keeps the value within the limit on both sides: 1e9 becomes 8388608. The unit stays as it is.
  // NaN fails both comparisons and is stored unchanged.
  constexpr void SetValue(float value) { _value = value < -Limit ? -Limit : value > Limit ? Limit : value; }
  constexpr LengthUnit Unit() const { return _unit; }
  constexpr bool IsAuto() const { return _unit == LengthUnit::Auto; }
  constexpr bool IsNone() const { return _unit == LengthUnit::None; }
  constexpr float ToPixels(float whole) const {  // 100% being the whole; 0 for keywords
    // 50% of a whole of 200 is 100, while 50 pixels are 50 whatever the whole.
    return _unit == LengthUnit::Percent ? whole * _value / 100 : _unit == LengthUnit::Pixel ? _value : 0;
  }
  // Value and unit both count, so 0 pixels and 0% are different lengths.
  friend constexpr bool operator==(Length, Length) = default;

 private:
  // Goes through SetValue, so that lengths made by the functions above keep within the limit too.
  constexpr Length(float value, LengthUnit unit) : _unit(unit) { SetValue(value); }

  float _value = 0;
  LengthUnit _unit = LengthUnit::Pixel;
};

struct Angle {
  float value = 0;
  AngleUnit unit = AngleUnit::Degree;

  float To(AngleUnit other) const;  // 0 if either unit is none of the four
  // Compares number and unit without converting. Use To() to compare angles of different units.
  friend constexpr bool operator==(Angle, Angle) = default;
};

// The flag of the transforms marks the value that stands for none; it counts in comparisons alone.
struct Rotate {
  Angle angle;
  Vector3 axis{0, 0, 1};
  bool isNone = false;

  // Has the same angle and axis as a default rotation; the flag alone tells the two apart.
  static constexpr Rotate None() { return {{}, {0, 0, 1}, true}; }
  friend bool operator==(const Rotate& a, const Rotate& b);
};

struct Scale {
  Vector3 value{1, 1, 1};
  bool isNone = false;

  constexpr Scale() = default;
  constexpr Scale(Vector3 factors) : value(factors) {}
  // Two factors leave the depth as it is, with 1 for z.
  constexpr Scale(Vector2 factors) : value{factors.x, factors.y, 1} {}
  // Scale has constructors, so it can't be filled from a list of its fields the way Rotate::None()
  // is.
  static constexpr Scale None() {
    Scale scale;
    scale.isNone = true;
    return scale;
  }
  friend bool operator==(const Scale& a, const Scale& b);
};

struct Translate {
  Length x, y;
  float z = 0;
  bool isNone = false;

  static constexpr Translate None() { return {{}, {}, 0, true}; }
  // Exact, also for z, unlike the comparison of scales, which allows for rounding.
  friend constexpr bool operator==(const Translate&, const Translate&) = default;
};

struct TransformOrigin {
  // The middle of the element. A StyleTransformOrigin made without a value holds 0 pixels instead,
  // since it starts from zero bytes.
  Length x = Length::Percent(50), y = Length::Percent(50);
  float z = 0;
  friend constexpr bool operator==(const TransformOrigin&, const TransformOrigin&) = default;
};

struct BackgroundPosition {
  BackgroundPositionKeyword keyword = BackgroundPositionKeyword::Center;
  Length offset;
  friend constexpr bool operator==(const BackgroundPosition&, const BackgroundPosition&) = default;
};

struct BackgroundRepeat {
  Repeat x = Repeat::NoRepeat, y = Repeat::NoRepeat;
  friend constexpr bool operator==(BackgroundRepeat, BackgroundRepeat) = default;
};

// Holds either a type such as Cover or two lengths, and each setter keeps these apart.
class BackgroundSize {
 public:
  constexpr BackgroundSize() = default;
  constexpr BackgroundSize(BackgroundSizeType type) : _type(type) {}
  constexpr BackgroundSize(Length x, Length y) : _x(x), _y(y) {}

  constexpr BackgroundSizeType SizeType() const { return _type; }
  // Assigns a whole new object, so both lengths go back to 0 pixels, even if the type is Length.
  constexpr void SetSizeType(BackgroundSizeType type) { *this = type; }
  constexpr Length X() const { return _x; }
  // Turns Cover or Contain back into lengths. The other one is then what the type left behind:
  // after Cover, SetX(10) gives 10 pixels by 0 pixels, not by auto.
  constexpr void SetX(Length x) { _x = x, _type = BackgroundSizeType::Length; }
  constexpr Length Y() const { return _y; }
  constexpr void SetY(Length y) { _y = y, _type = BackgroundSizeType::Length; }
  friend constexpr bool operator==(const BackgroundSize&, const BackgroundSize&) = default;

 private:
  BackgroundSizeType _type = BackgroundSizeType::Length;
  Length _x, _y;
};

struct TextShadow {
  Vector2 offset;
  float blurRadius = 0;
  // Clear, so that a default shadow can't be seen. A shadow read from a sheet without a colour is
  // black instead.
  Color color = Color::Clear();
  friend bool operator==(const TextShadow& a, const TextShadow& b);
};

// A picture behind an element, or the path of one, from a sheet.
struct Background {
  // These references make the type one that can't be copied as raw bytes, so StyleValue starts it
  // from its default and not from zero bytes.
  Ref<Texture> texture;      // render textures too
  Ref<const Sprite> sprite;  // instead of a texture
  Ref<const std::string> path;
  friend bool operator==(const Background& a, const Background& b);
};

std::string ToString(Length length);
std::string ToString(Angle angle);
std::string ToString(const Rotate& rotate);
std::string ToString(const Scale& scale);
std::string ToString(const Translate& translate);
std::string ToString(const TransformOrigin& origin);
std::string ToString(const BackgroundPosition& position);
std::string ToString(BackgroundRepeat repeat);
std::string ToString(const BackgroundSize& size);
std::string ToString(const TextShadow& shadow);
std::string ToString(const Color& color);

template <class T>
struct StyleValueFields {
  // The value comes first and the keyword after it, at an offset that depends on the size and
  // alignment of T.
  T stored{};
  StyleKeyword keyword = StyleKeyword::Undefined;
};
template <>
struct StyleValueFields<TextShadow> {
  // For shadows the keyword comes first. Whoever copies the bytes relies on this order, so it
  // can't be brought in line with the general template.
  StyleKeyword keyword = StyleKeyword::Undefined;
  TextShadow stored;
};

// Value() goes on to return after the check that calls this, which relies on it never coming back.
[[noreturn]] void ThrowNoValue(StyleKeyword keyword);

// A value, or a keyword in its place. The value stored before a keyword was set stays, and counts in comparisons. A
// length is the exception: its keyword and its unit go together.
template <class T>
class StyleValue {
 public:
  using ValueType = T;

  // Replaces the default of T by zero bytes: StyleScale() holds the factors 0, 0, 0 and not 1, 1,
  // 1.
  constexpr StyleValue() { _fields.stored = Zero(); }
  // Takes whatever converts to T, so a StyleLength can be made from a float. It goes through
  // SetValue, so that Length::Auto() sets the keyword as well.
  template <std::convertible_to<T> V>
  constexpr StyleValue(V&& value) : StyleValue() {
    SetValue(std::forward<V>(value));
  }
  constexpr StyleValue(StyleKeyword keyword) : StyleValue() { SetKeyword(keyword); }

  constexpr StyleKeyword Keyword() const { return _fields.keyword; }
  // Apart from lengths, this leaves the stored value alone: a StyleFloat of 5 set to None and then
  // to Undefined is 5 again. A length is overwritten to fit the keyword, with 0 pixels for Null
  // and Initial; Undefined leaves it as it is.
  constexpr void SetKeyword(StyleKeyword keyword) {
    _fields.keyword = keyword;
    if constexpr (std::same_as<T, Length>) {
      if (keyword == StyleKeyword::Auto) _fields.stored = Length::Auto();
      else if (keyword == StyleKeyword::None) _fields.stored = Length::None();
      else if (keyword != StyleKeyword::Undefined) _fields.stored = {};
    }
  }

  // Without a keyword this is the stored value. With one, the stored value is passed over, except
  // for lengths under Auto and None, and the type decides what comes instead: StyleFloat gives 0
  // under any keyword.
  constexpr T Value() const {
    auto keyword = _fields.keyword;
    if (keyword == StyleKeyword::Undefined) return _fields.stored;
    if constexpr (std::same_as<T, Length>) {
      if (keyword == StyleKeyword::Auto || keyword == StyleKeyword::None) return _fields.stored;
    } else if constexpr (std::same_as<T, Rotate> || std::same_as<T, Scale> || std::same_as<T, Translate> ||
                         std::same_as<T, TransformOrigin>) {
      // Undefined has returned above, so this refuses Auto and numbers that are no keyword.
      if (keyword != StyleKeyword::Null && keyword != StyleKeyword::None && keyword != StyleKeyword::Initial)
        ThrowNoValue(keyword);
      // An origin has no value for none and gives its default, 50% and 50%. A translation gives
      // None() under all three keywords, while rotations and scales tell Initial, their default,
      // from None().
      if constexpr (std::same_as<T, TransformOrigin>) return T();
      else if constexpr (std::same_as<T, Translate>) return T::None();
      else return keyword == StyleKeyword::Initial ? T() : T::None();
    }
    return Zero();
  }
  constexpr void SetValue(T value) {
    _fields.keyword = StyleKeyword::Undefined;
    if constexpr (std::same_as<T, Length>) {
      // Keeps the keyword in step with the unit, so Keyword() tells Auto from a number without a
      // look at the length.
      if (value.IsAuto()) _fields.keyword = StyleKeyword::Auto;
      if (value.IsNone()) _fields.keyword = StyleKeyword::None;
    }
    _fields.stored = std::move(value);
  }

  friend constexpr bool operator==(const StyleValue& a, const StyleValue& b) {
    // The stored values are compared under a keyword too: a StyleFloat of 5 set to None differs
    // from StyleFloat(StyleKeyword::None), which holds 0.
    if (a._fields.keyword != b._fields.keyword) return false;
    if constexpr (std::same_as<T, Color>) return IsClose(a._fields.stored, b._fields.stored);
    else return a._fields.stored == b._fields.stored;
  }
  friend std::string ToString(const StyleValue& value) {
    // The keyword goes first, so an automatic StyleLength is written with the keyword's name,
    // "Auto", and not as "auto" like a bare Length.
    if (value._fields.keyword != StyleKeyword::Undefined) return ToString(value._fields.keyword);
    if constexpr (std::is_arithmetic_v<T>) return fmt::to_string(value._fields.stored);
    else return ToString(value._fields.stored);
  }

 private:
  // bit_cast demands a trivially copyable type and, unlike memset, works in constant expressions.
  // Types with references, such as Background, take their default instead.
  static constexpr T Zero() {  // all bytes zero, unlike most defaults
    if constexpr (std::is_trivially_copyable_v<T>) return std::bit_cast<T>(std::array<std::byte, sizeof(T)>{});
    else return T();
  }

  StyleValueFields<T> _fields;
};

using StyleFloat = StyleValue<float>;
using StyleInt = StyleValue<int32_t>;
using StyleColor = StyleValue<Color>;
using StyleLength = StyleValue<Length>;
using StyleRotate = StyleValue<Rotate>;
using StyleScale = StyleValue<Scale>;
using StyleTranslate = StyleValue<Translate>;
using StyleTransformOrigin = StyleValue<TransformOrigin>;
using StyleBackground = StyleValue<Background>;
using StyleBackgroundPosition = StyleValue<BackgroundPosition>;
using StyleBackgroundRepeat = StyleValue<BackgroundRepeat>;
using StyleBackgroundSize = StyleValue<BackgroundSize>;
using StyleTextShadow = StyleValue<TextShadow>;

}  // namespace Vaziza::Engine
