#pragma once
#include <cstdint>
#include <string>

#include "base/Color.h"

namespace Vaziza::Engine {

// Scripts and stored styles know these by their numbers, and may bring others: those count as the first.
enum class TextAnchor : int32_t {
  UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight
};
enum class FontStyle : int32_t { Normal, Bold, Italic, BoldAndItalic };
enum class WhiteSpace : int32_t { Normal, NoWrap, Pre, PreWrap };  // the first two show runs of blanks as one
enum class TextOverflow : int32_t { Clip, Ellipsis };
enum class TextOverflowPosition : int32_t { End, Start, Middle };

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
  TextOverflow overflow = TextOverflow::Clip;  // an ellipsis needs a text that does not wrap
  TextOverflowPosition overflowPosition = TextOverflowPosition::End;
  LanguageDirection direction = LanguageDirection::LeftToRight;
  TextOrder order = TextOrder::Display;
  bool richText = true;
  bool escapeSequences = false;
};

}  // namespace Vaziza::Engine
