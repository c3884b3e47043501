/*
 * Narrows down and orders lists of items for the inventory, the shop and the closet. The lists
 * themselves are left alone: a filter gathers the places of the items that pass, SortBy reorders
 * those places, and the caller gets the places or, through Take, the elements. FilterItems tests
 * with Passes, while the two Apply methods of OutfitDesignerFilter have tests of their own, so a
 * new setting has to be added wherever it should be obeyed. The counts of active filters are
 * worked out apart from these tests and need the same care.
 */
#include "items/MyItemsFilter.h"

#include <numeric>

#include "avatar/Pet.h"
#include "base/SearchText.h"
#include "items/ClothingItem.h"
#include "items/Container.h"
#include "items/CurrencyDescriptor.h"
#include "items/ItemSearch.h"
#include "l10n/strings/items.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza {

using FilterTypes::ColorType;
using FilterTypes::OwnershipType;
using FilterTypes::SortType;

namespace {

// Read in both directions, by GroupOf and SubTypeFilterOf. A new sub-type filter needs a row here,
// as ActiveFilterCount dereferences what GroupOf finds for it.
constexpr std::array SubTypeFilters{
    std::pair(MyItemsFilterType::ExtraType, ClothingGroupType::Extras),
    std::pair(MyItemsFilterType::BottomType, ClothingGroupType::Bottom),
    std::pair(MyItemsFilterType::AccessoryType, ClothingGroupType::Accessory),
    std::pair(MyItemsFilterType::ShoeType, ClothingGroupType::Shoe),
    std::pair(MyItemsFilterType::FaceHairType, ClothingGroupType::Eyebrows),
};

// No colours chosen lets everything pass, as all_of holds for an empty list. Otherwise an item
// needs each chosen tag, and one without shop attributes fails.
bool HasColors(const ItemDescriptor& descriptor, const std::vector<ColorType>& colors) {
  if (std::ranges::find(colors, ColorType::All) != colors.end()) return true;
  const auto& attributes = descriptor.ShopAttributes;
  return std::ranges::all_of(colors, [&](auto color) {
    return attributes && std::ranges::find(attributes->ColorTags, *FilterTypes::ToColorTag(color)) != attributes->ColorTags.end();
  });
}

// Gold bars count as currency although they are furniture. The remaining choices concern
// containers, so anything else fails them.
bool IsConsumable(const ItemDescriptor& descriptor, MyItemsConsumableType type) {
  using enum MyItemsConsumableType;
  if (type == All) return true;
  if (type == Currency) {
    const auto* furniture = dynamic_cast<const FurnitureDescriptor*>(&descriptor);
    return descriptor.Type() == ItemDescriptorType::Currency ||
           (furniture && furniture->FurnitureType == FurnitureType::GoldBar);
  }
  const auto* container = dynamic_cast<const Container*>(&descriptor);
  if (!container) return false;
  switch (container->ContainerType) {
    case fbs::container::ContainerType::Default: return type == ContainerDefault;
    case fbs::container::ContainerType::Gift: return type == ContainerGift;
    case fbs::container::ContainerType::Lootbox: return type == ContainerLootbox;
    case fbs::container::ContainerType::Hatchable: return type == ContainerHatchable;
  }
  return false;
}

// Items without a sell price pass just under All. Besides Bubbles the one choice left is Threads,
// which takes a price in whatever custom currency.
bool ReturnsCurrency(const ItemDescriptor& descriptor, RecyclingFilterOption type) {
  if (type == RecyclingFilterOption::All) return true;
  const auto& price = descriptor.ShopAttributes ? descriptor.ShopAttributes->SellPrice : std::nullopt;
  if (!price) return false;
  return type == RecyclingFilterOption::Bubbles ? price->Type == CurrencyType::Bubbles
                                                : price->CustomCurrencyId.has_value();
}

// What is asked of clothes alone lets other things pass.
bool Passes(const MyItemsFilterSettings& settings, const std::string& query, const Item& item) {
  const auto descriptor = item.Descriptor();
  // The query has to come through ToSearchText already, or it would be compared with text of
  // another form.
  auto isFoundIn = [&](auto& text) { return ToSearchText(text).contains(query); };
  if (!query.empty() && !isFoundIn(descriptor->Name) && !isFoundIn(descriptor->Id)) return false;
  if (settings.SelectedRarity != ItemRarity::None && item.Rarity() != settings.SelectedRarity) return false;
  if (settings.OnlyFavorites && !item.IsStarred) return false;
  // Whatever can't be traded counts as account-bound here; the closet asks IsAccountBound instead.
  if (settings.OnlyAccountBound && item.IsTradable()) return false;
  if (const auto* clothing = dynamic_cast<const ClothingDescriptor*>(descriptor.get())) {
    const auto group = settings.SelectedClothingGroup;
    if (group != ClothingGroupType::All && ToClothingGroupType(clothing->ClothingType) != group) return false;
    if (settings.SelectedGender != fbs::user::Gender::Unknown && clothing->Gender != settings.SelectedGender) return false;
    // With no type selected, value_or gives the item's own type, which equals itself and passes.
    if (settings.SelectedClothingType.value_or(clothing->ClothingType) != clothing->ClothingType) return false;
    if (!HasColors(*clothing, settings.SelectedColors)) return false;
  } else if (const auto* furniture = dynamic_cast<const FurnitureDescriptor*>(descriptor.get())) {
    if (settings.SelectedFurnitureType.value_or(furniture->FurnitureType) != furniture->FurnitureType) return false;
    if (!HasColors(*furniture, settings.SelectedColors)) return false;
  }
  return IsConsumable(*descriptor, settings.ConsumableType) && ReturnsCurrency(*descriptor, settings.RecyclingType);
}

// Equal ones keep their order. Each key is made once: those of thousands of items are dear.
template <class MakeKey>
void SortBy(std::vector<size_t>& places, size_t count, MakeKey makeKey) {
  // One slot for each original item, though just the places that passed are filled, so that a
  // place is also the index of its key. With places {0, 2, 5} of 6 items, slots 1, 3 and 4 keep
  // default keys and are not read.
  std::vector<decltype(makeKey(size_t()))> keys(count);
  for (const auto place : places) keys[place] = makeKey(place);
  // The projection returns a reference, so comparisons don't copy keys.
  std::ranges::stable_sort(places, {}, [&](size_t place) -> auto& { return keys[place]; });
}

template <class T>
std::vector<T> Take(const std::vector<T>& items, const std::vector<size_t>& places) {
  std::vector<T> taken;
  taken.reserve(places.size());
  for (const auto place : places) taken.push_back(items[place]);
  return taken;
}

// Sorting goes upwards, so times are negated: 200 seconds becomes -200 and comes before -100, the
// later time first.
double Newest(Clock::Utc time) { return -std::chrono::duration<double>(time.time_since_epoch()).count(); }

}  // namespace

