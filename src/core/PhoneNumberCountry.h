#pragma once

namespace Vaziza {

struct PhoneNumberCountry {
  int32_t Code = 0;    // the calling code: 49
  std::string Region;  // "DE"

  static PhoneNumberCountry Invalid() { return {}; }
  friend bool operator==(const PhoneNumberCountry&, const PhoneNumberCountry&) = default;
};

}  // namespace Vaziza
