#pragma once
#include "items/IInventoryManager.h"

namespace Vaziza {

// All of a kind that the user has; nothing where no inventory is loaded.
template <class T>
std::vector<Ref<T>> OwnedItems() {
  const auto* inventory = Module::TryGet<IInventoryManager>();
  return inventory ? inventory->ItemsOf<T>() : std::vector<Ref<T>>();
}

}  // namespace Vaziza