// --- Settings

int MyItemsFilterSettings::ActiveFilterCount(std::span<const MyItemsFilterType> filters) const {
  // The using enum hides members and types of the same name, hence this-> and Vaziza:: in some of
  // the cases.
  auto isSet = [this](MyItemsFilterType filter) {
    using enum MyItemsFilterType;
    switch (filter) {
      case Search: return !SearchQuery.empty();
      case Rarity: return SelectedRarity != ItemRarity::None;
      case ClothingGroupType: return SelectedClothingGroup != Vaziza::ClothingGroupType::All;
      case FurnitureType: return SelectedFurnitureType.has_value();
      case Color: return !SelectedColors.empty();
      case Sort: return SelectedSortOption != ItemSortOption();
      case Gender: return SelectedGender != fbs::user::Gender::Unknown;
      case Favorites: return OnlyFavorites;
      case AccountBound: return OnlyAccountBound;
      case ClothingType: return SelectedClothingType.has_value();
      case ConsumableType: return this->ConsumableType != MyItemsConsumableType::All;
      case RecyclingType: return this->RecyclingType != RecyclingFilterOption::All;
      // The five sub-type filters end here. One is set if a sub-type is chosen on the closet page
      // of its group.
      default: return SubTypes.contains(*GroupOf(filter));
    }
  };
  return int(std::ranges::count_if(filters, isSet));
}

