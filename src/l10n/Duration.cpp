/*
 * Puts a span of time, and the word for today, into the language of the program. DurationText
 * splits the span by a table ordered from large units to small; TodayText asks ICU and gives an
 * empty text if that fails.
 */
#include "l10n/Duration.h"

#include <unicode/reldatefmt.h>

#include "l10n/Culture.h"
#include "l10n/strings/l10n.h"

namespace Vaziza {

std::string DurationText(std::chrono::seconds span, bool brief) {
  constexpr int64_t minute = 60, hour = 60 * minute, day = 24 * hour;
  struct Unit {
    int64_t length;
    LocalizedString text;
    size_t smaller;  // what the rest is counted in
  };
  const Unit units[] = {{365 * day, Strings::num_years, 2}, {30 * day, Strings::num_months, 2},
                        {day, Strings::num_days, 3},        {hour, Strings::num_hours, 4},
                        {minute, Strings::num_minutes, 5},  {1, Strings::num_seconds, 5}};
  // Seconds are left out of the search and serve when nothing larger fits, so zero has a unit,
  // too.
  const auto& unit = *std::find_if(units, std::end(units) - 1, [&](auto& each) { return span.count() >= each.length; });
  const auto& smaller = units[unit.smaller];
  // Of 45 days, one month is taken and 15 days remain. A rest below one smaller unit becomes 0 and
  // isn't shown: 3 days and 5 minutes are "3 days".
  const int64_t rest = span.count() % unit.length / smaller.length;
  std::string text = unit.text.FormatPlural(double(span.count() / unit.length));
  if (!brief && rest > 0) text += " " + smaller.text.FormatPlural(double(rest));
  return text;
}

std::string TodayText() {
  UErrorCode error = U_ZERO_ERROR;
  const icu::RelativeDateTimeFormatter format(icu::Locale(Localization::Culture::Current().Name().c_str()), error);
  icu::UnicodeString today;
  format.format(UDAT_DIRECTION_THIS, UDAT_ABSOLUTE_DAY, today, error);
  std::string text;
  return U_SUCCESS(error) ? today.toUTF8String(text) : text;
}

}  // namespace Vaziza
