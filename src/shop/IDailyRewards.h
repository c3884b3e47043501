#pragma once

namespace Vaziza {

namespace Shop {
struct DailyVideoReward;
struct DailyVideoRewardList;
struct LuckyWheel;
struct LuckyWheelSpinResult;
}  // namespace Shop

// The wheel and the gifts of the day. What is won or claimed is booked before anybody hears of it.
class IDailyRewards {
 public:
  virtual ~IDailyRewards() = default;
  virtual Task<Ref<Shop::LuckyWheel>> GetLuckyWheel() = 0;
  virtual Task<Shop::LuckyWheelSpinResult> SpinLuckyWheel(fbs::shop::LuckyWheelSpinType type) = 0;  // two taps spin once
  virtual Task<Ref<Shop::DailyVideoRewardList>> GetDailyVideoRewardList() = 0;
  virtual Task<bool> ClaimDailyVideoReward(Ref<Shop::DailyVideoReward> reward) = 0;  // false: it isn't theirs
};

}  // namespace Vaziza
