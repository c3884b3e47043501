/*
 * Breaks the search text into words once, then tests each item against them. Both sides go through
 * ToSearchText(), without which they would not compare alike.
 */
#include "items/ItemSearch.h"

#include "base/SearchText.h"
#include "base/Text.h"
#include "items/Item.h"

namespace Vaziza {

ItemSearch::ItemSearch(std::string_view text) {
  const auto all = ToSearchText(text);
  for (auto word : Split(all, ' ')) {
    // Double or trailing spaces leave empty words, which are dropped.
    if (!word.empty()) _words.emplace_back(word);
  }
}

bool ItemSearch::Finds(const Item& item) const { return Finds(item.Name(), item.DescriptorId()); }

bool ItemSearch::Finds(const std::string& name, const std::string& id) const {
  const auto all = ToSearchText(name), allOfId = ToSearchText(id);
  // Words may be found in different places: "red hat" finds the name "Red Boots" with the id
  // "hat7". Without words everything is found.
  return std::ranges::all_of(_words, [&](auto& word) { return all.contains(word) || allOfId.contains(word); });
}

}  // namespace Vaziza
