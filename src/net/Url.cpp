/*
 * Percent-escapes text byte by byte and adds parts to a query. The three public escapers share
 * Escape and differ in the punctuation they keep.
 */
#include "net/Url.h"

namespace Vaziza {

namespace {

constexpr std::string_view LettersAndDigits = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789";

// The bytes are unsigned so that "é" becomes "%C3%A9"; a signed char would be formatted as a
// negative number.
std::string Escape(std::string_view text, std::string_view kept) {
  std::string escaped;
  for (unsigned char c : text) {
    if (LettersAndDigits.contains(char(c)) || kept.contains(char(c))) {
      escaped += char(c);
    } else {
      escaped += fmt::format("%{:02X}", c);
    }
  }
  return escaped;
}

}  // namespace

std::string EscapeUrl(std::string_view text) { return Escape(text, "-._~"); }
std::string EscapeUrlPath(std::string_view path) { return Escape(path, "-._~!$&'()*+,;=:@/%"); }
std::string EscapeUrlValue(std::string_view value) { return Escape(value, "-._~!$'()*,;=:@/?%"); }

// Adding "b=2" to "/y?a=1#top" gives "/y?a=1&b=2#top". Without a "#", `fragment` is the size, so
// the last piece is empty.
std::string AddQuery(std::string_view address, std::string_view query) {
  const auto fragment = std::min(address.find('#'), address.size());
  const auto before = address.substr(0, fragment);
  const std::string_view separator = !before.contains('?') ? "?" : before.ends_with('?') ? "" : "&";
  return fmt::format("{}{}{}{}", before, separator, query, address.substr(fragment));
}

}  // namespace Vaziza
