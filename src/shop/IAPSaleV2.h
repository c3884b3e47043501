#pragma once
#include "shop/PaymentMethod.h"

namespace Vaziza::Shop {

// Rewards that are offered for a while, and the ways to pay for them.
class IAPSaleV2 {
 public:
  std::string SaleId{}, BgImageUrlV2{};
  std::vector<Ref<const GameItem>> Rewards{}, PremiumRewards{};  // subscribers get these too
  std::optional<Clock::Utc> StartsAt{}, EndsAt{};
  std::vector<std::string> Rulesets{}, RuleNames{};  // why this user is offered it, for analytics
  std::vector<PaymentMethod> PaymentMethods{};
  std::string GroupId{};        // sales of one group are shown as one
  bool IsGroupDefault = false;  // the one that is chosen at first

  static Ref<IAPSaleV2> Read(const fbs::shop::IAPSaleV2& table);
  std::string IAPId() const;  // at the store of the device; empty: it isn't sold there
};

}  // namespace Vaziza::Shop
