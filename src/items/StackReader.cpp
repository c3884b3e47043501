/*
 * Puts the ids of all items of a kind that failed to load into one warning of limited length.
 */
#include "items/StackReader.h"

#include <fmt/ranges.h>

#include "core/Log.h"

namespace Vaziza {

void LogFailures(std::string_view kind, const std::vector<std::string>& ids) {
  constexpr size_t most = 255;
  auto text = fmt::format("{}", fmt::join(ids, ", "));
  // 300 characters become 255 and three dots; the count still covers all ids.
  if (text.size() > most) text = text.substr(0, most) + "...";
  Log::Warning("Failed to add {} {} item(s) to the inventory: {}", ids.size(), kind, text);
}

}  // namespace Vaziza
