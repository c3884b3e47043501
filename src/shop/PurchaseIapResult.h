#pragma once
#include "items/GameItem.h"

namespace Vaziza::Shop {

// What became of a purchase at the store of the device.
struct PurchaseIapResult {
  bool Success = false;
  std::vector<Ref<const GameItem>> Rewards{};
  int32_t UsdAmount = 0;  // cents
  std::exception_ptr Error{};
  bool ShowRewardScreen = true;
  uint32_t ReceivedFallbackGold = 0;  // in place of what can't be given
};

}  // namespace Vaziza::Shop
