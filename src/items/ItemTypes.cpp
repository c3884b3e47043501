/*
 * Answers what can be done with each kind of item, mostly from one table that is indexed by
 * GameItemType. Lookups go through RulesOf(), which sends values beyond the known ones to a last
 * row of their own, so newer servers can't cause a read past the end. The order of the rows must
 * follow the enum. Conversions from ItemType and the names of spins and rarities stand apart from
 * the table.
 */
#include "items/ItemTypes.h"

namespace Vaziza {

namespace {

// Bits that are combined in Rules::Can, so each needs a power of two.
enum { Discard = 1, Wish = 2, Collect = 4 };

// What a row leaves out means no: not owned as an item, no currency, nothing allowed.
struct Rules {
  std::optional<ItemType> Owned{};
  std::optional<CurrencyType> Currency{};
  int Can = 0;
  std::string_view AnalyticsName = "Other";
};

using enum CurrencyType;
// Currencies allow nothing unless told otherwise. The currency may be none for what is owned as
// one but has no CurrencyType.
constexpr Rules Money(std::optional<CurrencyType> currency, std::string_view name, int can = 0) {
  return {ItemType::Currency, currency, can, name};
}

// By GameItemType.
constexpr Rules rules[] = {
    {.Can = Wish, .AnalyticsName = "Unknown"},
    {.Owned = ItemType::Clothing, .Can = Discard | Wish | Collect, .AnalyticsName = "Clothing"},
    Money(Gold, "Gold"),
    Money(Bubbles, "Bubbles"),
    Money(Grab, "Grab"),
    {.Owned = ItemType::Emote, .Can = Discard | Wish | Collect, .AnalyticsName = "Emote"},
    {.Owned = ItemType::Collectible, .AnalyticsName = "Collectible"},
    {.Owned = ItemType::Furniture, .Can = Discard | Wish | Collect, .AnalyticsName = "Furniture"},
    {.Can = Wish},  // Trophy
    {.Owned = ItemType::GiftPack, .AnalyticsName = "Gift Pack"},
    {.Can = Wish},  // VIP
    {.Can = Wish},  // BlackBox
    {.Can = Wish},  // Badge
    {.Can = Wish},  // Mystery
    {.Can = Wish, .AnalyticsName = "Event Ticket"},
    Money(Energy, "Energy"),
    Money(LuckyTokens, "Lucky Tokens"),
    {.Can = Wish, .AnalyticsName = "Chips"},
    {.Can = Wish},  // RandomChest
    {.Can = Wish, .AnalyticsName = "Xp"},
    {.Can = Wish, .AnalyticsName = "Specific Gacha"},
    Money(PromoTokens, "Promo Tokens"),
    Money(std::nullopt, "Sky Pass Stars", Wish),
    Money(RoomBoostTokens, "Room Boost Tokens"),
    Money(RoomVoiceTokens, "Room Voice Tokens"),
    Money(QuillCoins, "Quill Coins"),
    Money(Cash, "Cash"),
    Money(CustomCurrency, "Custom Currency", Discard),
    {.Owned = ItemType::Pet, .Can = Discard | Wish | Collect, .AnalyticsName = "Pet"},
    {.Owned = ItemType::ProfileBackground, .Can = Wish | Collect},
    {.Can = Wish},  // WorldProduct
    {.Owned = ItemType::Container, .Can = Wish | Collect},
    {.Owned = ItemType::Set, .Can = Discard | Wish | Collect},
    {.Can = Wish},  // what only newer servers know
};
// Without the last row, which belongs to no known type and is the one that RulesOf() falls back
// to.
constexpr size_t ruleCount = std::size(rules) - 1;
// Stops the build when the enum grows without a row. It checks only the number of rows, not their
// order.
static_assert(ruleCount == static_cast<size_t>(GameItemType::MAX) + 1);

// The type after MAX has the index ruleCount, the last row; anything higher is brought down to it.
constexpr const Rules& RulesOf(GameItemType type) { return rules[std::min(static_cast<size_t>(type), ruleCount)]; }

}  // namespace

std::optional<ItemType> ToItemType(GameItemType type) { return RulesOf(type).Owned; }

// Kinds without a case give Unknown. Currency is one of them, which is why Item::ToGameItemType()
// asks the descriptor for it.
GameItemType ToGameItemType(ItemType type) {
  switch (type) {
    case ItemType::Clothing: return GameItemType::Clothing;
    case ItemType::Emote: return GameItemType::Emote;
    case ItemType::Pet: return GameItemType::Pet;
    case ItemType::Furniture: return GameItemType::Furniture;
    case ItemType::Collectible: return GameItemType::Collectible;
    case ItemType::ProfileBackground: return GameItemType::ProfileBackground;
    case ItemType::Container: return GameItemType::Container;
    case ItemType::Set: return GameItemType::Set;
    default: return GameItemType::Unknown;
  }
}

std::optional<CurrencyType> ToCurrencyType(GameItemType type) { return RulesOf(type).Currency; }

GameItemType ToGameItemType(CurrencyType type) {
  for (size_t i = 0; i < ruleCount; ++i) {
    // Rows without a currency never equal a type, so they are passed over.
    if (rules[i].Currency == type) return GameItemType(i);
  }
  return GameItemType::Unknown;
}

// Goes by the CurrencyType, not by how it is owned: "Sky Pass Stars" are owned as currency and
// still give false.
bool IsCurrency(GameItemType type) { return RulesOf(type).Currency.has_value(); }
bool IsSimpleCurrency(GameItemType type) { return IsCurrency(type) && type != GameItemType::CustomCurrency; }
bool HasSignificantQuantity(GameItemType type) { return IsCurrency(type) || type == GameItemType::Collectible; }
// Clothing has 1 | 2 | 4 = 7, and 7 & 1 is true; Gold has 0 and can't be discarded.
bool IsDiscardable(GameItemType type) { return RulesOf(type).Can & Discard; }
bool CanBeAddedToWishlist(GameItemType type) { return RulesOf(type).Can & Wish; }
bool CanBeAddedToCollection(GameItemType type) { return RulesOf(type).Can & Collect; }
std::string_view AnalyticsName(GameItemType type) { return RulesOf(type).AnalyticsName; }

bool CanShowAdd(CurrencyType type) {
  return type == Bubbles || type == Gold || type == RoomBoostTokens || type == RoomVoiceTokens;
}

std::string_view AnalyticsName(fbs::networking::socket::shop::FreeSpinType type) {
  constexpr std::string_view names[] = {"GachaPaidSpin", "GachaFreeSpin", "GachaToken", "PromoToken", "AdSpin"};
  // An unknown kind throws here, whereas an unknown rarity below is named "Other".
  if (static_cast<size_t>(type) >= std::size(names)) throw Error("Unknown kind of free spin");
  return names[static_cast<size_t>(type)];
}

std::string_view AnalyticsName(ItemRarity rarity) {
  constexpr std::string_view names[] = {"None", "Common", "Uncommon", "Rare", "Epic", "Legendary"};
  // A negative value would become a huge index, so the one comparison below covers both ends.
  const auto index = static_cast<size_t>(rarity);
  return index < std::size(names) ? names[index] : "Other";
}

}  // namespace Vaziza
