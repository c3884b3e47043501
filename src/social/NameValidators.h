#pragma once

// What can be said of a name before the servers are asked.
namespace Vaziza {

struct UserNameValidator {
  static std::string Correct(std::string_view typed);  // blanks become "_", line ends go
  static bool HasCorrectLength(std::string_view name);
  static std::string GetLengthError();
  static std::string FindError(std::string_view name);  // empty: there is none
  static std::string GetRefusal(std::string_view name);  // once the servers don't accept it
};

struct DisplayNameValidator {
  static bool HasCorrectLength(std::string_view name);
  static bool HasCorrectCharacters(std::string_view name);
  static std::string GetLengthError();
  static std::string FindError(std::string_view name);
};

}  // namespace Vaziza