// Groups without a row in SubTypeFilters have no sub-types and give an empty list.
std::vector<ClothingSubType> SubTypesOf(ClothingGroupType group) {
  using enum ClothingType;
  switch (group) {
    case ClothingGroupType::Extras:
      return {{Blush, Strings::extra_blush}, {Freckle, Strings::extra_freckle}, {Mole, Strings::extra_mole}};
    case ClothingGroupType::Bottom:
      return {{Pants, Strings::bottom_pants}, {Skirt, Strings::bottom_skirts}, {Shorts, Strings::bottom_shorts}};
    case ClothingGroupType::Shoe: return {{Shoes, Strings::shoes_shoes}, {Sock, Strings::shoes_socks}};
    case ClothingGroupType::Accessory:
      return {{Earrings, Strings::accessory_earrings}, {Glasses, Strings::accessory_glasses},
              {Gloves, Strings::accessory_gloves},     {Handbag, Strings::accessory_handbag},
              {Hat, Strings::accessory_hat},           {Necklace, Strings::accessory_necklace},
              {Watch, Strings::accessory_watch},       {Tattoo, Strings::accessory_tattoo}};
    case ClothingGroupType::Eyebrows:
      return {{FaceHair, Strings::eyebrow_facehair}, {Eyebrow, Strings::eyebrow_eyebrow}};
    default: return {};
  }
}

std::optional<ClothingGroupType> GroupOf(MyItemsFilterType subType) {
  const auto found = std::ranges::find(SubTypeFilters, subType, &decltype(SubTypeFilters)::value_type::first);
  return found == SubTypeFilters.end() ? std::nullopt : std::optional(found->second);
}

std::optional<MyItemsFilterType> SubTypeFilterOf(ClothingGroupType group) {
  const auto found = std::ranges::find(SubTypeFilters, group, &decltype(SubTypeFilters)::value_type::second);
  return found == SubTypeFilters.end() ? std::nullopt : std::optional(found->first);
}

// --- The inventory and the shop

std::vector<size_t> FilterItems(const MyItemsFilterSettings& settings, std::span<const Ref<const Item>> items) {
  const auto query = ToSearchText(settings.SearchQuery);
  std::vector<size_t> places;
  for (size_t i = 0; i < items.size(); ++i) {
    // Null references are dropped here, which lets the sort below dereference what is left.
    if (items[i] && Passes(settings, query, *items[i])) places.push_back(i);
  }
  auto sort = [&](auto makeKey) { SortBy(places, items.size(), [&](size_t place) { return makeKey(*items[place]); }); };
  // Take a Common item, an Epic one, a null and another Epic one, with no filter set: Rarity makes
  // the keys -1, -4 and -4, and the places come back as 1, 3, 0.
  switch (settings.SelectedSortOption) {
    case ItemSortOption::NewestToOldest: sort([](auto& item) { return Newest(item.AcquiredAt); }); break;
    case ItemSortOption::OldestToNewest: sort([](auto& item) { return -Newest(item.AcquiredAt); }); break;
    case ItemSortOption::Rarity: sort([](auto& item) { return -int(item.Rarity()); }); break;
    case ItemSortOption::Quantity: sort([](auto& item) { return -item.AvailableCount(); }); break;
    case ItemSortOption::Skeleton: sort([](auto& item) { return item.SkeletonId(); }); break;
  }
  return places;
}

// --- The closet

int OutfitDesignerFilter::GetActiveFilterCount() const {
  using enum MyItemsFilterType;
  // Search, sort and clothing group are left out. The order is compared with InitialSortMethod
  // instead, since Sort in ActiveFilterCount would measure it against NewestToOldest. With a
  // rarity and Owned chosen and the order untouched, the sum is 1 + 0 + 1 = 2.
  constexpr std::array counted{Rarity,       Color,      Gender,        Favorites, AccountBound,
                               ExtraType, BottomType, AccessoryType, ShoeType,  FaceHairType};
  return Settings.ActiveFilterCount(counted) + (SortMethod() != InitialSortMethod) + (Ownership != OwnershipType::All);
}

