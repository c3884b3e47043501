#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Geometry.h"
#include "engine/text/FontLibrary.h"

namespace Vaziza::Engine {

// What tags say about the characters from `begin` to the next span. What they leave alone is the text's own style.
struct TextSpan {
  uint32_t begin = 0;
  bool bold = false, italic = false, strike = false, underline = false;
  bool together = false;   // no line break within
  uint8_t alpha = 255;     // at most
  float size = 0;          // 0: the style's
  float lineHeight = 0;    // 0: the font's
  float rotation = 0;      // of each character, in degrees, against the clock
  std::optional<Color32> color;
  std::optional<TextGradient> gradient;
  int link = -1;  // which of the links
};

// Something that stands in the text like a character and is none.
struct TextObject {
  uint32_t at;
  float space = 0;          // a gap of this width, else a sprite:
  std::string asset, name;  // no asset: the program's emojis
  Vector2 size;             // in a font of size 1
  bool tinted = false;      // takes the text's colour
};

struct RichText {
  std::string text;  // as it is shown, without tags
  std::vector<TextSpan> spans;  // never empty; the first begins at 0
  std::vector<TextObject> objects;
  std::vector<std::string> links;
};

// Finds what tags name. What is not found leaves the tag in the text.
struct RichTextAssets {
  std::function<std::optional<TextGradient>(std::string_view name)> gradient;
  std::function<std::optional<Vector2>(std::string_view asset, std::string_view name)> sprite;  // its size, see above
};

// Tags may end in any order: each kind counts for itself. Those without an end hold to the end of the text, and what is
// no tag, or one with a wrong value, is text. Emojis named by their code points ("1F44D-1F3FD") become characters
// where there is no such sprite. Escape sequences never make a tag.
RichText ReadRichText(std::string_view source, bool tags, bool escapes, const RichTextAssets& assets);

}  // namespace Vaziza::Engine
