/*
 * Turns numbers, spans of time and dates into the texts that fill localized strings, and hands the
 * strings themselves to the database. Span cuts a duration into days, hours and minutes, from
 * which Describe makes the long forms and Span::Short the short ones; the methods that take
 * seconds divide them directly. Times are cut to whole units, not rounded. Each result is finished
 * text in the language of the call, so one that is kept does not follow a later change of
 * language.
 */
#include "l10n/LocalizedString.h"

#include "l10n/Culture.h"
#include "l10n/CustomaryDate.h"
#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"
#include "l10n/strings/l10n.h"

namespace Vaziza::Localization {

namespace {

std::string InShort(LocalizedString unit, int64_t count) { return unit.Format(std::to_string(count)); }
std::string InShort(LocalizedString large, int64_t count, LocalizedString small, int64_t rest) {
  return InShort(large, count) + " " + InShort(small, rest);
}

struct Span {
  int64_t days, hours, minutes;  // each without the larger ones, and all with the sign of the span

  // Division cuts toward zero: 1565 minutes are 1 day, 2 hours and 5 minutes, and -90 are -1 hour
  // and -30 minutes.
  explicit Span(Clock::Utc::duration span) {
    int64_t all = std::chrono::duration_cast<std::chrono::minutes>(span).count();
    days = all / (24 * 60);
    hours = all / 60 % 24;
    minutes = all % 60;
  }
  // Names just the largest unit: 1 day and 23 hours is one day. A negative span passes none of the
  // tests and ends as less than a minute.
  std::string Short() const {
    if (days >= 1) return InShort(Strings::short_days, days);
    if (hours >= 1) return InShort(Strings::short_hours, hours);
    return minutes >= 1 ? InShort(Strings::short_minutes, minutes) : "<" + InShort(Strings::short_minutes, 1);
  }
};

struct SpanTexts {
  LocalizedString years, weeks, days, hours, minutes, less;
};

// There are no months: 45 days are 6 weeks, 364 days are 52, and from 365 on years of 365 days
// count. A span with negative parts gets the last text.
LocalizedValue Describe(const Span& span, const SpanTexts& texts) {
  if (span.days >= 365) return texts.years.FormatPlural(span.days / 365);
  if (span.days >= 7) return texts.weeks.FormatPlural(span.days / 7);
  if (span.days >= 1) return texts.days.FormatPlural(span.days);
  if (span.hours >= 1) return texts.hours.FormatPlural(span.hours);
  return span.minutes >= 1 ? texts.minutes.FormatPlural(span.minutes) : texts.less;
}

}  // namespace

std::string LocalizedString::FormatValues(std::initializer_list<LocalizedValue> values) const {
  auto* database = LocalizationManager::Database();
  // Without a loaded database the text is empty, which is no error.
  return database ? database->Format(*this, values) : "";
}

std::string LocalizedString::FormatPluralValues(double count, std::initializer_list<LocalizedValue> values) const {
  auto* database = LocalizationManager::Database();
  return database ? database->FormatPlural(*this, count, values) : "";
}

// Seven digits are what a float knows; the others would only be noise.
LocalizedValue::LocalizedValue(float value)
    : LocalizedValue(Numeric(Parse<double>(fmt::format("{:.7g}", value)).value_or(value), 2)) {}

LocalizedValue LocalizedValue::Numeric(double value, int decimalPoints, bool abbreviated) {
  // Abbreviation looks at the signed value: 999 and -5000 stay whole, 999,999 still counts in
  // thousands, and a million is the first to count in millions.
  int powerOfTen = !abbreviated || value < 1000 ? 0 : value < 1'000'000 ? 3 : 6;
  auto text = Culture::Current().FormatNumber(value, decimalPoints, powerOfTen);
  return text + (powerOfTen == 6 ? "M" : powerOfTen == 3 ? "K" : "");
}

LocalizedValue LocalizedValue::TimeAgo(Clock::Utc value, bool shortForm) {
  Span span(Clock::Current().UtcNow() - value);
  if (!shortForm) {
    return Describe(span, {Strings::num_years_ago, Strings::num_weeks_ago, Strings::num_days_ago,
                           Strings::num_hours_ago, Strings::num_minutes_ago, Strings::just_now});
  }
  // 30 full days still give a count of days, 31 give the date.
  if (span.days > 30) return MonthAndDay(value);
  return Strings::time_ago.Format(span.Short());
}

LocalizedValue LocalizedValue::TimeIn(Clock::Utc value, bool shortForm) {
  // The difference is the reverse of that in TimeAgo, so here a time that has passed comes out
  // negative and reads as less than a minute.
  Span span(value - Clock::Current().UtcNow());
  if (!shortForm) {
    return Describe(span, {Strings::num_years, Strings::num_weeks, Strings::num_days, Strings::num_hours,
                           Strings::num_minutes, Strings::less_than_a_minute});
  }
  if (span.days > 30) return MonthAndDay(value);
  return span.Short();
}

LocalizedValue LocalizedValue::TimeSpan(std::chrono::seconds span) {
  const int64_t seconds = span.count();
  const std::pair<int64_t, LocalizedString> units[] = {{seconds / 86400, Strings::num_days},
                                                       {seconds / 3600 % 24, Strings::num_hours},
                                                       {seconds / 60 % 60, Strings::num_minutes},
                                                       {seconds % 60, Strings::num_seconds}};
  // The search leaves out the last entry, so a span of zero finds nothing and falls to it as 0
  // seconds. 7325 seconds stop at the hours and give 2.
  auto* unit = std::find_if(units, std::end(units) - 1, [](auto& unit) { return unit.first != 0; });
  return unit->second.FormatPlural(static_cast<double>(unit->first));
}

LocalizedValue LocalizedValue::TimeLeft(int32_t secondsLeft) {
  const int days = secondsLeft / 86400, hours = secondsLeft / 3600 % 24, minutes = secondsLeft / 60 % 60;
  // The second unit is shown even if it is zero, and what is below it is dropped: 90061 seconds
  // are one day and one hour.
  if (days >= 1) return InShort(Strings::short_days, days, Strings::short_hours, hours);
  if (hours >= 1) return InShort(Strings::short_hours, hours, Strings::short_minutes, minutes);
  if (minutes >= 1) return InShort(Strings::short_minutes, minutes, Strings::short_seconds, secondsLeft % 60);
  // Negative seconds have no part above zero, so they end here too, and a countdown that has run
  // out stays at zero.
  return InShort(Strings::short_seconds, std::max(secondsLeft, 0));
}

// Tests from the largest unit down, so no remainder has to be taken: 7199 seconds are still one
// hour.
LocalizedValue LocalizedValue::TimeLeftShort(int32_t secondsLeft) {
  if (secondsLeft >= 86400) return InShort(Strings::short_days, secondsLeft / 86400);
  if (secondsLeft >= 3600) return InShort(Strings::short_hours, secondsLeft / 3600);
  if (secondsLeft >= 60) return InShort(Strings::short_minutes, secondsLeft / 60);
  return InShort(Strings::short_seconds, std::max(secondsLeft, 0));
}

LocalizedValue LocalizedValue::HoursMinutesSeconds(int32_t duration) {
  int hours = duration / 3600, minutes = duration % 3600 / 60, seconds = duration % 60;
  // The first number has no leading zero: 3725 seconds give 1:02:05, 65 give 1:05 and 5 give 0:05.
  return hours > 0 ? fmt::format("{}:{:02}:{:02}", hours, minutes, seconds) : fmt::format("{}:{:02}", minutes, seconds);
}

LocalizedValue LocalizedValue::HoursMinutes(int32_t duration) {
  const int hours = duration / 3600, minutes = duration % 3600 / 60;
  if (hours > 0) return InShort(Strings::short_hours, hours, Strings::short_minutes, minutes);
  // Seconds are not shown, so 59 of them read as zero minutes.
  return InShort(Strings::short_minutes, minutes);
}

// A month that stands without a day has a form of its own in many languages: ICU's L.
LocalizedValue LocalizedValue::MonthAndYear(Clock::Utc value, bool abbreviated) {
  return CustomaryDate(value, abbreviated ? "LLL yyyy" : "LLLL yyyy");
}
LocalizedValue LocalizedValue::DayAndMonthAndYear(Clock::Utc value) {
  // MMM and not LLL: beside a day the month takes the form that it has within a date.
  return CustomaryDate(value, "dd MMM yy");
}
LocalizedValue LocalizedValue::DayAndMonthAndFullYear(Clock::Utc value) {
  return CustomaryDate(value, "dd MMM yyyy");
}
LocalizedValue LocalizedValue::DayAndMonth(Clock::Utc value) { return CustomaryDate(value, "dd MMM"); }
LocalizedValue LocalizedValue::MonthAndDay(Clock::Utc value) { return CustomaryDate(value, "MMM dd"); }

}  // namespace Vaziza::Localization
