#pragma once
#include "items/GameItem.h"

namespace Vaziza {

enum class ItemInfoMode : int32_t {
  TradePicker, Showcase, Gacha, Shop, CollectionItem, MultipleItemPicker, UserGrabItemEdit, Browse, EventProgressReward,
  MarketplaceItem, MarketplaceItemDetails, Wallet, Default, Missions, Closet, RewardsSummary, InventoryCollection,
};

// What the page about an item shows, and what can be done there.
struct ItemInfoConfiguration {
  struct BlindBoxSpinInfo {
    bool IsRewardsFlow = false;
    std::function<void()> OnClose{};
  };

  ItemInfoMode Mode = ItemInfoMode::Default;
  Ref<const GameItem> Item;
  Ref<const GameItem> Container{};  // that the user owns and the item came in
  std::optional<BlindBoxSpinInfo> BlindBoxSpinConfiguration{};
};

}  // namespace Vaziza
