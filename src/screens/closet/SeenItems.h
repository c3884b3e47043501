#pragma once
#include <unordered_set>

#include "items/Item.h"

namespace Vaziza::UI {

// What a page has shown as new. It is no longer new once the page has gone.
class SeenItems {
 public:
  SeenItems() = default;
  SeenItems(const SeenItems&) = delete;
  ~SeenItems();
  void Add(const Item& item) {
    if (item.IsNew) _keys.insert(item.Key());
  }

 private:
  std::unordered_set<ItemKey> _keys;
};

}  // namespace Vaziza::UI
