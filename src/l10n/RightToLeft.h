#pragma once

namespace Vaziza::Localization {

class RightToLeft {
 public:
  // The current language is written from right to left: layouts, swipes and animations are mirrored.
  static bool IsEnabled();

  // Whether the text as a whole is written that way: an English one with an Arabic name in it is not.
  static bool IsRightToLeft(const std::string& text);

  // What to draw for a text, in whatever language the program is: one that holds Arabic or Hebrew is shaped and in
  // display order, any other stays as it is. Only for texts that were not fixed before.
  static std::string Fix(std::string text);
};

}  // namespace Vaziza::Localization
