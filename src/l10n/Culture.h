#pragma once

namespace Vaziza::Localization {

// What is customary where a language is spoken: how numbers and dates are written, what languages and regions are
// called. For the main thread.
class Culture {
 public:
  // A language alone stands for where most people speak it: "en" is "en-US". None for a language that nobody knows.
  static Ref<const Culture> Find(std::string_view name);
  static Ref<const Culture> OfDevice();
  static const Culture& Current();  // of the language that the program shows; English as long as there is none
  ~Culture();

  const std::string& Name() const { return _name; }                  // "pt-BR"
  const std::string& LanguageCode() const { return _languageCode; }  // "pt"
  const std::string& RegionCode() const { return _regionCode; }      // "BR"

  // In the language itself, the way lists show it: "Português (Brasil)", "Português".
  std::string NativeName() const;
  std::string NativeLanguageName() const;
  // What its people call a region: "BR" is "Brasil". Empty if nobody knows the code.
  std::string RegionName(std::string_view regionCode) const;

  // Divided by a power of ten, with that many decimals; halves are rounded away from zero.
  std::string FormatNumber(double value, int decimals, int powerOfTen = 0) const;
  // In the device's time zone, or in universal time. The patterns are ICU's: "dd MMM yyyy".
  std::string FormatDate(Clock::Utc time, const std::string& pattern, bool isUniversal = false) const;
  std::string ShortDatePattern() const;  // ICU's: "M/d/yy", in the order that is customary
  std::string FormatFullDateAndTime(Clock::Utc time) const;  // "Friday, March 1, 2024 at 5:04:09 PM", as is customary

  std::string FormatRelative(std::chrono::seconds fromNow) const;  // in the largest unit: "in 3 hours", "1 day ago"

  std::string ToUpper(std::string_view text) const;
  std::string ToTitleCase(std::string_view text) const;  // the first letter of each word; the others stay
  bool IsBefore(std::string_view text, std::string_view other) const;  // in a list

 private:
  struct Formats;
  explicit Culture(const char* locale);
  std::string DisplayName(const std::string& locale) const;

  std::string _name, _languageCode, _regionCode;
  std::unique_ptr<Formats> _formats;
};

}  // namespace Vaziza::Localization
