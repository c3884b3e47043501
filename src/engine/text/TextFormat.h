#pragma once
#include "engine/ui/StyleValues.h"

namespace Vaziza::Engine {

enum class LanguageDirection : uint8_t { LeftToRight, RightToLeft };

// Labels get right-to-left text shaped and in display order; it is drawn from left to right as it stands. What is being
// edited is in logical order, the order of typing, and put in display order here.
enum class TextOrder : uint8_t { Display, Logical };

struct TextFormat {
  std::string font{};  // a family of the font list; empty for the program's own
  float size = 16;
  FontStyle fontStyle = FontStyle::Normal;
  Color color = Color::Black();
  float letterSpacing = 0, wordSpacing = 0, paragraphSpacing = 0;
  TextAnchor anchor = TextAnchor::UpperLeft;
  WhiteSpace whiteSpace = WhiteSpace::Normal;
  TextOverflow overflow = TextOverflow::Clip;  // an ellipsis cuts lines, and words that are wider than one
  TextOverflowPosition overflowPosition = TextOverflowPosition::End;
  LanguageDirection direction = LanguageDirection::LeftToRight;
  TextOrder order = TextOrder::Display;
  bool richText = true;
  bool escapeSequences = false;
};

}  // namespace Vaziza::Engine
