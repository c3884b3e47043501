#pragma once
#include "items/GameItem.h"

namespace Vaziza::Shop {

// What came with a purchase: the offer's own items, or a bonus.
struct ItemCollectionReward {
  std::vector<Ref<const GameItem>> Rewards;
  std::optional<fbs::networking::socket::shop::GachaBonusRewardType> Type{};  // of the bonus
};

}  // namespace Vaziza::Shop
