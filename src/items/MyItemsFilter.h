#pragma once
#include "items/ClothingType.h"
#include "items/ItemTypes.h"
#include "l10n/LocalizedString.h"
#include "social/FilterTypes.h"

namespace Vaziza {

class ClothingItem;
class Item;
class PetItem;

enum class ItemSortOption { NewestToOldest, OldestToNewest, Rarity, Quantity, Skeleton };
enum class RecyclingFilterOption { All, Threads, Bubbles };  // what comes back for it
enum class MyItemsConsumableType {
  All, ContainerDefault, ContainerLootbox, ContainerGift, Currency, ContainerHatchable,
};

// What a page lets its users filter by.
enum class MyItemsFilterType {
  Search, Rarity, ClothingGroupType, FurnitureType, Color, Sort, Gender, Favorites, AccountBound, ClothingType,
  ConsumableType, RecyclingType, ExtraType, BottomType, AccessoryType, ShoeType, FaceHairType,
};

// What narrows down a list of items, and its order. A new one leaves everything in.
struct MyItemsFilterSettings {
  std::string SearchQuery{};
  ItemRarity SelectedRarity = ItemRarity::None;  // any
  std::vector<FilterTypes::ColorType> SelectedColors{};  // an item has all of them
  ClothingGroupType SelectedClothingGroup = ClothingGroupType::All;
  std::optional<ClothingType> SelectedClothingType{};
  ItemSortOption SelectedSortOption{};  // in the closet the FilterTypes::SortType of that number
  fbs::user::Gender SelectedGender = fbs::user::Gender::Unknown;  // any
  std::optional<fbs::furniture::FurnitureType> SelectedFurnitureType{};
  bool OnlyFavorites = false, OnlyAccountBound = false;
  MyItemsConsumableType ConsumableType{};
  RecyclingFilterOption RecyclingType{};
  std::map<ClothingGroupType, ClothingType> SubTypes{};  // on the closet's page of that group

  friend bool operator==(const MyItemsFilterSettings&, const MyItemsFilterSettings&) = default;
  bool AllFiltersClear() const { return *this == MyItemsFilterSettings(); }
  int ActiveFilterCount(std::span<const MyItemsFilterType> filters) const;  // of those
};

// Shoes or socks: what a page of the closet can be narrowed down to.
struct ClothingSubType {
  ClothingType Type;
  LocalizedString Name;
};
std::vector<ClothingSubType> SubTypesOf(ClothingGroupType group);
std::optional<ClothingGroupType> GroupOf(MyItemsFilterType subType);  // none: that is no filter of sub-types
std::optional<MyItemsFilterType> SubTypeFilterOf(ClothingGroupType group);

// --- The inventory and the shop

// The places of those that stay, in their new order.
std::vector<size_t> FilterItems(const MyItemsFilterSettings& settings, std::span<const Ref<const Item>> items);

// Anything that an item stands for: FilterItems(settings, offers, [](auto& offer) { return offer.Item->ToItem(); }).
template <class T, class ToItem>
std::vector<T> FilterItems(const MyItemsFilterSettings& settings, const std::vector<T>& elements, ToItem toItem) {
  std::vector<Ref<const Item>> items;
  for (auto& element : elements) items.push_back(toItem(element));
  std::vector<T> found;
  for (const auto place : FilterItems(settings, items)) found.push_back(elements[place]);
  return found;
}

// --- The closet

// It searches word by word, and knows sub-types and what is worn.
struct OutfitDesignerFilter {
  MyItemsFilterSettings Settings{};
  FilterTypes::SortType InitialSortMethod{};  // that does not count as a filter
  FilterTypes::OwnershipType Ownership{};

  FilterTypes::SortType SortMethod() const { return FilterTypes::SortType(Settings.SelectedSortOption); }
  void SetSortMethod(FilterTypes::SortType method) { Settings.SelectedSortOption = ItemSortOption(method); }
  int GetActiveFilterCount() const;

  // Those that stay, in their new order. What is worn comes early, if the latest come first.
  std::vector<Ref<ClothingItem>> Apply(ClothingGroupType page, const std::vector<Ref<ClothingItem>>& items,
                                       const std::function<bool(const ClothingItem&)>& isWorn) const;
  std::vector<Ref<PetItem>> Apply(const std::vector<Ref<PetItem>>& pets) const;
};

}  // namespace Vaziza
