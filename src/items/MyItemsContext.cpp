/*
 * Keeps the user's choice as a map from item key to an item whose Amount is the number chosen.
 * Entries stay at 1 or more: what would fall below that is dropped. OnItemSelectionChanged goes
 * out after the map is complete, so listeners can read the new totals.
 */
#include "items/MyItemsContext.h"

#include "items/IInventoryManager.h"

namespace Vaziza {

void MyItemsContext::UpdateSelectedItems(const Items& items) {
  _selected.clear();
  for (auto& item : items) {
    // Of two items with the same key, emplace keeps the first.
    if (item->Amount > 0) _selected.emplace(item->Key(), item);
  }
  OnItemSelectionChanged.Send();
}

// The item's own Amount is not used, diff alone counts. The sum is made in 64 bits: 2147483647 and
// 1 stay at the maximum instead of overflowing, while 3 and -3 give 0 and drop the entry.
void MyItemsContext::ChangeItemSelection(const Ref<const GameItem>& item, int32_t diff) {
  const auto key = item->Key();
  const auto found = _selected.find(key);
  if (found == _selected.end()) {
    if (diff < 1) return;
    _selected.emplace(key, item->WithAmount(diff));
  } else if (const int64_t amount = int64_t(found->second->Amount) + diff; amount < 1) {
    _selected.erase(found);
  } else {
    found->second = found->second->WithAmount(int32_t(std::min<int64_t>(amount, std::numeric_limits<int32_t>::max())));
  }
  OnItemSelectionChanged.Send();
}

// With 5 chosen and 3 available, 3 stay chosen; with none available the entry goes.
void MyItemsContext::KeepAvailable(const IInventoryManager& inventory) {
  bool isChanged = false;
  for (auto each = _selected.begin(); each != _selected.end();) {
    auto& [key, item] = *each;
    const bool isKnown = item->Type != GameItemType::Container;  // those are not in the inventory until they are asked for
    const int32_t available = isKnown ? inventory.GetAvailableItemCount(key) : item->Amount;
    isChanged |= available < item->Amount;
    if (available < 1) {
      each = _selected.erase(each);
      continue;
    }
    if (available < item->Amount) item = item->WithAmount(available);
    ++each;
  }
  if (isChanged) OnItemSelectionChanged.Send();
}

int32_t MyItemsContext::SelectedAmount(const ItemKey& key) const {
  const auto found = _selected.find(key);
  return found == _selected.end() ? 0 : found->second->Amount;
}

MyItemsContext::Items MyItemsContext::SelectedItems() const {
  Items items;
  for (auto& [key, item] : _selected) items.push_back(item);
  // The map has no order of its own, so Id settles ties in rarity.
  std::ranges::sort(items, std::less(), [](auto& item) { return std::tuple(-int(item->Rarity), item->Id); });
  return items;
}

int64_t MyItemsContext::ItemCount() const {
  int64_t count = 0;
  for (auto& [key, item] : _selected) count += item->Amount;
  return count;
}

}  // namespace Vaziza
