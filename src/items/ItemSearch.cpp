#include "items/ItemSearch.h"

#include "base/Text.h"
#include "items/Item.h"

namespace Vaziza {

ItemSearch::ItemSearch(std::string_view text) {
  const auto all = ToLower(text);
  for (auto word : Split(all, ' ')) {
    if (!word.empty()) _words.emplace_back(word);
  }
}

bool ItemSearch::Finds(const Item& item) const {
  const auto name = ToLower(item.Name()), id = ToLower(item.DescriptorId());
  return std::ranges::all_of(_words, [&](auto& word) { return name.contains(word) || id.contains(word); });
}

}  // namespace Vaziza
