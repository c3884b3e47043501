/*
 * Wraps texts in the tags that labels understand, and reshapes what people write into titles,
 * hashtags and short spoken lines. The tag functions only format and do not escape their input.
 * The others build on each other: ToSpokenText strips tags before WithFewLines counts lines, and
 * ToHashtag capitalizes words before it drops the blanks between them.
 */
#include "social/StringExtensions.h"

#include <unicode/locid.h>
#include <unicode/normalizer2.h>
#include <unicode/stringoptions.h>
#include <unicode/unistr.h>

#include "base/Pattern.h"
#include "base/Text.h"
#include "core/RichText.h"
#include "device/Palettes.h"
#include "engine/text/TextBreaks.h"
#include "l10n/Culture.h"

namespace Vaziza {

namespace {

// Words that are written in capitals stay, all others get one and lower-case letters after it.
std::string CapitalizeWords(std::string_view text, const icu::Locale& locale) {
  // Apostrophes belong to the word, or "don't" would become "Don'T". Marks do too, so that a
  // letter with a separate accent does not split it.
  static const Pattern words(R"([\p{L}\p{M}\p{N}'’]+)");
  return words.Replace(text, [&](const Pattern::Match& match) {
    auto word = icu::UnicodeString::fromUTF8(icu::StringPiece(match[0].data(), static_cast<int32_t>(match[0].size())));
    // toUpper changes its object, hence the copy. "NASA" equals its upper case and stays; "bREAD"
    // differs and becomes "Bread".
    bool hasLowerCase = icu::UnicodeString(word).toUpper(locale) != word;
    // The whole match is one word, so no break iterator is needed. Without adjustment only the
    // very first character is raised: "'tis" stays as it is.
    if (hasLowerCase) word.toTitle(nullptr, locale, U_TITLECASE_WHOLE_STRING | U_TITLECASE_NO_BREAK_ADJUSTMENT);
    std::string result;
    word.toUTF8String(result);
    return result;
  });
}

icu::Locale CurrentLocale() { return icu::Locale(Localization::Culture::Current().Name().c_str()); }

}  // namespace

std::string Boldened(std::string_view text) { return fmt::format("<b>{}</b>", text); }
std::string Italicized(std::string_view text) { return fmt::format("<i>{}</i>", text); }
std::string Sized(std::string_view text, int fontSize) { return fmt::format("<size={}>{}</size>", fontSize, text); }
std::string WithLineHeight(std::string_view text, int lineHeight) {
  return fmt::format("<line-height={}px>{}", lineHeight, text);
}
std::string Colored(std::string_view text, Color color) {
  return fmt::format("<color=#{}>{}</color>", ToHex(ToColor32(color)), text);
}
std::string Link(std::string_view text, std::optional<std::string_view> id) {
  return fmt::format("<link={}>{}</link>", id.value_or(text), text);
}
std::string WithGradient(std::string_view text, TextGradient gradient) {
  return fmt::format(R"(<gradient="{}">{}</gradient>)", NameOf(gradient), text);
}
std::string WithAlpha(std::string_view text, float alpha) {
  // The alpha tag is not closed but set back to FF, so what follows is opaque even if the text
  // around it was not.
  return fmt::format("<alpha=#{:02X}>{}<alpha=#FF>", ToColor32(Color::Black().WithAlpha(alpha)).a, text);
}
std::string Rotated(std::string_view text, int degrees) {
  return fmt::format("<rotate={}>{}</rotate>", degrees, text);
}
std::string WithNoBreak(std::string_view text) { return fmt::format("<nobr>{}</nobr>", text); }

std::string WithBadge(std::string_view name, UserNameBadge badge, bool colorName) {
  if (badge == UserNameBadge::None) return std::string(name);
  return fmt::format("{}{}{}", colorName ? std::string(name) : Colored(name, UI::Granite::Whitefish()),
                     UserNameBadgeExtensions::Spacing(badge), UserNameBadgeExtensions::Sprite(badge));
}
std::string WithVerboseBadge(std::string_view name, UserNameBadge badge) {
  if (badge == UserNameBadge::None) return std::string(name);
  return fmt::format("{} {}", name, UserNameBadgeExtensions::VerboseSprite(badge));
}

std::string WithFewLines(std::string_view text) {
  constexpr int most = 6;
  std::string result;
  int lines = 1;
  while (!text.empty()) {
    const auto end = text.find_first_of("\r\n");
    result += text.substr(0, end);
    if (end == text.npos) break;
    // Also skips the indentation of the next line: "a\r\n\n  b" becomes "a\nb". Breaks at the end
    // leave nothing behind.
    const auto next = text.find_first_not_of("\r\n\t ", end);  // blank lines don't count
    text = next == text.npos ? "" : text.substr(next);
    // The count starts at 1, so five breaks survive. From the seventh line on, lines are joined to
    // the sixth with spaces, and no words are lost.
    if (!text.empty()) result += ++lines > most ? ' ' : '\n';
  }
  return result;
}

std::string ToSpokenText(std::string_view text) {
  constexpr std::array<std::string_view, 1> emojis = {"sprite"};
  // Sprites are how emojis are written, but badges are sprites too. A text that mentions the badge
  // name in any case therefore loses all its tags, emojis included.
  const bool isForged = ToLower(text).contains("usernamebadge");
  return WithFewLines(isForged ? RichTextUtils::RemoveAllTags(text) : RichTextUtils::RemoveAllTags(text, emojis));
}

std::string WithCollapsedWhitespace(std::string_view text) {
  // Covers no-break spaces and line separators too. A run becomes one space, also at the ends,
  // which are not trimmed.
  static const Pattern blanks(R"([\s\p{Z}\x85]+)");
  return blanks.Replace(text, [](auto&) { return " "; });
}

std::string OnlyAlphaNumeric(std::string_view text) {
  std::string result(text);
  // Works on bytes: those of a non-ASCII letter in UTF-8 all lie outside these ranges, so the
  // letter vanishes whole.
  std::erase_if(result, [](char c) {
    return !((c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'));
  });
  return result;
}

std::string ToTitleCase(std::string_view text) {
  static const Pattern small("(?!^)(The|And|Or)");
  return small.Replace(CapitalizeWords(text, CurrentLocale()),
                       [](const Pattern::Match& match) { return ToLowerAscii(match[0]); });
}

// A fixed locale gives the same result in each language of the user; a Turkish one would turn the
// "i" of "istanbul" into a dotted capital.
std::string EachWordCapitalized(std::string_view text) { return CapitalizeWords(text, icu::Locale::getUS()); }
std::string ToHashtag(std::string_view text) {
  const auto words = EachWordCapitalized(text);
  auto error = U_ZERO_ERROR;
  // ICU owns this instance. Decomposing must come before the ASCII filter: "é" becomes "e" and an
  // accent, and only the accent is dropped. If there is no instance, "Café" ends as "Caf".
  const auto* decomposed = icu::Normalizer2::getNFKDInstance(error);  // letters without their accents
  if (U_FAILURE(error)) return OnlyAlphaNumeric(words);
  std::string result;
  decomposed->normalize(icu::UnicodeString::fromUTF8(words), error).toUTF8String(result);
  return OnlyAlphaNumeric(result);
}
int TextElementsLength(std::string_view text) { return static_cast<int>(Engine::CountCharacters(text)); }

}  // namespace Vaziza
