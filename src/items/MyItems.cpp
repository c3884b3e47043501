/*
 * Decides which of the user's things a page of the inventory lists, which section of it they fall
 * into and whether they can be chosen there. GetItemsForType sends Misc to GetMiscItems, which
 * waits for the containers to be fetched and then adds gold bars and currencies; the other pages
 * are filtered from the inventory in memory through Select and IsListed. PageOf goes the other
 * way, from an item to its page, so a change to the rules of one side may need the same on the
 * other.
 */
#include "items/MyItems.h"

#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "items/InventoryManager.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza {

using ItemList = IInventoryManager::ItemList;

static bool IsGoldBar(const Item& item) {
  const auto furniture = std::dynamic_pointer_cast<const FurnitureDescriptor>(item.Descriptor());
  return furniture && furniture->FurnitureType == fbs::furniture::FurnitureType::GoldBar;
}

// The type test comes first, since the static_cast holds just for clothes.
static bool IsForPets(const Item& item) {
  return item.Type() == ItemType::Clothing && !static_cast<const ClothingItem&>(item).Descriptor()->IsHumanoid;
}

static bool IsListed(const Item& item, MyItemsType page) {
  // Rarity None stands below Common, so things without a rarity stay off the pages that use this
  // test; sets, NFTs and backgrounds skip it.
  const auto isOf = [&](ItemType type) { return item.Type() == type && item.Rarity() >= ItemRarity::Common; };
  if (item.IsHidden) return false;
  switch (page) {
    case MyItemsType::Clothing: {
      if (!isOf(ItemType::Clothing) || IsForPets(item)) return false;
      const auto& clothing = static_cast<const ClothingItem&>(item);
      return !clothing.IsLinked() && clothing.Descriptor()->ClothingType != ClothingType::Body;
    }
    case MyItemsType::Furniture: return isOf(ItemType::Furniture);
    case MyItemsType::Emotes: return isOf(ItemType::Emote);
    case MyItemsType::Pets: return isOf(ItemType::Pet);
    case MyItemsType::Sets: return item.Type() == ItemType::Set || item.Type() == ItemType::NFT;
    case MyItemsType::Backgrounds: return item.Type() == ItemType::ProfileBackground;
    case MyItemsType::Misc: return false;
  }
  return false;
}

// Keeps the inventory's order. Without an inventory the list is empty, which callers can't tell
// from nothing found.
static ItemList Select(const std::function<bool(const Item&)>& condition) {
  ItemList found;
  const auto* inventory = InventoryManager::Instance();
  if (!inventory) return found;
  std::ranges::copy_if(*inventory->Items(), std::back_inserter(found), [&](auto& item) { return condition(*item); });
  return found;
}

// Containers come first. TradePicker, for example, gets tradable containers, then gold bars, then
// custom currencies that are tradable; UserGrabMultipleSelectPicker gets containers alone.
static Task<ItemList> GetMiscItems(MyItemsMode mode) {
  const bool isPicker = mode != MyItemsMode::Browser;
  ItemList found;
  for (auto& container : co_await Module::Get<InventoryManager>().FetchContainerItemsAsync()) {
    if (!isPicker || container->IsTradable()) found.push_back(container);
  }
  const bool hasGoldBars = !isPicker || mode == MyItemsMode::TradePicker;
  const bool hasCurrencies = mode != MyItemsMode::UserGrabMultipleSelectPicker;
  auto goldBars = Select([&](auto& item) { return hasGoldBars && IsGoldBar(item); });
  auto currencies = Select([&](auto& item) {
    if (!hasCurrencies || item.Type() != ItemType::Currency) return false;
    return !isPicker || (static_cast<const CurrencyItem&>(item).IsCustomCurrency() && item.IsTradable());
  });
  // The browser shows currencies before gold bars, pickers the reverse.
  if (!isPicker) std::swap(goldBars, currencies);
  for (auto* items : {&goldBars, &currencies}) found.insert(found.end(), items->begin(), items->end());
  std::erase_if(found, [](auto& item) { return item->IsHidden || !item->IsAvailable(); });
  co_return found;
}

Task<ItemList> GetItemsForType(MyItemsType page, MyItemsMode mode) {
  if (page == MyItemsType::Misc) co_return co_await GetMiscItems(mode);
  co_return Select([&](auto& item) { return IsListed(item, page); });
}

ItemList GetPetInventoryItems() {
  return Select([](auto& item) { return IsForPets(item) && !item.IsHidden; });
}

std::optional<MyItemsType> PageOf(const Item& item) {
  switch (item.Type()) {
    case ItemType::Clothing: return IsForPets(item) ? MyItemsType::Pets : MyItemsType::Clothing;
    case ItemType::Furniture: return IsGoldBar(item) ? MyItemsType::Misc : MyItemsType::Furniture;
    case ItemType::Emote: return MyItemsType::Emotes;
    case ItemType::Pet: return MyItemsType::Pets;
    case ItemType::Set:
    case ItemType::NFT: return MyItemsType::Sets;
    case ItemType::Container:
    case ItemType::Currency: return MyItemsType::Misc;
    case ItemType::ProfileBackground: return MyItemsType::Backgrounds;
    default: return std::nullopt;
  }
}

// The first match wins: a locked item that is in a grab counts as InGrab.
MyItemsSection SectionOf(const Item& item, bool isInGrab, bool isInEvent) {
  if (isInGrab) return MyItemsSection::InGrab;
  if (isInEvent) return MyItemsSection::InEvent;
  if (item.IsLocked()) return MyItemsSection::Locked;
  return item.IsTradable() ? MyItemsSection::Tradable : MyItemsSection::NonTradable;
}

// Locked and NonTradable things can be chosen in the three modes named at the end, or in whatever
// mode on the Misc page.
bool AllowsSelection(MyItemsSection section, MyItemsType page, MyItemsMode mode) {
  if (section == MyItemsSection::InGrab || section == MyItemsSection::InEvent) return false;
  if (section == MyItemsSection::Tradable || page == MyItemsType::Misc) return true;
  return mode == MyItemsMode::Browser || mode == MyItemsMode::ShowcasesPicker ||
         mode == MyItemsMode::InventoryCollectionsPicker;
}

}  // namespace Vaziza
