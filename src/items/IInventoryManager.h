#pragma once
#include "items/InventorySignals.h"
#include "items/ItemKey.h"

namespace Vaziza {

class Item;

// What the user owns. Everything that can be an item has a key: GetItemCount(outfit.Pet()->Key()).
class IInventoryManager {
 public:
  using ItemList = std::vector<Ref<Item>>;

  virtual ~IInventoryManager() = default;
  virtual Ref<const ItemList> Items() const = 0;  // in the order in which they came; stays as it is
  virtual Ref<Item> Find(const ItemKey& key) const = 0;  // none: the user has none of it
  virtual ItemList GetOwnedSetContents(const ItemKey& set) const;  // what came with that set

  template <class T>
  Ref<T> Find(const ItemKey& key) const {
    return std::dynamic_pointer_cast<T>(Find(key));
  }
  template <class T>
  std::vector<Ref<T>> ItemsOf() const {  // of that class, in the same order
    std::vector<Ref<T>> found;
    for (auto& item : *Items()) {
      if (auto one = std::dynamic_pointer_cast<T>(item)) found.push_back(std::move(one));
    }
    return found;
  }
  int32_t GetItemCount(const ItemKey& key) const;
  int32_t GetAvailableItemCount(const ItemKey& key) const;  // without those in use
  bool HasItem(const ItemKey& key, int32_t count = 1) const { return GetItemCount(key) >= count; }
  bool CanPay(const CurrencyCost& cost) const { return HasItem(ItemKey::Make(cost), cost.Amount); }

  virtual void UpdateWallet(const fbs::user::Wallet*) {}  // what the servers say that it holds; none: as it is
};

}  // namespace Vaziza
