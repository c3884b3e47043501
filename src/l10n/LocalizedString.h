#pragma once

namespace Vaziza {

namespace Localization {

class LocalizedValue;

// A text of the program by its number. It becomes text when it is shown, in the language of that moment:
//
//   _title = Strings::settings;
//   _rank = Strings::rank_value.Format(5);
//   _likes = Strings::num_likes.FormatPlural(post.LikeCount);
struct LocalizedString {
  int32_t Index = -1;  // none: the empty text

  static const LocalizedString None;

  template <class... Values>
    requires(sizeof...(Values) <= 7)
  std::string Format(const Values&... values) const {
    return FormatValues({LocalizedValue(values)...});
  }
  // The count is the first parameter and chooses the form.
  template <class... Values>
    requires(sizeof...(Values) <= 4)
  std::string FormatPlural(double count, const Values&... values) const {
    return FormatPluralValues(count, {LocalizedValue(values)...});
  }
  operator std::string() const { return Format(); }

  friend constexpr bool operator==(LocalizedString, LocalizedString) = default;

 private:
  std::string FormatValues(std::initializer_list<LocalizedValue> values) const;
  std::string FormatPluralValues(double count, std::initializer_list<LocalizedValue> values) const;
};

inline constexpr LocalizedString LocalizedString::None{};

// What fills a parameter of a localized string: a text, or a number, time or date as the current language writes it.
// Texts go in with their tags: what users write, like names, must be cleaned before (RichTextUtils::RemoveAllTags).
class LocalizedValue {
 public:
  static const LocalizedValue None;

  LocalizedValue() = default;
  LocalizedValue(std::string value) : Value(std::move(value)) {}
  LocalizedValue(std::string_view value) : Value(value) {}
  LocalizedValue(const char* value) : Value(value) {}
  LocalizedValue(LocalizedString value) : Value(value) {}
  template <std::integral N>
  LocalizedValue(N value) : LocalizedValue(Numeric(static_cast<double>(value))) {}
  LocalizedValue(float value);  // with two decimals

  operator const std::string&() const { return Value; }

  // 1,234; abbreviated 1K or 2M.
  static LocalizedValue Numeric(double value, int decimalPoints = 0, bool abbreviated = false);

  // "5 minutes ago"; in short form "5m ago", or the date after a month.
  static LocalizedValue TimeAgo(Clock::Utc value, bool shortForm = false);
  // "5 minutes"; in short form "5m".
  static LocalizedValue TimeIn(Clock::Utc value, bool shortForm = false);
  static LocalizedValue TimeSpan(std::chrono::seconds span);  // "3 hours"
  static LocalizedValue TimeLeft(int32_t secondsLeft);        // "1d 5h", "5h 0m", "2m 5s"
  static LocalizedValue TimeLeftShort(int32_t secondsLeft);   // "1d"
  static LocalizedValue HoursMinutesSeconds(int32_t duration);  // "1:02:05"
  static LocalizedValue HoursMinutes(int32_t duration);         // "1h 2m"

  // In the device's time zone.
  static LocalizedValue MonthAndYear(Clock::Utc value, bool abbreviated = false);  // "March 2024", "Mar 2024"
  static LocalizedValue DayAndMonthAndYear(Clock::Utc value);                      // "05 Mar 24"
  static LocalizedValue DayAndMonthAndFullYear(Clock::Utc value);                  // "05 Mar 2024"
  static LocalizedValue DayAndMonth(Clock::Utc value);                             // "05 Mar"
  static LocalizedValue MonthAndDay(Clock::Utc value);                             // "Mar 05"

  std::string Value;
};

inline const LocalizedValue LocalizedValue::None;

}  // namespace Localization

using Localization::LocalizedString;
using Localization::LocalizedValue;

}  // namespace Vaziza
