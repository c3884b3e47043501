#pragma once
#include "base/Text.h"

namespace Vaziza {

// By the ending of its address. A path without a scheme is a picture.
inline bool IsFilm(std::string_view address) {
  constexpr std::string_view endings[] = {".mp4", ".avi", ".webm", ".ogv", ".mov"};
  const auto file = ToLowerAscii(address.substr(0, address.find_first_of("?#")));
  return address.contains("://") && std::ranges::any_of(endings, [&](auto ending) { return file.ends_with(ending); });
}

}  // namespace Vaziza
