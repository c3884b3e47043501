#pragma once
#include "items/GameItem.h"

namespace Vaziza::Shop {
struct GachaReward;
}

namespace Vaziza::UI {

// A reward as it ends up with the user.
struct RewardItem {
  Ref<const GameItem> Item;
  bool IncludeInSwapping = true;  // may be swapped for another one on the summary
  bool IsFromContainer = false;   // that was opened while the rewards were shown
};
using Rewards = std::vector<RewardItem>;
using GameItems = std::vector<Ref<const GameItem>>;
using Giftables = std::map<std::string, GameItems>;  // what can be exchanged, by what it came with

struct ContainerOpeningInfo {
  Rewards Items;
  bool IsHatched = false;  // the container was hatched: the item is a pet
};

// Ordinary items first, then currencies that spin blind boxes, then containers, one by one.
GameItems PrepareRewards(const GameItems& rewards);
std::vector<Shop::GachaReward> PrepareBlindboxRewards(const std::vector<Shop::GachaReward>& rewards);  // in their order
bool ShouldShowSummary(const GameItems& won, const Rewards& opened);
bool ShouldShowYouGotAGiftPopup(const GameItems& rewards);  // there is a gift among them, the first of this user
void ShowYouGotAGiftPopup(const GameItems& rewards);         // if it should

}  // namespace Vaziza::UI

// Screens that rewards lead to.
namespace Vaziza {

namespace Shop {
class Gacha;
}

struct OpenGiftExchange {
  UI::Giftables Giftables;
};
struct OpenSendGift {
  std::string UserId;
  Ref<const GameItem> Container;
};
struct OpenItemSwapping {
  UI::Rewards Rewards{};  // none: of that machine, all that the user has
  Ref<const Shop::Gacha> Gacha{};
  std::string SwapRewardsId{};
  std::vector<fbs::item::ItemRarity> SwappableRarities{};
};
struct OpenBlindBoxSpin {
  Ref<const GameItem> Item;  // the currency
  int Amount = 1;
  std::function<void()> OnClosed;
};

}  // namespace Vaziza
