#pragma once

namespace Vaziza {

class GameItem;

// What the user has got for money.
namespace Shop {

struct IapProductPurchased {
  std::vector<Ref<const GameItem>> AllRewards;
  bool ShouldShowRewardScreen;
};
struct SalePurchased {
  std::vector<Ref<const GameItem>> Rewards;
  uint32_t ReceivedFallbackGold = 0;  // in place of what can't be given
};

}  // namespace Shop

}  // namespace Vaziza
