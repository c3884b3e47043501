#pragma once
#include "items/IInventoryManager.h"

namespace Vaziza {

// Some of what a user owns, as the servers tell it when they are asked for it alone.
struct InventoryView {
  IInventoryManager::ItemList Items{};  // one stack of each kind; the inventory has them all

  static Ref<const InventoryView> Read(const fbs::user::InventoryView* table);  // none for none
  // What is to be seen: no clothes that everybody has, and sets as a whole.
  IInventoryManager::ItemList AllItems(bool includeSetContents) const;
};

// Some of the user's things under a name and an icon. Two belong to everybody: what is hidden, and the favourites.
struct InventoryCollection {
  using Kind = fbs::user::InventoryCollectionType;
  std::string Id{}, Name{}, IconUrl{};
  uint32_t NumOfItems = 0;
  Kind Type = Kind::Regular;

  static Ref<const InventoryCollection> Read(const fbs::user::InventoryCollection* table);  // none for none
  bool IsSpecialCollection() const { return Type != Kind::Regular; }
  bool MatchesCollection(const InventoryCollection& other) const {
    return IsSpecialCollection() ? Type == other.Type : Id == other.Id;
  }
};

}  // namespace Vaziza
