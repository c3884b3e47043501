/*
 * Builds items for sale from a server table, a payment card or a bare product id, and tells how to
 * pay for them and what they bring. All three ways of building set StoreMethod, so PreferredMethod
 * has something to fall back on when there is no web method. Reward lists are put together anew at
 * each call, and what the web method adds appears only in AllRewards.
 */
#include "shop/IapItem.h"

#include "net/WireRead.h"
#include "shop/PaymentCard.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

namespace {

// Gives the first method of that kind, or null, which callers use to choose a fallback.
Ref<const PaymentMethod> Find(const std::vector<Ref<const PaymentMethod>>& methods, PaymentMethod::Kind kind) {
  const auto found = std::ranges::find_if(methods, [=](auto& method) { return method->MethodType == kind; });
  return found == methods.end() ? nullptr : *found;
}

Ref<const PaymentMethod> MethodFor(const std::string& productId) {
  return std::make_shared<PaymentMethod>(PaymentMethod::WithProductId(productId));
}

}  // namespace

Ref<const IapItem> IapItem::Read(const fbs::shop::IAP& table, bool isSubscription) {
  auto item = std::make_shared<IapItem>();
  item->VazizaId = GetString(table.id());
  item->ProductId = GetString(table.apple_id());
  item->IconUrl = GetString(table.icon_url());
  item->BgImageUrl = GetString(table.bg_image_url());
  if (table.currency()) item->Reward = CurrencyCost::Read(table.currency());
  item->Sale = GetString(table.sale());
  item->AdditionalInfo = GetString(table.additional_info());
  item->AdditionalRewards = ReadRewards(table.additional_rewards());
  item->BonusRewards = ReadRewards(table.bonus_rewards());
  item->PremiumRewards = ReadRewards(table.premium_rewards());
  if (auto* gold = table.subscription_gold_prorated()) item->SubscriptionGoldProrated = gold->value();
  item->IsSubscription = isSubscription;
  item->PaymentMethods = ReadAll(table.payment_methods(), PaymentMethod::Read);
  item->StoreMethod = Find(item->PaymentMethods, PaymentMethod::Kind::PaymentMethodIAP);
  // Made from the product id if the servers list no store method. It isn't added to
  // PaymentMethods, which stays as it was sent.
  if (!item->StoreMethod) item->StoreMethod = MethodFor(item->ProductId);
  return item;
}

Ref<const IapItem> IapItem::Of(const PaymentCard& card) {
  auto item = std::make_shared<IapItem>();
  item->VazizaId = card.VazizaId;
  item->ProductId = card.StoreId;
  item->IconUrl = card.ImageUrl;
  // The card must have at least one fixed reward, and only the first one can become Reward.
  const auto& first = *card.FixedRewards.front();
  // A reward that is no currency leaves Reward unset.
  if (const auto type = ToCurrencyType(first.Type)) {
    item->Reward = {*type, first.Amount};
    // For custom currencies the type alone doesn't say which one is meant, so the id has to come
    // along.
    if (type == CurrencyType::CustomCurrency) item->Reward->CustomCurrencyId = first.Id;
  }
  item->IsPaymentCard = true;
  item->StoreMethod = MethodFor(item->ProductId);
  return item;
}

Ref<const IapItem> IapItem::OfPremiumPass(std::string productId) {
  auto item = std::make_shared<IapItem>();
  item->ProductId = std::move(productId);
  item->IsPremiumPass = true;
  item->StoreMethod = MethodFor(item->ProductId);
  return item;
}

Ref<const PaymentMethod> IapItem::PreferredMethod() const {
  const auto web = WebMethod();
  return web ? web : StoreMethod;
}

Ref<const PaymentMethod> IapItem::WebMethod() const {
  return Find(PaymentMethods, PaymentMethod::Kind::PaymentMethodWeb);
}

Rewards IapItem::AllRegularPurchaseRewards() const {
  Rewards reward;
  // A currency that FindCurrency doesn't know is left out. A known one comes first, which
  // AllRewards relies on.
  if (const auto currency = Reward ? FindCurrency(*Reward) : std::nullopt) reward.push_back(GameItem::Of(*currency));
  return Join({&reward, &BonusRewards, &AdditionalRewards, &PremiumRewards});
}

Rewards IapItem::AllRewards() const {
  auto all = AllRegularPurchaseRewards();
  const auto web = WebMethod();
  if (web) {
    // The same test as in AllRegularPurchaseRewards, so it is true just when the list starts with
    // the currency. If the two differed, begin() + 1 could pass the end of an empty list.
    const bool hasReward = Reward && FindCurrency(*Reward);
    // The bool counts as 0 or 1 and puts web extras right after the currency: gold and a bonus
    // with one extra become gold, extra, bonus; without a currency, extra, bonus.
    all.insert(all.begin() + hasReward, web->AdditionalRewards.begin(), web->AdditionalRewards.end());
  }
  return all;
}

bool IapItem::IsWebPaymentMethodBonusReward(const GameItem& reward) const {
  const auto web = WebMethod();
  return web && HasSimilar(web->AdditionalRewards, reward);
}

}  // namespace Vaziza::Shop
