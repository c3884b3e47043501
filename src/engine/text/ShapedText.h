#pragma once
#include <memory>

#include "engine/text/RichText.h"

namespace Vaziza::Engine {

// A text whose glyphs are known. It fits every width, colour and size, so it is kept and laid out again as needed.
struct ShapedText {
  struct Run {  // glyphs of one font and span
    const Font* font;
    uint32_t span;
    int object = -1;  // which one, if this is no text
    bool slanted = false, cursive = false;
  };
  struct Glyph {
    uint32_t id;
    float x, y;  // from where its cluster begins, at size 1; y upwards
  };
  struct Cluster {  // characters and glyphs that cannot be told apart; in the order of reading
    uint32_t begin, end;  // in the text
    uint32_t glyphs;  // where its glyphs begin
    uint32_t run;
    float advance;  // at size 1
    uint8_t direction = 0;  // odd: from right to left
    bool breakBefore = false, blank = false, lineFeed = false;
  };

  RichText source;
  std::vector<Run> runs;
  std::vector<Glyph> glyphs;
  std::vector<Cluster> clusters;  // and one more, at the end, that stands for nothing
  FontMetrics metrics;            // of every line, whatever fonts the characters come from
  Run ellipsis{};
  uint32_t ellipsisGlyph = 0;
  float ellipsisAdvance = 0;
  bool isTurned = false;  // from right to left and in display order: it is read in another order than it has
};

std::shared_ptr<const ShapedText> ShapeText(RichText source, const TextFormat& format, FontLibrary& fonts);

}  // namespace Vaziza::Engine
