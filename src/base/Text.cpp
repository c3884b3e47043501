/*
 * Decodes, encodes, changes and cuts UTF-8 text. The UTF-16 conversions share one function that
 * takes a code point off the front of a view and one that appends a code point, so broken input
 * turns into U+FFFD in both directions. Case mapping beyond ASCII is left to ICU, while the ASCII
 * variants go byte by byte.
 */
#include "base/Text.h"

#include <unicode/locid.h>
#include <unicode/unistr.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

namespace Vaziza {

namespace {

// Bytes from 0x80 up pass unchanged, so longer UTF-8 sequences stay intact.
constexpr char Lower(char c) { return c >= 'A' && c <= 'Z' ? c + ('a' - 'A') : c; }
constexpr char Upper(char c) { return c >= 'a' && c <= 'z' ? c - ('a' - 'A') : c; }

template <class F>
std::string Mapped(std::string_view text, F map) {
  std::string result(text);
  std::ranges::transform(result, result.begin(), map);
  return result;
}

}  // namespace

char32_t TakeCodePoint(std::string_view& text) {
  size_t length = 0;
  UChar32 codePoint;
  // Moves on by at least one byte even on broken input, which is what lets the callers' loops end.
  U8_NEXT_OR_FFFD(text.data(), length, text.size(), codePoint);
  text.remove_prefix(length);
  return codePoint;
}

void AppendCodePoint(std::string& text, char32_t codePoint) {
  // Must come first, as the append macro below checks nothing.
  if (codePoint > 0x10FFFF || U_IS_SURROGATE(codePoint)) codePoint = 0xFFFD;
  char bytes[U8_MAX_LENGTH];
  size_t length = 0;
  U8_APPEND_UNSAFE(bytes, length, codePoint);
  text.append(bytes, length);
}

std::u16string ToUtf16(std::string_view text) {
  std::u16string result;
  result.reserve(text.size());
  while (!text.empty()) {
    char32_t codePoint = TakeCodePoint(text);
    // Beyond 16 bits a code point takes two units: U+1F600 becomes D83D DE00.
    if (codePoint > 0xFFFF) result.push_back(U16_LEAD(codePoint));
    result.push_back(codePoint > 0xFFFF ? char16_t(U16_TRAIL(codePoint)) : char16_t(codePoint));
  }
  return result;
}

std::string ToUtf8(std::u16string_view text) {
  std::string result;
  result.reserve(text.size());
  for (size_t i = 0; i < text.size();) {
    UChar32 codePoint;
    // A lone surrogate comes out as it is, and AppendCodePoint replaces it.
    U16_NEXT(text.data(), i, text.size(), codePoint);
    AppendCodePoint(result, codePoint);
  }
  return result;
}

size_t Utf16Length(std::string_view text) {
  size_t length = 0;
  while (!text.empty()) length += TakeCodePoint(text) > 0xFFFF ? 2 : 1;
  return length;
}

std::string ToLower(std::string_view text) {
  std::string lower;
  // The root locale keeps "I" lowering to "i" whatever the device's language.
  icu::UnicodeString::fromUTF8(text).toLower(icu::Locale::getRoot()).toUTF8String(lower);
  return lower;
}

std::string ToUpper(std::string_view text) {
  std::string upper;
  // The length may change: "ß" becomes "SS".
  icu::UnicodeString::fromUTF8(text).toUpper(icu::Locale::getRoot()).toUTF8String(upper);
  return upper;
}

std::string ToLowerAscii(std::string_view text) { return Mapped(text, Lower); }
std::string ToUpperAscii(std::string_view text) { return Mapped(text, Upper); }

bool EqualsIgnoreCaseAscii(std::string_view a, std::string_view b) {
  return std::ranges::equal(a, b, [](char x, char y) { return Lower(x) == Lower(y); });
}

std::string_view Trim(std::string_view text) {
  constexpr std::string_view blanks = " \t\r\n\v\f";
  size_t first = text.find_first_not_of(blanks);
  // The result points into the caller's text, as do the pieces of Split.
  return first == text.npos ? std::string_view() : text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
  std::vector<std::string_view> pieces;
  while (true) {
    size_t end = text.find(separator);
    // Without a separator this takes all that is left, so an empty text gives one empty piece.
    pieces.push_back(text.substr(0, end));
    if (end == text.npos) return pieces;
    text.remove_prefix(end + 1);
  }
}

std::string Replace(std::string_view text, std::string_view from, std::string_view to) {
  std::string result;
  // An empty pattern would match at 0 forever. Inserted text is not searched again: "aaa" with
  // "aa" to "a" gives "aa".
  for (size_t found; !from.empty() && (found = text.find(from)) != text.npos; text.remove_prefix(found + from.size())) {
    result.append(text.substr(0, found)).append(to);
  }
  return result.append(text);
}

std::string ToHex(std::string_view bytes) {
  std::string result;
  result.reserve(bytes.size() * 2);
  // The byte must be unsigned, or the shift could give a negative index.
  for (unsigned char byte : bytes) result.append({"0123456789abcdef"[byte >> 4], "0123456789abcdef"[byte & 15]});
  return result;
}

}  // namespace Vaziza
