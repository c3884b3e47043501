#include "items/IInventoryManager.h"

#include "items/Item.h"

namespace Vaziza {

int32_t IInventoryManager::GetItemCount(const ItemKey& key) const {
  const auto item = Find(key);
  return item ? item->Count() : 0;
}

int32_t IInventoryManager::GetAvailableItemCount(const ItemKey& key) const {
  const auto item = Find(key);
  return item ? item->AvailableCount() : 0;
}

}  // namespace Vaziza
