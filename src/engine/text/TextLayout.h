#pragma once
#include <limits>

#include "engine/text/ShapedText.h"

namespace Vaziza::Engine {

// All places are in interface units from the top left corner of the text's box; y goes down.

struct TextGlyph {
  const Font* font;
  uint32_t id;
  float size;
  Vector2 position;  // where it stands on the line
  float width;
  float rotation;  // around its middle, in degrees, against the clock
  bool slanted;
  Color32 top, bottom;  // pictures, such as emojis, take their opacity alone
};
struct TextBar {  // strikes a text out or underlines it
  Rect area;
  Color32 color;
};
struct TextSprite {
  std::string asset, name;
  Rect area;
  float rotation;
  Color32 tint;
};
struct TextLink {  // one for each line, and more where the style changes within
  std::string id;
  Rect area;
};

struct TextCharacter {  // or several that share a glyph
  uint32_t begin, end;  // in the shown text
  float x, width;
  bool rightToLeft;
};
struct TextLine {
  uint32_t begin, end;  // in the shown text, without the line feed
  Rect area;
  float baseline;
  std::vector<TextCharacter> characters;  // from left to right
  bool wrapped;  // the next line goes on with the same paragraph
};

// A place between two characters. Where a line wraps, its end and the next one's start are the same place in the text.
struct TextCaret {
  size_t position = 0;
  bool atLineEnd = false;
  friend bool operator==(const TextCaret&, const TextCaret&) = default;
};

constexpr float Unbounded = std::numeric_limits<float>::infinity();

Vector2 Measure(const ShapedText& text, const TextFormat& format, float maxWidth);

// A text in its place, ready to be drawn, with the places of its characters.
class TextLayout {
 public:
  TextLayout() = default;
  TextLayout(std::shared_ptr<const ShapedText> text, const TextFormat& format, Vector2 box);

  Vector2 size;
  bool isElided = false;
  std::vector<TextLine> lines;
  std::vector<TextGlyph> glyphs;
  std::vector<TextBar> bars;
  std::vector<TextSprite> sprites;
  std::vector<TextLink> links;

  // What is shown, without tags; positions count its bytes.
  std::string_view Text() const { return _text ? std::string_view(_text->source.text) : std::string_view(); }
  const TextLink* LinkAt(Vector2 point) const;
  TextCaret CaretAt(Vector2 point) const;  // the nearest
  size_t LineOf(TextCaret caret) const;
  Rect AreaOf(TextCaret caret) const;  // without width
  std::vector<Rect> AreasOf(size_t begin, size_t end) const;  // of selected characters

 private:
  float Edge(const TextCharacter& character, size_t position) const;

  std::shared_ptr<const ShapedText> _text;
};

}  // namespace Vaziza::Engine
