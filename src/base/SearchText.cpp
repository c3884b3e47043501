/*
 * Folds text for searching: lowers it, has ICU split letters from their accents, then copies the
 * code points without the accents and with plain spellings for letters that do not split.
 */
#include "base/SearchText.h"

#include <unicode/normalizer2.h>
#include <unicode/unistr.h>

#include <algorithm>
#include <utility>

#include "base/Text.h"

namespace Vaziza {

namespace {

// Letters that Unicode doesn't take apart.
constexpr std::pair<char32_t, std::string_view> Plain[] = {
    {U'ß', "ss"}, {U'æ', "ae"}, {U'ð', "d"}, {U'ø', "o"}, {U'þ', "th"},
    {U'đ', "d"},  {U'ħ', "h"},  {U'ı', "i"}, {U'ł', "l"}, {U'œ', "oe"},
};

// The block of combining diacritical marks; marks outside it stay in the text.
bool IsAccent(char32_t letter) { return letter >= 0x300 && letter < 0x370; }

}  // namespace

std::string ToSearchText(std::string_view text) {
  auto lower = ToLower(text);
  if (std::ranges::all_of(lower, [](char letter) { return uint8_t(letter) < 0x80; })) return lower;
  auto error = U_ZERO_ERROR;
  const auto* normalizer = icu::Normalizer2::getNFDInstance(error);
  // Without the normalizer, searches still ignore case, but not accents.
  if (U_FAILURE(error)) return lower;
  std::string apart, result;
  // "ó" becomes "o" and U+0301, which is dropped below; "ł" stays whole and needs the table.
  normalizer->normalize(icu::UnicodeString::fromUTF8(lower), error).toUTF8String(apart);
  for (std::string_view rest = apart; !rest.empty();) {
    const char32_t letter = TakeCodePoint(rest);
    const auto* plain = std::ranges::find(Plain, letter, &std::pair<char32_t, std::string_view>::first);
    if (plain != std::end(Plain)) result += plain->second;
    else if (!IsAccent(letter)) AppendCodePoint(result, letter);
  }
  return result;
}

}  // namespace Vaziza
