/*
 * Writes numbers with the separators of the current culture. Abbreviate and SizeText count whole
 * tenths in integers, so that no floating-point error enters, and WithOneDecimal makes text of
 * them.
 */
#include "l10n/NumberText.h"

#include <unicode/numberformatter.h>
#include <unicode/numsys.h>

#include "l10n/Culture.h"

namespace Vaziza {

namespace {

// Latin digits in every culture, because the texts around them have those.
std::string Localized(std::string_view number, UNumberGroupingStrategy grouping) {
  UErrorCode status = U_ZERO_ERROR;
  std::string text;
  // ICU gets the digits as text, so long numbers lose none of them as they would in a double. If
  // it fails, the number comes back as it was.
  icu::number::NumberFormatter::withLocale(icu::Locale(Localization::Culture::Current().Name().c_str()))
      .adoptSymbols(icu::NumberingSystem::createInstanceByName("latn", status))
      .grouping(grouping)
      .formatDecimal({number.data(), int32_t(number.size())}, status)
      .toString(status)
      .toUTF8String(text);
  return U_SUCCESS(status) ? text : std::string(number);
}

std::string WithOneDecimal(uint64_t tenths) {
  auto whole = fmt::to_string(tenths / 10);
  return tenths % 10 ? Localized(fmt::format("{}.{}", whole, tenths % 10), UNUM_GROUPING_OFF) : whole;
}

}  // namespace

std::string GroupDigits(std::string_view number) { return Localized(number, UNUM_GROUPING_ON_ALIGNED); }

std::string Abbreviate(int32_t value) {
  if (value < 1000) return fmt::to_string(value);
  // From 100,000 on, tenths of a million count: 150,000 rounds to 0.2M, while 99,999 becomes 100K.
  int64_t tenth = value > 99999 ? 100000 : 100;
  return WithOneDecimal((value + tenth / 2) / tenth) + (value > 99999 ? "M" : "K");
}

std::string SizeText(uint64_t bytes) {
  constexpr std::string_view units[] = {"B", "KB", "MB", "GB", "TB", "PB", "EB"};
  if (bytes == 0) return "0B";
  int unit = (std::bit_width(bytes) - 1) / 10;
  uint64_t size = uint64_t(1) << (10 * unit), rest = bytes % size * 10;
  uint64_t tenths = bytes / size * 10 + rest / size, twice = rest % size * 2;
  // A tie goes to the even tenth: 1280 bytes are 1.25KB and give 1.2KB, 1792 bytes give 1.8KB.
  if (twice > size || (twice == size && tenths % 2)) ++tenths;
  return WithOneDecimal(tenths).append(units[unit]);
}

}  // namespace Vaziza
