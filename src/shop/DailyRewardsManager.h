/*
 * Declares the module behind IDailyRewards, which asks the servers for wheel and gifts and keeps
 * one Spending for both spins and claims.
 */
#pragma once
#include "items/Spending.h"
#include "shop/IDailyRewards.h"

namespace Vaziza {

class DailyRewardsManager final : public ModuleOf<DailyRewardsManager, IDailyRewards> {
 public:
  Task<Ref<Shop::LuckyWheel>> GetLuckyWheel() override;
  Task<Shop::LuckyWheelSpinResult> SpinLuckyWheel(fbs::shop::LuckyWheelSpinType type) override;
  Task<Ref<Shop::DailyVideoRewardList>> GetDailyVideoRewardList() override;
  Task<bool> ClaimDailyVideoReward(Ref<Shop::DailyVideoReward> reward) override;

 private:
  Spending _spending;
};

}  // namespace Vaziza