std::vector<Ref<ClothingItem>> OutfitDesignerFilter::Apply(
    ClothingGroupType page, const std::vector<Ref<ClothingItem>>& items,
    const std::function<bool(const ClothingItem&)>& isWorn) const {
  const ItemSearch search(Settings.SearchQuery);
  // A sub-type chosen on another page has no effect here.
  const auto subType = Settings.SubTypes.find(page);
  auto passes = [&](const ClothingItem& item) {
    const auto descriptor = item.Descriptor();
    // Unless Ownership is All, this has to equal whether Owned was chosen, so the other choice
    // keeps pieces with no copies.
    const bool isOwned = item.Count() > 0;
    return (search.IsEmpty() || search.Finds(descriptor->Name, descriptor->Id)) &&
           (Settings.SelectedGender == fbs::user::Gender::Unknown || descriptor->Gender == Settings.SelectedGender) &&
           (!Settings.OnlyFavorites || item.IsStarred) && HasColors(*descriptor, Settings.SelectedColors) &&
           (Ownership == OwnershipType::All || isOwned == (Ownership == OwnershipType::Owned)) &&
           (subType == Settings.SubTypes.end() || descriptor->ClothingType == subType->second) &&
           (Settings.SelectedRarity == ItemRarity::None || item.Rarity() == Settings.SelectedRarity) &&
           (!Settings.OnlyAccountBound || item.IsAccountBound());
  };
  std::vector<size_t> places;
  for (size_t i = 0; i < items.size(); ++i) {
    if (passes(*items[i])) places.push_back(i);
  }
  auto sort = [&](auto makeKey) {
    SortBy(places, items.size(), [&](size_t place) {
      const auto& item = *items[place];
      // The clothing type is the last key, so pieces that tie stand together by type; for
      // SortType::Type the tuple before it is empty and the type alone decides.
      return std::tuple_cat(makeKey(item), std::tuple(int(item.Descriptor()->ClothingType)));
    });
  };
  switch (SortMethod()) {
    case SortType::LastUsed:
      // false sorts before true: new pieces lead, then worn ones, then the latest worn. isWorn is
      // called for this order alone and must then hold a function, as calling an empty
      // std::function throws.
      sort([&](auto& item) { return std::tuple(!item.IsNew, !isWorn(item), Newest(item.WornAt)); });
      break;
    case SortType::LastAcquired: sort([](auto& item) { return std::tuple(Newest(item.AcquiredAt)); }); break;
    case SortType::Rarity: sort([](auto& item) { return std::tuple(-int(item.Rarity())); }); break;
    case SortType::Type: sort([](auto&) { return std::tuple(); }); break;
  }
  return Take(items, places);
}

// Pets are tested for search, favourites and rarity; the other settings are passed over.
std::vector<Ref<PetItem>> OutfitDesignerFilter::Apply(const std::vector<Ref<PetItem>>& pets) const {
  const ItemSearch search(Settings.SearchQuery);
  std::vector<size_t> places;
  for (size_t i = 0; i < pets.size(); ++i) {
    const auto& pet = *pets[i];
    if (!search.IsEmpty() && !search.Finds(pet.Name(), "")) continue;
    if (Settings.OnlyFavorites && !pet.IsStarred) continue;
    if (Settings.SelectedRarity != ItemRarity::None && pet.Rarity() != Settings.SelectedRarity) continue;
    places.push_back(i);
  }
  auto sort = [&](auto makeKey) { SortBy(places, pets.size(), [&](size_t place) { return makeKey(*pets[place]); }); };
  switch (SortMethod()) {
    case SortType::LastUsed:
      // Of pets equipped at the same time, the one with the higher InUseCount comes first.
      sort([](auto& pet) { return std::tuple(Newest(pet.EquippedAt), -pet.InUseCount()); });
      break;
    case SortType::LastAcquired: sort([](auto& pet) { return Newest(pet.AcquiredAt); }); break;
    case SortType::Rarity: sort([](auto& pet) { return -int(pet.Rarity()); }); break;
    case SortType::Type:
      sort([](auto& pet) { return std::pair(pet.SkeletonId(), pet.DescriptorId()); });
      break;
  }
  return Take(pets, places);
}

}  // namespace Vaziza
