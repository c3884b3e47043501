#pragma once
#include "items/GameItem.h"

namespace Vaziza {

class CharacterInventoryItem;
class NFTItem;
class PetItem;
class User;
struct InventoryCollection;
namespace Engine {
class VisualElement;
}
namespace Shop {
class Gacha;
struct ItemCollection;
struct CollectionOfferItem;
}  // namespace Shop
namespace ShopTracking {
struct DropAnalyticsData;
}

enum class ItemInfoMode : int32_t {
  TradePicker, Showcase, Gacha, Shop, CollectionItem, MultipleItemPicker, UserGrabItemEdit, Browse, EventProgressReward,
  MarketplaceItem, MarketplaceItemDetails, Wallet, Default, Missions, Closet, RewardsSummary, InventoryCollection,
};

// What the page about an item shows, and what can be done there. What only one use of the page has is in Details.
struct ItemInfoConfiguration {
  struct UserGrabItemEditInfo {};
  struct MarketplaceListingInfo {
    bool IsNFI = false;  // of a numbered copy
  };
  struct MarketplaceSelectionInfo {};
  struct EventProgressRewardItemInfo {
    enum class ProgressType { Individual, Judge, Model } Type = ProgressType::Individual;
    uint32_t CurrentTicketCount = 0, RewardMin = 0;
  };
  struct EventCrewChestCycleTierInfo {
    int32_t CurrentProgress = 0, RequiredProgress = 0;
  };
  struct TradeInfo {
    std::string TradeToken;
    int32_t SelectedItemQuantity = 0;
  };
  struct ShowcaseInfo {
    Ref<User> Owner;
  };
  struct GachaItemInfo {
    using BonusType = fbs::networking::socket::shop::GachaBonusRewardType;
    std::optional<BonusType> BonusRewardType{};
    int32_t BonusRewardProgress = 0, BonusRewardRequired = 0;
    std::optional<Clock::Utc> ExpirationTime{};

    bool IsSecret() const { return BonusRewardType == BonusType::SecretReward; }
    bool IsActiveSecret() const { return IsSecret() && BonusRewardProgress < BonusRewardRequired; }
  };
  struct ShopItemInfo {
    Ref<Vaziza::Item> ShopItem;  // as somebody would own it; may be none
  };
  struct CollectionItemInfo {
    Ref<const Shop::CollectionOfferItem> Item;
    Ref<const Shop::ItemCollection> ItemCollection;
    Ref<const ShopTracking::DropAnalyticsData> DropAnalyticsData{};
  };
  struct InventoryCollectionItemInfo {
    Ref<const InventoryCollection> Collection;
    Ref<Vaziza::Item> Item;
  };
  struct PetItemInfo {
    Ref<PetItem> Pet;
    Ref<const CharacterInventoryItem> PetClothingItem;
  };
  struct BlindBoxSpinInfo {
    Ref<const Shop::Gacha> Gacha{};
    bool IsRewardsFlow = false;
    std::function<void()> OnClose{};
  };

  ItemInfoMode Mode = ItemInfoMode::Default;
  Ref<const GameItem> Item;
  std::variant<std::monostate, UserGrabItemEditInfo, MarketplaceListingInfo, MarketplaceSelectionInfo,
               EventProgressRewardItemInfo, EventCrewChestCycleTierInfo, TradeInfo, ShowcaseInfo, GachaItemInfo,
               ShopItemInfo, CollectionItemInfo, InventoryCollectionItemInfo>
      Details{};
  bool IsVibrant = true;       // in full colour
  bool NoLightMode = false;
  int32_t StyleIndex = 0;
  Ref<const GameItem> Container{};  // that the user owns and the item came in
  std::optional<PetItemInfo> Pet{};
  Ref<NFTItem> LCCItem{};
  std::optional<BlindBoxSpinInfo> BlindBoxSpinConfiguration{};
  std::function<void()> OnFullyLoaded{};

  static ItemInfoConfiguration ForShop(Ref<const GameItem> item);
  // None for an offer of nothing.
  static std::optional<ItemInfoConfiguration> ForCollectionItem(CollectionItemInfo details);
  static ItemInfoConfiguration ForInventoryCollectionItem(InventoryCollectionItemInfo details);

  template <class T>
  const T* Get() const {
    return std::get_if<T>(&Details);
  }
  std::optional<CurrencyCost> GetItemCost() const;  // where it is for sale
};

// Opens the page: ShowItemInfo({.Item = item}). Where there is room it stands beside the origin.
void ShowItemInfo(ItemInfoConfiguration about, Weak<Engine::VisualElement> origin = {});

// What the page says of an item in a few words, each with a sign of its own. Lists of them compare by value.
struct ItemInfoTextLabel {
  enum class Kind {
    Nfi, Nft, Pet, Gift, Lootbox, Effects, Set, PartOfSet, SecretItem, AnimationOverrides, AccountBoundItem, LockedItem,
    MultiStyleItem, SignatureItem,
  };
  Kind Type;
  std::optional<int32_t> Number{};  // of a numbered item
  std::string Id{};                 // of the set that it belongs to
  std::string Name{}, IconUrl{};    // of the pet that it is for, or of the set
  Clock::Utc BecomesTradableAt{};   // of a locked item
  friend bool operator==(const ItemInfoTextLabel&, const ItemInfoTextLabel&) = default;
};
ENUM_NAMES(ItemInfoTextLabel::Kind, Nfi, Nft, Pet, Gift, Lootbox, Effects, Set, PartOfSet, SecretItem,
           AnimationOverrides, AccountBoundItem, LockedItem, MultiStyleItem, SignatureItem)

}  // namespace Vaziza
