/*
 * Pins down the plain values behind styles: their layout in memory, their texts, how a keyword
 * covers a value, and how they compare and convert. Sizes and offsets are checked while compiling,
 * the rest by tests that need neither panel nor sheet. The last tests look at the inline style of
 * a single element and at the table of style properties.
 */
#include "engine/ui/VisualElement.h"

namespace Vaziza::Engine {

// World scripts and tweens copy these as bytes.
static_assert(sizeof(Angle) == 8 && sizeof(Length) == 8 && sizeof(Rotate) == 24 && sizeof(Scale) == 16);
static_assert(sizeof(Translate) == 24 && sizeof(TransformOrigin) == 20 && sizeof(BackgroundPosition) == 12);
static_assert(sizeof(BackgroundRepeat) == 8 && sizeof(BackgroundSize) == 20 && sizeof(TextShadow) == 28);
static_assert(sizeof(StyleFloat) == 8 && sizeof(StyleInt) == 8);
// Each wrapper is its value and four bytes for the keyword: 8 + 4 for a length, 16 + 4 for a
// colour.
static_assert(sizeof(StyleLength) == 12 && sizeof(StyleColor) == 20);
static_assert(sizeof(StyleRotate) == 28 && sizeof(StyleScale) == 20 && sizeof(StyleTranslate) == 28);
static_assert(sizeof(StyleTransformOrigin) == 24 && sizeof(StyleTextShadow) == 32 && sizeof(StyleBackgroundSize) == 24);
// Sizes alone would not notice members that changed places, so the position of the flag is checked
// too: after the numbers, at 20 of 24 bytes in Rotate.
static_assert(offsetof(Rotate, isNone) == 20 && offsetof(Scale, isNone) == 12 && offsetof(Translate, isNone) == 20);

TEST(StyleValues, KeepTheirByteImages) {
  // Mirrors the expected order of the members, with the keyword last. Reordering the real type
  // would put other numbers into these fields.
  struct { float value; int unit, keyword; } length;
  StyleLength auto_ = Length::Auto();
  std::memcpy(&length, &auto_, sizeof length);
  // Auto is stored twice, as the unit of the length and as the keyword, and here both happen to be
  // 2.
  EXPECT_EQ(length.unit, 2);
  EXPECT_EQ(length.keyword, 2);

  // Here the keyword comes first, unlike in the length above.
  struct { int keyword; float x, y, blur, r, g, b, a; } shadow;
  StyleTextShadow initial = StyleKeyword::Initial;
  std::memcpy(&shadow, &initial, sizeof shadow);
  EXPECT_EQ(shadow.keyword, 4);
  EXPECT_EQ(shadow.a, 0);
}

TEST(StyleValues, SayWhatTheyAre) {
  // The table owns the texts, since ToString returns them by value. A zero length has no unit in
  // its text, and an enum value without a name is written as its number.
  const std::pair<std::string, std::string_view> texts[] = {
      {ToString(Length(12)), "12px"},
      {ToString(Length()), "0"},
      {ToString(Length::Percent(50)), "50%"},
      {ToString(Length::Auto()), "auto"},
      {ToString(StyleLength(StyleKeyword::None)), "None"},
      {ToString(Angle{100, AngleUnit::Gradian}), "100grad"},
      {ToString(Rotate{{90}}), "90deg (0.00, 0.00, 1.00)"},
      {ToString(Rotate::None()), "0 (0.00, 0.00, 1.00)"},
      {ToString(Scale::None()), "(1.00, 1.00, 1.00)"},
      {ToString(StyleTranslate(Translate{5, Length::Percent(10), 2})), "5px 10% 2"},
      {ToString(TransformOrigin()), "50% 50% 0"},
      {ToString(BackgroundPosition{BackgroundPositionKeyword::Top, {}}), "(type:Top x:0)"},
      {ToString(BackgroundRepeat{Repeat::Repeat, Repeat::Space}), "(x:Repeat, y:Space)"},
      {ToString(BackgroundSize(BackgroundSizeType::Cover)), "(sizeType:Cover x:0, y:0)"},
      {ToString(TextShadow{{1, 2}, 3, Color::White()}),
       "offset=(1.00, 2.00), blurRadius=3, color=RGBA(1.000, 1.000, 1.000, 1.000)"},
      {ToString(StyleFloat(1.5)), "1.5"},
      {ToString(TextAnchor::MiddleCenter), "MiddleCenter"},
      {ToString(static_cast<Align>(9)), "9"},
  };
  for (auto& [text, expected] : texts) EXPECT_EQ(text, expected);
}

TEST(StyleValues, HideTheirValueUnderAKeyword) {
  StyleFloat number = 1.5;
  number.SetKeyword(StyleKeyword::Initial);
  // The keyword only covers the number: it reads as 0 meanwhile, and the 1.5 is back once the
  // keyword is gone.
  EXPECT_EQ(number.Value(), 0);
  number.SetKeyword(StyleKeyword::Undefined);
  EXPECT_EQ(number.Value(), 1.5);

  StyleLength length = 10;
  // For lengths the keyword replaces the value, so Auto is what remains and the 10 is lost.
  length.SetKeyword(StyleKeyword::Auto);
  length.SetKeyword(StyleKeyword::Undefined);
  EXPECT_EQ(length.Value(), Length::Auto());
  EXPECT_EQ(StyleLength(Length::None()).Keyword(), StyleKeyword::None);

  EXPECT_EQ(StyleTransformOrigin(StyleKeyword::Null).Value(), TransformOrigin());
  EXPECT_EQ(StyleTranslate(StyleKeyword::Initial).Value(), Translate::None());
  // A rotation has no meaning for auto, so asking for its value throws instead of giving a
  // default.
  EXPECT_THROW(StyleRotate(StyleKeyword::Auto).Value(), Error);

  StyleColor none = StyleKeyword::None, hidden = Color::White();
  hidden.SetKeyword(StyleKeyword::None);
  EXPECT_EQ(none.Value(), hidden.Value());
  // Both read the same, but comparing also sees the white still stored beneath the keyword.
  EXPECT_NE(none, hidden);
}

TEST(StyleValues, CompareAndConvert) {
  // Lengths are held within Limit on both sides.
  EXPECT_EQ(Length(1e9f).Value(), Length::Limit);
  EXPECT_EQ(Length::Percent(-1e9f).Value(), -Length::Limit);
  EXPECT_NE(Length(), Length::Percent(0));
  EXPECT_EQ(Scale::None(), Scale(Vector2{1, 1}));
  EXPECT_NE(Rotate::None(), Rotate{});
  EXPECT_NE(Translate::None(), Translate{});
  // Colours compare with a tolerance; these two differ by about a millionth in alpha.
  EXPECT_EQ(StyleColor(Color{1, 0, 0, 1}), StyleColor(Color{1, 0, 0, 1.000001f}));
  EXPECT_EQ((Angle{1, AngleUnit::Turn}.To(AngleUnit::Degree)), 360);
  EXPECT_FLOAT_EQ((Angle{3.1415927f, AngleUnit::Radian}.To(AngleUnit::Turn)), 0.5f);
  // An unknown unit gives 0 rather than an error.
  EXPECT_EQ((Angle{90, static_cast<AngleUnit>(7)}.To(AngleUnit::Degree)), 0);

  BackgroundSize size = BackgroundSizeType::Cover;
  // Setting a side turns Cover into an explicit size, and choosing a type again drops the 5.
  size.SetX(5);
  EXPECT_EQ(size, BackgroundSize(5, Length()));
  size.SetSizeType(BackgroundSizeType::Contain);
  EXPECT_EQ(size.X(), Length());
}

TEST(InlineStyle, ReadsWhatWasWritten) {
  auto element = Make<VisualElement>();
  auto& style = element->Style();
  // What was never written reads as Null, not as auto or 0.
  EXPECT_EQ(style.Width(), StyleLength(StyleKeyword::Null));
  style.SetWidth(Length::Auto());
  EXPECT_EQ(style.Width().Keyword(), StyleKeyword::Auto);
  style.SetWidth(1e9f);
  EXPECT_EQ(style.Width().Value(), Length(Length::Limit));
  // This is 2 to the 24th plus 1, the first whole number a float cannot hold, so it comes back one
  // smaller.
  style.SetSliceTop(16777217);
  EXPECT_EQ(style.SliceTop().Value(), 16777216);
  // A number without an enumerator is kept as it is.
  style.SetAlignItems(static_cast<Align>(17));
  EXPECT_EQ(static_cast<int>(style.AlignItems().Value()), 17);

  StyleFloat hidden = 1.5;
  hidden.SetKeyword(StyleKeyword::Initial);
  style.SetOpacity(hidden);
  // The 1.5 under the keyword does not come back: what is read equals a plain Initial.
  EXPECT_EQ(style.Opacity(), StyleFloat(StyleKeyword::Initial));

  style.SetWidth(StyleKeyword::Null);
  style.SetOpacity(StyleKeyword::Null);
  style.SetSliceTop(StyleKeyword::Null);
  style.SetAlignItems(StyleKeyword::Null);
  // Writing Null to the four properties set above removes them, so nothing is left behind.
  EXPECT_TRUE(style.IsEmpty());
}

TEST(StyleProperties, AreFoundByBothNames) {
  // Has to be changed together with the table whenever a property is added or removed.
  EXPECT_EQ(StyleProperties().size(), 74u);
  auto* color = FindStyleProperty("background-color");
  ASSERT_TRUE(color);
  EXPECT_EQ(color->property, StyleProperty::BackgroundColor);
  // Both spellings lead to the same entry and not to an equal copy, so entries can be compared by
  // address.
  EXPECT_EQ(color, FindStyleProperty("backgroundColor"));
  EXPECT_EQ(color, &InfoOf(StyleProperty::BackgroundColor));
  EXPECT_FALSE(color->isInherited);
  EXPECT_TRUE(FindStyleProperty("visibility")->isInherited);
  EXPECT_FALSE(FindStyleProperty("gap"));
}

}  // namespace Vaziza::Engine
