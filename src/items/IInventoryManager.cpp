/*
 * Answers counts and set contents from Find and Items alone, so whatever supplies these two gets
 * the rest; a key without a stack counts as 0, and sets are not among their own contents.
 */
#include "items/IInventoryManager.h"

#include "items/Item.h"

namespace Vaziza {

IInventoryManager::ItemList IInventoryManager::GetOwnedSetContents(const ItemKey& set) const {
  ItemList contents = *Items();
  std::erase_if(contents, [&](auto& item) { return item->Type() == ItemType::Set || !item->MatchesSet(set); });
  return contents;
}

int32_t IInventoryManager::GetItemCount(const ItemKey& key) const {
  const auto item = Find(key);
  return item ? item->Count() : 0;
}

int32_t IInventoryManager::GetAvailableItemCount(const ItemKey& key) const {
  const auto item = Find(key);
  return item ? item->AvailableCount() : 0;
}

}  // namespace Vaziza
