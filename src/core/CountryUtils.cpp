/*
 * Turns a country code into two capitals; two letters pass without a lookup, three are searched
 * among ICU's countries.
 */
#include "core/CountryUtils.h"

#include <unicode/locid.h>

namespace Vaziza {

std::optional<std::string> CountryUtils::NormalizeCountryCode(std::string_view code) {
  auto upper = ToUpperAscii(code);
  if (!std::ranges::all_of(upper, [](char c) { return c >= 'A' && c <= 'Z'; })) return std::nullopt;
  if (upper.size() == 2) return upper;
  if (upper.size() != 3) return std::nullopt;
  // Walks the null-terminated list of two-letter codes until the three-letter form matches: "DEU"
  // gives "DE".
  for (auto* country = icu::Locale::getISOCountries(); *country; ++country) {
    if (icu::Locale("", *country).getISO3Country() == upper) return *country;
  }
  return std::nullopt;
}

}  // namespace Vaziza
