#pragma once

namespace Vaziza {

// A language of rooms and posts, by its code.
struct ContentLanguage {
  explicit ContentLanguage(std::string code) : Code(std::move(code)), DisplayName(ParseDisplayName(Code)) {}
  static std::string ParseDisplayName(std::string_view code);  // in the language itself
  friend bool operator==(const ContentLanguage& a, const ContentLanguage& b) { return a.Code == b.Code; }

  std::string Code, DisplayName;
};

}  // namespace Vaziza
