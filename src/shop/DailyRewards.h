#pragma once
#include "l10n/LocalizedString.h"
#include "shop/Rewards.h"

// What there is every day: gifts, some of them for a film, and a wheel to turn.
namespace Vaziza::Shop {

struct DailyVideoReward {
  Ref<const GameItem> Item;
  bool IsFree = false;  // otherwise for a film
  bool IsClaimed = false;
  int32_t Index = 0;
};

struct DailyVideoRewardList {
  Clock::Utc ResetsAt{};
  std::vector<Ref<DailyVideoReward>> Rewards{};

  static Ref<DailyVideoRewardList> Read(
      const fbs::networking::socket::shop::daily_videos::GetDailyVideoRewardResponse& response);
};

struct NextLuckyWheelSpin {
  fbs::shop::LuckyWheelSpinType Type{};
  Clock::Utc Time{};  // from when on

  bool IsFree() const { return Type != fbs::shop::LuckyWheelSpinType::AdSpin; }
  bool IsOpen() const { return Clock::Current().UtcNow() >= Time; }
  LocalizedString ToLocalizedLabel() const;
};

struct LuckyWheel {
  Shop::Rewards Rewards{};
  NextLuckyWheelSpin NextSpin{};  // changes with each spin

  static Ref<LuckyWheel> Read(const fbs::networking::socket::shop::lucky_wheel::GetLuckyWheelResponse& response);
};

struct LuckyWheelSpinResult {
  int32_t WonRewardIndex = 0;  // where the wheel stops. It may lie beyond the wheel that is shown
  Ref<const GameItem> WonReward{};
  NextLuckyWheelSpin NextSpin{};

  static LuckyWheelSpinResult Read(
      const fbs::networking::socket::shop::lucky_wheel::SpinLuckyWheelResponse& response);
};

}  // namespace Vaziza::Shop
