#pragma once
#include "shop/PaymentMethod.h"
#include "shop/Rewards.h"

namespace Vaziza::Shop {

// Rewards that are offered for a while, and the ways to pay for them.
class IAPSaleV2 {
 public:
  std::string SaleId{}, BgImageUrlV2{};
  Vaziza::Shop::Rewards Rewards{}, PremiumRewards{};  // subscribers get these too
  std::optional<Clock::Utc> StartsAt{}, EndsAt{};
  std::vector<std::string> Rulesets{}, RuleNames{};  // why this user is offered it, for analytics
  std::vector<Ref<const PaymentMethod>> PaymentMethods{};
  std::string GroupId{};        // sales of one group are shown as one
  bool IsGroupDefault = false;  // the one that is chosen at first

  static Ref<IAPSaleV2> Read(const fbs::shop::IAPSaleV2& table);
  std::string IAPId() const;  // at the store of the device; empty: it isn't sold there
  Vaziza::Shop::Rewards AllRewards() const;
  bool IsPremiumReward(const GameItem& reward) const;
  bool HasStarted() const { return !StartsAt || Clock::Current().UtcNow() >= *StartsAt; }
  bool HasEnded() const { return EndsAt && Clock::Current().UtcNow() >= *EndsAt; }
};

}  // namespace Vaziza::Shop
