/*
 * Collects the keys of items shown as new and clears their mark when it is destroyed, skipping
 * those the inventory no longer has.
 */
#include "screens/closet/SeenItems.h"

#include "items/IInventoryManager.h"

namespace Vaziza::UI {

SeenItems::~SeenItems() {
  const auto* inventory = Module::TryGet<IInventoryManager>();
  if (!inventory) return;
  for (auto& key : _keys) {
    if (const auto item = inventory->Find(key)) item->IsNew = false;
  }
}

}  // namespace Vaziza::UI
