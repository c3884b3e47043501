#pragma once

namespace Vaziza {

std::string EscapeUrl(std::string_view text);  // for a value in a query, or one name in a path

// Keeps what a value in a query may hold as it is: for peers that take it literally.
std::string EscapeUrlBreaking(std::string_view text);

}  // namespace Vaziza
