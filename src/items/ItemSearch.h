#pragma once

namespace Vaziza {

class Item;

// Finds items whose names or ids contain all words of a text, in upper or lower case:
//
//   const ItemSearch search(_searchField->Value());
//   std::erase_if(items, [&](auto& item) { return !search.Finds(*item); });
class ItemSearch {
 public:
  explicit ItemSearch(std::string_view text);
  bool Finds(const Item& item) const;
  bool Finds(const std::string& name, const std::string& id) const;
  bool IsEmpty() const { return _words.empty(); }

 private:
  std::vector<std::string> _words;
};

}  // namespace Vaziza
