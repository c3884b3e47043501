#pragma once

namespace Vaziza {

class CountryUtils {
 public:
  // Two capital letters, from a code of two or three letters; none for anything else.
  static std::optional<std::string> NormalizeCountryCode(std::string_view code);
};

}  // namespace Vaziza
