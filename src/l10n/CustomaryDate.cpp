/*
 * Rewrites an English date pattern into the one customary in the current culture, then has Culture
 * format the date with it. PartsOf strips the pattern to its letters, from which ICU's generator
 * builds the local order and punctuation; English skips all this. Results are kept in a static map
 * without a lock, so calls belong on one thread.
 */
#include "l10n/CustomaryDate.h"

#include <unicode/dtptngen.h>

#include "l10n/Culture.h"

namespace Vaziza::Localization {

// What the pattern shows, in no order: "h:mm a" is "jmm", the hour as it is customary.
static std::string PartsOf(const std::string& pattern) {
  std::string parts;
  for (const char c : pattern) {
    if (std::isalpha(static_cast<unsigned char>(c)) && c != 'a') parts += c == 'h' ? 'j' : c;
  }
  return parts;
}

std::string CustomaryDate(Clock::Utc time, const std::string& englishPattern, bool isUniversal) {
  const auto& culture = Culture::Current();
  if (culture.LanguageCode() == "en") return culture.FormatDate(time, englishPattern, isUniversal);
  static std::map<std::pair<std::string, std::string>, std::string> patterns;  // by culture and English pattern
  auto& pattern = patterns[{culture.Name(), englishPattern}];
  if (pattern.empty()) {
    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<icu::DateTimePatternGenerator> generator(
        icu::DateTimePatternGenerator::createInstance(icu::Locale(culture.Name().c_str()), error));
    if (U_SUCCESS(error)) generator->getBestPattern(icu::UnicodeString::fromUTF8(PartsOf(englishPattern)), error).toUTF8String(pattern);
    // The fallback is stored as well, so a failed pattern isn't tried again at each call; an empty
    // entry means not yet worked out.
    if (U_FAILURE(error) || pattern.empty()) pattern = englishPattern;
  }
  return culture.FormatDate(time, pattern, isUniversal);
}

}  // namespace Vaziza::Localization
