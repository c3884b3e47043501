#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Texts are UTF-8 everywhere. What counts or matches what a user sees as characters asks ICU; these helpers are for the
// rest, and none of them looks at the user's language.
namespace Vaziza {

// Takes the first code point off a text that is not empty. Broken bytes read as U+FFFD, one at a time.
char32_t TakeCodePoint(std::string_view& text);
void AppendCodePoint(std::string& text, char32_t codePoint);
std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);
size_t Utf16Length(std::string_view text);  // what the servers and stored files count

std::string ToLower(std::string_view text);  // of all scripts
std::string ToUpper(std::string_view text);
std::string ToLowerAscii(std::string_view text);
std::string ToUpperAscii(std::string_view text);
bool EqualsIgnoreCaseAscii(std::string_view a, std::string_view b);
std::string_view Trim(std::string_view text);  // blanks, tabs and line ends
std::vector<std::string_view> Split(std::string_view text, char separator);  // keeps empty pieces
std::string Replace(std::string_view text, std::string_view from, std::string_view to);
std::string ToHex(std::string_view bytes);  // lower case

}  // namespace Vaziza
