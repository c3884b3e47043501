/*
 * Wraps the phone number library: lists countries by calling code, names them, and checks, formats
 * and splits numbers. The methods that take a number go through Parse, which turns each failure
 * into an empty optional, and both the search by calling code and TryGetPhoneNumber rest on the
 * order in which GetCountries lists the regions.
 */
#include "net/PhoneNumbersManager.h"

#include <phonenumbers/phonenumberutil.h>

#include "device/AppInfo.h"
#include "l10n/Culture.h"

namespace Vaziza {

using i18n::phonenumbers::PhoneNumber;
using i18n::phonenumbers::PhoneNumberUtil;

namespace {

PhoneNumberUtil& Library() { return *PhoneNumberUtil::GetInstance(); }

std::optional<PhoneNumber> Parse(std::string_view text, const std::string& region) {
  if (text.size() > 250) return std::nullopt;  // the library refuses it, too, but takes its time over long ones
  PhoneNumber number;
  auto result = Library().Parse(std::string(text), region, &number);
  return result == PhoneNumberUtil::NO_PARSING_ERROR ? std::optional(number) : std::nullopt;
}

}  // namespace

// The codes come in ascending order from the set, and the regions of one code in the library's
// order, main country first. Code 1 thus yields US before CA, and GetCountry(1) finds US. Sorting
// the list otherwise would change that answer.
std::vector<PhoneNumberCountry> PhoneNumbersManager::GetCountries() {
  std::set<int> codes;
  Library().GetSupportedCallingCodes(&codes);
  std::vector<PhoneNumberCountry> countries;
  for (int code : codes) {
    std::list<std::string> regions;
    Library().GetRegionCodesForCountryCallingCode(code, &regions);
    for (auto& region : regions) {
      if (region != "001") countries.push_back({code, region});  // which stands for no country
    }
  }
  return countries;
}

PhoneNumberCountry PhoneNumbersManager::GetCountry(int callingCode) {
  auto countries = GetCountries();
  auto found = std::ranges::find(countries, callingCode, &PhoneNumberCountry::Code);
  return found == countries.end() ? PhoneNumberCountry::Invalid() : *found;
}

PhoneNumberCountry PhoneNumbersManager::GetCountry(std::string_view regionCode) {
  auto region = ToUpperAscii(regionCode);
  // The library gives 0 for a region that it doesn't know.
  int code = Library().GetCountryCodeForRegion(region);
  return code ? PhoneNumberCountry{code, region} : PhoneNumberCountry::Invalid();
}

// Tries the language asked for, then that of the program, then English; an unknown culture or an
// empty name moves on to the next.
std::optional<std::string> PhoneNumbersManager::GetCountryName(std::string_view regionCode, std::string_view language) {
  for (std::string_view shown : {language, std::string_view(AppInfo::Current().Language), std::string_view("en")}) {
    auto culture = Localization::Culture::Find(shown);
    auto name = culture ? culture->RegionName(regionCode) : "";
    if (!name.empty()) return name;
  }
  return std::nullopt;
}

bool PhoneNumbersManager::IsPhoneNumberValid(std::string_view phoneNumber, const PhoneNumberCountry& country) {
  // The country serves to read a number written without a plus. One that starts with "+49" is
  // judged by that code, whatever country is given.
  auto number = Parse(phoneNumber, country.Region);
  return number && Library().IsValidNumber(*number);
}

std::string PhoneNumbersManager::Format(std::string_view phoneNumber) {
  // "ZZ" is the library's unknown region: without a plus and a calling code the text can't be
  // parsed, and it comes back as it was.
  const auto number = Parse(phoneNumber, "ZZ");
  if (!number) return std::string(phoneNumber);
  std::string formatted;
  Library().Format(*number, PhoneNumberUtil::INTERNATIONAL, &formatted);
  return formatted;
}

std::optional<PhoneNumbersManager::Parts> PhoneNumbersManager::TryGetPhoneNumber(std::string_view text) {
  auto number = Parse(text, "ZZ");  // no country: the text must name one
  if (!number) return std::nullopt;
  Parts parts;
  Library().GetNationalSignificantNumber(*number, &parts.PhoneNumber);
  // A calling code that has no region but "001", such as 800, gives an Invalid country although
  // the number itself was read.
  parts.Country = GetCountry(number->country_code());
  return parts;
}

}  // namespace Vaziza
