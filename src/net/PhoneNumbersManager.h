#pragma once
#include "core/PhoneNumberCountry.h"

namespace Vaziza {

// What is known of telephone numbers and the countries that they belong to.
class PhoneNumbersManager {
 public:
  // All with numbers of their own; of those that share a calling code, the largest comes first.
  static std::vector<PhoneNumberCountry> GetCountries();
  static PhoneNumberCountry GetCountry(int callingCode);             // the first with that code
  static PhoneNumberCountry GetCountry(std::string_view regionCode);  // in any case
  static std::optional<std::string> GetCountryName(std::string_view regionCode, std::string_view language);

  static bool IsPhoneNumberValid(std::string_view phoneNumber, const PhoneNumberCountry& country);
  static std::string Format(std::string_view phoneNumber);  // "+4917112345678" as "+49 171 12345678"
  // Takes an international number out of what was typed or pasted: "+49 171 1234567 (home)".
  struct Parts {
    std::string PhoneNumber;  // as dialled within the country, without a prefix; zeros in front belong to it
    PhoneNumberCountry Country;
  };
  static std::optional<Parts> TryGetPhoneNumber(std::string_view text);
};

}  // namespace Vaziza
