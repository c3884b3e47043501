#pragma once

namespace Vaziza {

std::string EscapeUrl(std::string_view text);      // all but letters, digits and "-._~"
std::string EscapeUrlPath(std::string_view path);  // what a path cannot hold; an escaped one stays as it is
// A value in a query, for peers that take most of it literally: only what would end the value or the address, and "+",
// which many read as a blank.
std::string EscapeUrlValue(std::string_view value);

// The address with one more part in its query: "key=value", escaped already.
std::string AddQuery(std::string_view address, std::string_view query);

}  // namespace Vaziza
