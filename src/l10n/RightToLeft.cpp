#include "l10n/RightToLeft.h"

#include <unicode/uchar.h>

#include "core/RichText.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "native/codecs/Codecs.h"

namespace Vaziza::Localization {

namespace {

// Web addresses, hashtags and names of users say nothing of the language around them.
bool IsLatinAnywhere(std::string_view word) {
  return word.starts_with('@') || word.starts_with('#') || word.starts_with("www.") || word.contains("://");
}

}  // namespace

bool RightToLeft::IsEnabled() {
  auto* database = LocalizationManager::Database();
  return database && database->Language() && database->Language()->IsRTL();
}

// Most of the letters decide, wherever they stand: many texts begin with somebody's name. Those of an Arabic program
// may have long names in them: "Go back to …" stays Arabic whatever the room is called.
bool RightToLeft::IsRightToLeft(const std::string& text) {
  if (!IsArabicOrHebrew(text.c_str())) return false;
  const auto words = RichTextUtils::RemoveAllTags(text);
  if (words.starts_with("\u200E")) return false;  // a text of the program's own
  if (words.starts_with("\u200F")) return true;   // what somebody says, behind a name
  int rightToLeft = 0, leftToRight = 0;
  for (auto word : Split(Replace(words, "\n", " "), ' ')) {
    if (IsLatinAnywhere(word)) continue;
    while (!word.empty()) {
      auto direction = u_charDirection(static_cast<UChar32>(TakeCodePoint(word)));
      rightToLeft += direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
      leftToRight += direction == U_LEFT_TO_RIGHT;
      if (rightToLeft > 0 && leftToRight == 0 && IsEnabled()) return true;  // it begins so
    }
  }
  return rightToLeft * (IsEnabled() ? 2 : 1) >= leftToRight;
}

std::string RightToLeft::Fix(std::string text) {
  if (!IsArabicOrHebrew(text.c_str())) return text;
  auto ordered = text;
  if (!IsRightToLeft(text)) {  // Unicode's marks around each line say so; they are gone from what is drawn
    constexpr std::string_view begin = "\u202A", end = "\u202C";
    ordered = fmt::format("{}{}{}", begin, Replace(text, "\n", fmt::format("{}\n{}", end, begin)), end);
  }
  int32_t size = ShapeArabicLength(ordered.c_str());
  if (size < 1) return text;
  std::string shaped(size, 0);
  if (ShapeArabic(ordered.c_str(), shaped.data(), size) != 0) return text;
  shaped.pop_back();  // the zero at its end
  return shaped;
}

}  // namespace Vaziza::Localization
