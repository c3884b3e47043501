/*
 * Turns the servers' tables for a part of the inventory into shared, read-only objects, and
 * filters such a part for display. Reading keeps everything that could be read; what is left out
 * is decided later, on a copy, so one view serves both ways of showing sets.
 */
#include "items/InventoryView.h"

#include "avatar/EmoteItem.h"
#include "avatar/Pet.h"
#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/IDescriptors.h"
#include "items/ProfileBackground.h"
#include "items/SetDescriptor.h"
#include "items/StackReader.h"
#include "world2d/furniture/FurnitureItem.h"

namespace Vaziza {

Ref<const InventoryView> InventoryView::Read(const fbs::user::InventoryView* table) {
  if (!table) return nullptr;
  RememberDescriptors(table->descriptors());
  auto view = std::make_shared<InventoryView>();
  // The empty tag argument lets T be deduced, so one lambda serves every kind.
  auto read = [&]<class T>(auto* entries, std::type_identity<T>) {
    ReadEach(entries, "collected", [&](auto& entry) {
      auto stacks = T::Read(entry);
      // An entry that gives no stack is skipped; one that gives three adds only the first.
      if (!stacks.empty()) view->Items.push_back(std::move(stacks.front()));
    });
  };
  read(table->clothing(), std::type_identity<ClothingItem>());
  read(table->furniture(), std::type_identity<FurnitureItem>());
  read(table->emotes(), std::type_identity<EmoteItem>());
  read(table->pets(), std::type_identity<PetItem>());
  read(table->profile_backgrounds(), std::type_identity<ProfileBackgroundItem>());
  read(table->accessories(), std::type_identity<ClothingItem>());
  read(table->containers(), std::type_identity<ContainerItem>());
  read(table->sets(), std::type_identity<SetItem>());
  return view;
}

IInventoryManager::ItemList InventoryView::AllItems(bool includeSetContents) const {
  auto items = Items;
  std::erase_if(items, [&](auto& item) {
    // With includeSetContents a set's piece gets past here, but still goes below if it is clothing
    // of rarity None.
    if (item->IsPartOfSet() && !includeSetContents) return true;
    return item->Type() == ItemType::Clothing && item->Rarity() == ItemRarity::None;
  });
  return items;
}

Ref<const InventoryCollection> InventoryCollection::Read(const fbs::user::InventoryCollection* table) {
  using flatbuffers::GetString;
  if (!table) return nullptr;
  // The values must stand in the order of the struct's fields. GetString makes a missing string
  // empty.
  return std::make_shared<const InventoryCollection>(
      InventoryCollection{GetString(table->id()), GetString(table->name()), GetString(table->icon_url()),
                          table->num_of_items(), table->type()});
}

}  // namespace Vaziza
