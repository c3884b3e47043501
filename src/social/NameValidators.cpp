/*
 * Checks user names and display names locally and picks the localized message for what is wrong.
 * Both kinds share one length rule with limits of their own, and an empty string from either
 * FindError means that no error was found. For user names FindError looks at the length alone;
 * their characters matter only when GetRefusal explains a refusal.
 */
#include "social/NameValidators.h"

#include "base/Pattern.h"
#include "l10n/strings/social.h"

namespace Vaziza {

namespace {

struct Length {
  size_t min, max;  // in UTF-16 units, as the servers count

  bool Fits(std::string_view name) const {
    // An emoji that takes two UTF-16 units counts twice, so 15 of them already reach a maximum of
    // 30.
    const auto length = Utf16Length(name);
    return length >= min && length <= max;
  }
  std::string Error() const { return Strings::username_char_num.Format(min, max); }
};

constexpr Length UserName{3, 30}, DisplayName{1, 30};

}  // namespace

std::string UserNameValidator::Correct(std::string_view typed) { return Replace(Replace(typed, " ", "_"), "\n", ""); }
bool UserNameValidator::HasCorrectLength(std::string_view name) { return UserName.Fits(name); }
std::string UserNameValidator::GetLengthError() { return UserName.Error(); }
std::string UserNameValidator::FindError(std::string_view name) {
  return HasCorrectLength(name) ? "" : GetLengthError();
}

std::string UserNameValidator::GetRefusal(std::string_view name) {
  static const Pattern strange("[^\\w.]");
  return strange.Matches(name) ? Strings::contains_characters_that_are_not_allowed : Strings::username_words_not_allowed;
}

bool DisplayNameValidator::HasCorrectLength(std::string_view name) { return DisplayName.Fits(name); }
bool DisplayNameValidator::HasCorrectCharacters(std::string_view name) {
  // Goes byte by byte, so accented letters fail: their UTF-8 bytes lie in none of these ranges. An
  // empty name passes here and is caught by the length check.
  return std::ranges::all_of(name, [](char c) {
    return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == ' ' || c == '.' ||
           c == '_';
  });
}
std::string DisplayNameValidator::GetLengthError() { return DisplayName.Error(); }
std::string DisplayNameValidator::FindError(std::string_view name) {
  if (!HasCorrectLength(name)) return GetLengthError();
  return HasCorrectCharacters(name) ? "" : std::string(Strings::contains_characters_that_are_not_allowed);
}

}  // namespace Vaziza
