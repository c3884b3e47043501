/*
 * Wraps ICU: a locale name becomes a Culture, through which numbers, dates, names and the order of
 * texts follow that locale. Find checks and completes the name, then the private constructor sets
 * up Formats, whose locale the other methods use. Formatters for numbers and date patterns and the
 * collator are made on first use and kept there, even by const methods and without a lock, so a
 * Culture belongs to one thread.
 */
#include "l10n/Culture.h"

#include <unicode/brkiter.h>
#include <unicode/coll.h>
#include <unicode/localebuilder.h>
#include <unicode/locdspnm.h>
#include <unicode/numberformatter.h>
#include <unicode/reldatefmt.h>
#include <unicode/smpdtfmt.h>

#include "l10n/LocalizationDatabase.h"
#include "l10n/LocalizationManager.h"

namespace Vaziza::Localization {

namespace {

std::string ToText(const icu::UnicodeString& string) {
  std::string text;
  string.toUTF8String(text);
  return text;
}

UDate ToMilliseconds(Clock::Utc time) {
  return std::chrono::duration<double, std::milli>(time.time_since_epoch()).count();
}

// Warnings pass, such as the one ICU gives when it falls back to a parent locale; failures throw.
void Check(UErrorCode error) {
  if (U_FAILURE(error)) throw Error(u_errorName(error));
}

template <class Predicate>
bool AnyLocale(Predicate predicate) {
  int32_t count;
  auto* known = icu::Locale::getAvailableLocales(count);
  return std::any_of(known, known + count, predicate);
}

}  // namespace

// Digits are Latin everywhere: the fixed patterns of times and prices stand among them.
struct Culture::Formats {
  icu::Locale locale;
  std::map<std::pair<int, int>, icu::number::LocalizedNumberFormatter> numbers;  // by decimals and power of ten
  std::map<std::pair<std::string, bool>, icu::SimpleDateFormat> dates;          // by pattern, and if in universal time
  std::unique_ptr<icu::Collator> order{};
};

Culture::Culture(const char* name) : _formats(new Formats{icu::Locale(name), {}, {}}) {
  auto& locale = _formats->locale;
  _languageCode = locale.getLanguage();
  _regionCode = locale.getCountry();
  _name = Replace(locale.getBaseName(), "_", "-");
  UErrorCode error = U_ZERO_ERROR;
  // Must be set before a formatter is made, as that takes its digits from the locale. Without it a
  // Persian culture would write its own digits.
  locale.setKeywordValue("numbers", "latn", error);
  Check(error);
}

// Defined here, where Formats is complete: the unique_ptr in the header could not delete it.
Culture::~Culture() = default;

Ref<const Culture> Culture::Find(std::string_view name) {
  auto locale = icu::Locale::createCanonical(std::string(name).c_str());
  auto speaks = [&](auto& known) { return std::string_view(known.getLanguage()) == locale.getLanguage(); };
  // ICU accepts unknown languages, too, and falls back to its root data, so the language must be
  // among the known ones.
  if (!AnyLocale(speaks)) return nullptr;
  UErrorCode error = U_ZERO_ERROR;
  // Likely subtags supply only the region: "en" is completed to en-Latn-US, of which US is taken,
  // while the script stays as it was given. So the name is "en-US", not "en-Latn-US". A given
  // region, as in "pt-PT", is kept.
  auto likely = locale;
  likely.addLikelySubtags(error);
  auto specific = icu::LocaleBuilder()
                      .setLanguage(locale.getLanguage())
                      .setScript(locale.getScript())
                      .setRegion(likely.getCountry())
                      .build(error);
  Check(error);
  return Ref<const Culture>(new Culture(specific.getBaseName()));
}

Ref<const Culture> Culture::OfDevice() {
  auto culture = Find(icu::Locale::getDefault().getBaseName());
  return culture ? culture : Find("en");  // a device without a language
}

const Culture& Culture::Current() {
  auto* database = LocalizationManager::Database();
  if (database && database->Language()) return *database->Language()->Culture;
  // Static, since the caller gets a reference.
  static const auto english = Find("en");
  return *english;
}

std::string Culture::NativeName() const { return DisplayName(_name); }
std::string Culture::NativeLanguageName() const { return DisplayName(_languageCode); }

std::string Culture::DisplayName(const std::string& locale) const {
  std::unique_ptr<icu::LocaleDisplayNames> names(icu::LocaleDisplayNames::createInstance(_formats->locale));
  icu::UnicodeString name;
  names->localeDisplayName(locale.c_str(), name);
  // All begin with a large letter there, whatever is customary within a text.
  UErrorCode error = U_ZERO_ERROR;
  // To a sentence iterator the name is one piece, so just its first letter is raised: "português
  // (Brasil)" becomes "Português (Brasil)".
  std::unique_ptr<icu::BreakIterator> whole(icu::BreakIterator::createSentenceInstance(_formats->locale, error));
  return ToText(name.toTitle(whole.get(), _formats->locale, U_TITLECASE_NO_LOWERCASE));
}

std::string Culture::RegionName(std::string_view regionCode) const {
  icu::Locale region("", std::string(regionCode).c_str());
  auto lies = [&](auto& known) { return std::string_view(known.getCountry()) == region.getCountry(); };
  // ICU's list has locales without a region, which an empty code would match, so that is ruled out
  // first.
  if (!*region.getCountry() || !AnyLocale(lies)) return "";
  icu::UnicodeString name;
  return ToText(region.getDisplayCountry(_formats->locale, name));
}

std::string Culture::FormatNumber(double value, int decimals, int powerOfTen) const {
  auto found = _formats->numbers.find({decimals, powerOfTen});
  if (found == _formats->numbers.end()) {
    // The power is negated to divide: 1250000 with powerOfTen 6 and one decimal is scaled to 1.25
    // and written as "1.3" in English. ON_ALIGNED groups from four digits on, even where a
    // language such as Spanish would leave 1234 whole.
    auto format = icu::number::NumberFormatter::withLocale(_formats->locale)
                      .grouping(UNUM_GROUPING_ON_ALIGNED)
                      .scale(icu::number::Scale::powerOfTen(-powerOfTen))
                      .precision(icu::number::Precision::fixedFraction(decimals))
                      .roundingMode(UNUM_ROUND_HALFUP);
    found = _formats->numbers.emplace(std::pair(decimals, powerOfTen), std::move(format)).first;
  }
  UErrorCode error = U_ZERO_ERROR;
  auto text = found->second.formatDouble(value, error).toString(error);
  Check(error);
  return ToText(text);
}

std::string Culture::FormatDate(Clock::Utc time, const std::string& pattern, bool isUniversal) const {
  auto found = _formats->dates.find({pattern, isUniversal});
  if (found == _formats->dates.end()) {
    UErrorCode error = U_ZERO_ERROR;
    icu::SimpleDateFormat format(icu::UnicodeString::fromUTF8(pattern), _formats->locale, error);
    Check(error);
    // Set before the format is stored; the flag in the key keeps it apart from one with the same
    // pattern in the device's zone.
    if (isUniversal) format.setTimeZone(*icu::TimeZone::getGMT());
    found = _formats->dates.emplace(std::pair(pattern, isUniversal), std::move(format)).first;
  }
  icu::UnicodeString text;
  return ToText(found->second.format(ToMilliseconds(time), text));
}

std::string Culture::ShortDatePattern() const {
  std::unique_ptr<icu::DateFormat> format(
      icu::DateFormat::createDateInstance(icu::DateFormat::kShort, _formats->locale));
  icu::UnicodeString pattern;
  if (auto* simple = dynamic_cast<icu::SimpleDateFormat*>(format.get())) simple->toPattern(pattern);
  return ToText(pattern);
}

std::string Culture::FormatFullDateAndTime(Clock::Utc time) const {
  std::unique_ptr<icu::DateFormat> format(icu::DateFormat::createDateTimeInstance(
      icu::DateFormat::kFull, icu::DateFormat::kMedium, _formats->locale));
  icu::UnicodeString text;
  return format ? ToText(format->format(ToMilliseconds(time), text)) : "";
}

std::string Culture::FormatRelative(std::chrono::seconds fromNow) const {
  constexpr std::pair<int64_t, URelativeDateTimeUnit> units[] = {
      {86400, UDAT_REL_UNIT_DAY}, {3600, UDAT_REL_UNIT_HOUR}, {60, UDAT_REL_UNIT_MINUTE}, {1, UDAT_REL_UNIT_SECOND}};
  // The search ends at seconds, so zero has a unit, too. The division below drops the rest towards
  // zero: 5400 seconds are "in 1 hour", -90000 are "1 day ago".
  auto unit = std::begin(units);
  while (unit->first > 1 && std::abs(fromNow.count()) < unit->first) ++unit;
  UErrorCode error = U_ZERO_ERROR;
  const icu::RelativeDateTimeFormatter format(_formats->locale, error);
  icu::UnicodeString text;
  format.formatNumeric(static_cast<double>(fromNow.count() / unit->first), unit->second, text, error);
  Check(error);
  return ToText(text);
}

std::string Culture::ToUpper(std::string_view text) const {
  return ToText(icu::UnicodeString::fromUTF8(text).toUpper(_formats->locale));
}

std::string Culture::ToTitleCase(std::string_view text) const {
  // Without an iterator ICU goes by words, unlike in DisplayName.
  return ToText(icu::UnicodeString::fromUTF8(text).toTitle(nullptr, _formats->locale, U_TITLECASE_NO_LOWERCASE));
}

bool Culture::IsBefore(std::string_view text, std::string_view other) const {
  UErrorCode error = U_ZERO_ERROR;
  auto& order = _formats->order;
  if (!order) order.reset(icu::Collator::createInstance(_formats->locale, error));
  // Equal texts give false, as sorting needs. Without a collator, bytes are compared.
  return order ? order->compareUTF8(text, other, error) == UCOL_LESS : text < other;
}

}  // namespace Vaziza::Localization
