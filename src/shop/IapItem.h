#pragma once
#include "items/CurrencyDescriptor.h"
#include "shop/PaymentMethod.h"
#include "shop/Rewards.h"

namespace Vaziza::Shop {

struct PaymentCard;

// What is sold at the store of the device, and what the user gets for it.
struct IapItem {
  std::string VazizaId{}, ProductId{};  // ours, and the store's
  std::string IconUrl{}, BgImageUrl{};
  std::optional<CurrencyCost> Reward{};  // what is bought, apart from what comes with it
  std::string Sale{}, AdditionalInfo{};
  Rewards AdditionalRewards{}, BonusRewards{}, PremiumRewards{};  // the last for subscribers
  std::optional<int32_t> SubscriptionGoldProrated{};              // that a change of plan brings
  bool IsSubscription = false, IsPaymentCard = false, IsPremiumPass = false;
  std::vector<Ref<const PaymentMethod>> PaymentMethods{};
  Ref<const PaymentMethod> StoreMethod{};  // the first of them that is for the store, else one for the product

  static Ref<const IapItem> Read(const fbs::shop::IAP& table, bool isSubscription);
  static Ref<const IapItem> Of(const PaymentCard& card);
  static Ref<const IapItem> OfPremiumPass(std::string productId);

  Ref<const PaymentMethod> PreferredMethod() const;  // with which it is shown, reported and bought: the web comes first
  Ref<const PaymentMethod> WebMethod() const;  // may be none
  Rewards AllRegularPurchaseRewards() const;
  Rewards AllRewards() const;  // also those for who pays on the web
  bool IsPremiumReward(const GameItem& reward) const { return HasSimilar(PremiumRewards, reward); }
  bool IsWebPaymentMethodBonusReward(const GameItem& reward) const;
};

}  // namespace Vaziza::Shop
