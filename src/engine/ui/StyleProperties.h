/*
 * Holds the resolved style values of an element in four groups, and one macro list that ties each
 * property to its group, its member and what a change makes necessary. The enum and the table of
 * infos are both made from that list, so the number of a property is also its place in the table.
 * A new property therefore needs a member in a group and a line in the list, and nothing else
 * here.
 */
#pragma once
#include "engine/Plane.h"
#include "engine/ui/StyleValues.h"

namespace Vaziza::Engine {

// The resolved values, in the groups that change and are shared together. What stands here are the defaults.
struct LayoutStyle {
  Length width = Length::Auto(), height = Length::Auto();
  // Where no value is written, the default is that of Length itself. The maximums start as none,
  // so they set no limit.
  Length minWidth, minHeight, maxWidth = Length::None(), maxHeight = Length::None();
  Length flexBasis = Length::Auto();
  // Each side is a property of its own in the list: inset.left is Left, or "left" in a sheet.
  Sides<Length> inset{Length::Auto(), Length::Auto(), Length::Auto(), Length::Auto()};
  // Margins count as Layout alone in the list, but paddings as Both, so a change of padding asks
  // for a new mesh too.
  Sides<Length> margin, padding;
  Sides<float> border;
  float flexGrow = 0, flexShrink = 1;
  Align alignContent = Align::FlexStart, alignItems = Align::Stretch, alignSelf = Align::Auto;
  Justify justifyContent = Justify::FlexStart;
  // Not the defaults of CSS in browsers, where the direction starts as row and the position as
  // static.
  FlexDirection flexDirection = FlexDirection::Column;
  Wrap flexWrap = Wrap::NoWrap;
  Position position = Position::Relative;
  DisplayStyle display = DisplayStyle::Flex;
  // Defaulted, so a new member is compared without further work. A float that is NaN makes a style
  // unequal even to itself.
  friend bool operator==(const LayoutStyle&, const LayoutStyle&) = default;
};

struct TextStyle {  // children inherit these
  Color color = Color::Black();
  Length fontSize = 14;  // always resolved to pixels
  Length letterSpacing, wordSpacing, paragraphSpacing;
  float outlineWidth = 0;
  Color outlineColor = Color::Clear();
  TextShadow shadow;
  WhiteSpace whiteSpace = WhiteSpace::Normal;
  // The names of members may differ from those of properties: this one is TextAlign in the list.
  // Sheets and tweens go by the property.
  TextAnchor align = TextAnchor::UpperLeft;
  FontStyle fontStyle = FontStyle::Normal;
  // The only one of this group whose change has the impact None. It stands here because being in
  // the Text group is what makes a property inherited.
  Visibility visibility = Visibility::Visible;
  friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

// Every property of this group has the impact Mesh and none is inherited, so a change here asks
// for no new layout.
struct BoxStyle {
  Color backgroundColor = Color::Clear();
  Background background;
  // Two properties, one for each axis, so that either can be set without the other.
  BackgroundPosition backgroundX, backgroundY;
  BackgroundRepeat backgroundRepeat;
  BackgroundSize backgroundSize{Length::None(), Length::None()};  // all of the box; drawings keep their proportions
  Color tint = Color::White();
  Sides<int32_t> slice;
  float sliceScale = 1;
  Sides<Color> borderColor{Color::Black(), Color::Black(), Color::Black(), Color::Black()};
  Length topLeftRadius, topRightRadius, bottomLeftRadius, bottomRightRadius;
  Overflow overflow = Overflow::Visible;
  OverflowClipBox clipBox = OverflowClipBox::PaddingBox;
  TextOverflow textOverflow = TextOverflow::Clip;
  TextOverflowPosition textOverflowPosition = TextOverflowPosition::End;
  friend bool operator==(const BoxStyle&, const BoxStyle&) = default;
};

// The list gives all of these the impact None: a change of place, turn, scale or opacity needs
// neither a new layout nor a new mesh.
struct TransformStyle {
  Translate translate;
  Rotate rotate;
  Scale scale;
  TransformOrigin origin;
  float opacity = 1;
  friend bool operator==(const TransformStyle&, const TransformStyle&) = default;
};

// The values are bits: Both is Mesh | Layout, 1 | 2 = 3.
enum class StyleImpact : uint8_t { None = 0, Mesh = 1, Layout = 2, Both = 3 };  // what has to be made anew
// True if the two share a bit. Both includes Layout, as 3 & 2 = 2, but None includes nothing, not
// even None. Asked with Both as the part, it is true for Mesh alone as well.
constexpr bool Includes(StyleImpact impact, StyleImpact part) {
  return (static_cast<int>(impact) & static_cast<int>(part)) != 0;
}

// All properties that can be set inline: name, group and member of the resolved value, impact of a change. The name
// reads "background-color" in sheets and "backgroundColor" for tweens.
#define VAZIZA_STYLE_PROPERTIES(P)                             \
  P(Width, Layout, width, Layout)                              \
  P(Height, Layout, height, Layout)                            \
  P(MinWidth, Layout, minWidth, Layout)                        \
  P(MinHeight, Layout, minHeight, Layout)                      \
  P(MaxWidth, Layout, maxWidth, Layout)                        \
  P(MaxHeight, Layout, maxHeight, Layout)                      \
  P(FlexBasis, Layout, flexBasis, Layout)                      \
  P(Left, Layout, inset.left, Layout)                          \
  P(Top, Layout, inset.top, Layout)                            \
  P(Right, Layout, inset.right, Layout)                        \
  P(Bottom, Layout, inset.bottom, Layout)                      \
  P(MarginLeft, Layout, margin.left, Layout)                   \
  P(MarginTop, Layout, margin.top, Layout)                     \
  P(MarginRight, Layout, margin.right, Layout)                 \
  P(MarginBottom, Layout, margin.bottom, Layout)               \
  P(PaddingLeft, Layout, padding.left, Both)                   \
  P(PaddingTop, Layout, padding.top, Both)                     \
  P(PaddingRight, Layout, padding.right, Both)                 \
  P(PaddingBottom, Layout, padding.bottom, Both)               \
  P(BorderLeftWidth, Layout, border.left, Both)                \
  P(BorderTopWidth, Layout, border.top, Both)                  \
  P(BorderRightWidth, Layout, border.right, Both)              \
  P(BorderBottomWidth, Layout, border.bottom, Both)            \
  P(FlexGrow, Layout, flexGrow, Layout)                        \
  P(FlexShrink, Layout, flexShrink, Layout)                    \
  P(AlignContent, Layout, alignContent, Layout)                \
  P(AlignItems, Layout, alignItems, Layout)                    \
  P(AlignSelf, Layout, alignSelf, Layout)                      \
  P(JustifyContent, Layout, justifyContent, Layout)            \
  P(FlexDirection, Layout, flexDirection, Layout)              \
  P(FlexWrap, Layout, flexWrap, Layout)                        \
  P(Position, Layout, position, Layout)                        \
  P(Display, Layout, display, Layout)                          \
  P(Color, Text, color, Mesh)                                  \
  P(FontSize, Text, fontSize, Both)                            \
  P(LetterSpacing, Text, letterSpacing, Both)                  \
  P(WordSpacing, Text, wordSpacing, Both)                      \
  P(ParagraphSpacing, Text, paragraphSpacing, Both)            \
  P(TextOutlineWidth, Text, outlineWidth, Mesh)                \
  P(TextOutlineColor, Text, outlineColor, Mesh)                \
  P(TextShadow, Text, shadow, Mesh)                            \
  P(WhiteSpace, Text, whiteSpace, Both)                        \
  P(TextAlign, Text, align, Mesh)                              \
  P(FontStyleAndWeight, Text, fontStyle, Both)                 \
  P(Visibility, Text, visibility, None)                        \
  P(BackgroundColor, Box, backgroundColor, Mesh)               \
  P(BackgroundImage, Box, background, Mesh)                    \
  P(BackgroundPositionX, Box, backgroundX, Mesh)               \
  P(BackgroundPositionY, Box, backgroundY, Mesh)               \
  P(BackgroundRepeat, Box, backgroundRepeat, Mesh)             \
  P(BackgroundSize, Box, backgroundSize, Mesh)                 \
  P(BackgroundImageTintColor, Box, tint, Mesh)                 \
  P(SliceLeft, Box, slice.left, Mesh)                          \
  P(SliceTop, Box, slice.top, Mesh)                            \
  P(SliceRight, Box, slice.right, Mesh)                        \
  P(SliceBottom, Box, slice.bottom, Mesh)                      \
  P(SliceScale, Box, sliceScale, Mesh)                         \
  P(BorderLeftColor, Box, borderColor.left, Mesh)              \
  P(BorderTopColor, Box, borderColor.top, Mesh)                \
  P(BorderRightColor, Box, borderColor.right, Mesh)            \
  P(BorderBottomColor, Box, borderColor.bottom, Mesh)          \
  P(BorderTopLeftRadius, Box, topLeftRadius, Mesh)             \
  P(BorderTopRightRadius, Box, topRightRadius, Mesh)           \
  P(BorderBottomLeftRadius, Box, bottomLeftRadius, Mesh)       \
  P(BorderBottomRightRadius, Box, bottomRightRadius, Mesh)     \
  P(Overflow, Box, overflow, Mesh)                             \
  P(OverflowClipBox, Box, clipBox, Mesh)                       \
  P(TextOverflow, Box, textOverflow, Mesh)                     \
  P(TextOverflowPosition, Box, textOverflowPosition, Mesh)     \
  P(Translate, Transform, translate, None)                     \
  P(Rotate, Transform, rotate, None)                           \
  P(Scale, Transform, scale, None)                             \
  P(TransformOrigin, Transform, origin, None)                  \
  P(Opacity, Transform, opacity, None)

// Numbered from 0 in the order of the list, so moving a line there changes the numbers. One byte
// has room for 256 properties.
enum class StyleProperty : uint8_t {
// Takes the name alone; the group, the member and the impact fall into the dots.
#define P(Name, ...) Name,
  VAZIZA_STYLE_PROPERTIES(P)
#undef P
};

struct StylePropertyInfo {
  StyleProperty property;
  // The entry owns both names, and the lookup by name keeps views of them, so they must not change
  // once the table is made.
  std::string sheetName;   // "background-color"
  std::string memberName;  // "backgroundColor"
  // True for the Text group and false for the others: Color is inherited, Opacity is not.
  bool isInherited;
  StyleImpact impact;
};
// Made on the first call and kept to the end of the program, so pointers to entries may be held.
std::span<const StylePropertyInfo> StyleProperties();  // by number
// The range isn't checked: the value must be one of the enum, as a number cast from elsewhere
// could lie past the end.
inline const StylePropertyInfo& InfoOf(StyleProperty property) { return StyleProperties()[static_cast<int>(property)]; }
// The case of letters counts: "minWidth" and "min-width" are found, "MinWidth" is not. Nor is
// "margin", as only its four sides are in the list.
const StylePropertyInfo* FindStyleProperty(std::string_view name);  // by either name; none if there is no such

}  // namespace Vaziza::Engine
