#pragma once
#include "base/EnumNames.h"
#include "base/Flags.h"

// The kinds of items, and what can be done with each. The numbers of the enumerations differ: go from one to the other
// through the functions below.
namespace Vaziza {

using fbs::item::CurrencyType;
using fbs::item::GameItemType;  // of what is shown and exchanged
using fbs::item::ItemRarity;

// Of what somebody owns.
enum class ItemType : int32_t {
  Clothing, Emote, NFT, Pet, Furniture, Currency, Collectible, ProfileBackground, Container, GiftPack, Set,
};
ENUM_NAMES(ItemType, Clothing, Emote, NFT, Pet, Furniture, Currency, Collectible, ProfileBackground, Container,
           GiftPack, Set)

// Of what is known of an item, whoever owns it.
enum class ItemDescriptorType : int8_t {
  Unknown = -1, Clothing, Furniture, Emote, Character, Currency, Collectible, GiftPack, ProfileBackground, Container,
  Set,
};
namespace Constants {
constexpr int ItemDescriptorTypeCount = static_cast<int>(ItemDescriptorType::Set) + 1;
}

std::optional<ItemType> ToItemType(GameItemType type);  // none: nobody owns such items
GameItemType ToGameItemType(ItemType type);             // currencies know theirs themselves
std::optional<CurrencyType> ToCurrencyType(GameItemType type);
GameItemType ToGameItemType(CurrencyType type);  // Unknown for a number that is none of them

// Types that only newer servers know are like Unknown.
bool IsCurrency(GameItemType type);
bool IsSimpleCurrency(GameItemType type);        // one of those that the program has itself
bool HasSignificantQuantity(GameItemType type);  // users want to see how much it is, even if it is one
bool IsDiscardable(GameItemType type);
bool CanBeAddedToWishlist(GameItemType type);
bool CanBeAddedToCollection(GameItemType type);
std::string_view AnalyticsName(GameItemType type);

bool CanShowAdd(CurrencyType type);  // its balance has a button to get more
std::string_view AnalyticsName(fbs::networking::socket::shop::FreeSpinType type);

constexpr bool IsHigh(ItemRarity rarity) { return rarity > ItemRarity::Rare; }
std::string_view AnalyticsName(ItemRarity rarity);
// What tables say; a rarity that only newer servers know is none.
constexpr ItemRarity ReadRarity(ItemRarity rarity) {
  return rarity >= ItemRarity::None && rarity <= ItemRarity::Mythical ? rarity : ItemRarity::None;
}

enum class ItemRarityMask : int32_t {
  None = 0, Common = 2, Uncommon = 4, Rare = 8, Epic = 16, Legendary = 32, Mythical = 64, All = 126,
};
FLAGS(ItemRarityMask)
constexpr bool Contains(ItemRarityMask mask, ItemRarity rarity) {
  return Has(mask, ItemRarityMask(1 << static_cast<int>(ReadRarity(rarity))));
}

}  // namespace Vaziza
