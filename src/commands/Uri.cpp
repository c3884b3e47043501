/*
 * Splits addresses with one strict pattern, and everything else builds on that result. Parse
 * leaves path and query escaped; ParseQuery cuts the query at its separators first and unescapes
 * the pieces afterwards, so that an escaped "&" or "=" stays part of its value. WithoutSecrets
 * parses anew and works on the escaped text.
 */
#include "commands/Uri.h"

#include "base/Pattern.h"

namespace Vaziza {

namespace {

// "%20" gives 2 * 16 + 0 = 32, a blank. A "%" without two hex digits after it stays as it is, and
// digit answers -1 beyond the end, so "%4" at the end is harmless.
std::string Unescape(std::string_view text) {
  auto digit = [&](size_t i) -> int {
    if (i >= text.size()) return -1;
    constexpr std::string_view digits = "0123456789abcdef";
    auto found = digits.find(char(std::tolower(static_cast<unsigned char>(text[i]))));
    return found == digits.npos ? -1 : int(found);
  };
  std::string result;
  for (size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '%' && digit(i + 1) >= 0 && digit(i + 2) >= 0) {
      result += char(digit(i + 1) * 16 + digit(i + 2));
      i += 2;
    } else {
      result += text[i] == '+' ? ' ' : text[i];
    }
  }
  return ToUtf8(ToUtf16(result));  // without broken characters
}

}  // namespace

std::optional<Uri> Uri::Parse(std::string_view text) {
  // Groups 1 to 4 are scheme, host, path and query; port and fragment are matched but dropped. The
  // host may be empty.
  static const Pattern pattern(R"(^([A-Za-z][A-Za-z0-9+.-]*)://([A-Za-z0-9._-]*)(?::[0-9]*)?)"
                               R"((/[^?#\s\p{Cc}\\\x{FFFD}]*)?(?:\?([[^#\s\p{Cc}\x{FFFD}]\x20]*))?(?:#.*)?\z)");
  auto match = pattern.Find(text);
  if (match.empty()) return std::nullopt;
  return Uri{ToLowerAscii(match[1]), ToLowerAscii(match[2]), std::string(match[3]), std::string(match[4])};
}

Uri::Parameters Uri::ParseQuery() const {
  Parameters parameters;
  auto query = Replace(Query, "&amp;", "&");  // links that were copied from the source of a page
  for (auto pair : Split(query, '&')) {
    size_t equals = pair.find('=');
    if (equals == pair.npos) continue;
    auto value = Unescape(pair.substr(equals + 1));
    auto [found, isNew] = parameters.try_emplace(ToLowerAscii(Unescape(pair.substr(0, equals))), value);
    // "a=1&A=2" gives "1,2" under "a", because keys are compared after lowering.
    if (!isNew) found->second += "," + value;
  }
  return parameters;
}

std::string Uri::WithoutSecrets(std::string_view text) {
  auto uri = Parse(text);
  if (!uri) return "an unreadable address";
  auto result = fmt::format("{}://{}{}", uri->Scheme, uri->Host, uri->Path);
  if (uri->Path.ends_with("/social-auth") || uri->Host == "social-auth") return result;
  // The first pair that is kept gets "?", later ones "&": "x=1&id=5&tab=b" becomes "?id=5&tab=b".
  char separator = '?';
  for (auto pair : Split(uri->Query, '&')) {
    constexpr std::string_view harmless[] = {"id", "type", "page", "tab", "source", "navigation-type"};
    if (std::ranges::count(harmless, ToLowerAscii(pair.substr(0, pair.find('=')))) == 0) continue;
    result += std::exchange(separator, '&');
    result += pair;
  }
  return result;
}

}  // namespace Vaziza
