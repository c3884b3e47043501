/*
 * Reads a sale from the servers' table into a fresh object and tells which rewards and which store
 * product it offers.
 */
#include "shop/IAPSaleV2.h"

#include "core/Dates.h"
#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza::Shop {

using flatbuffers::GetString;

Ref<IAPSaleV2> IAPSaleV2::Read(const fbs::shop::IAPSaleV2& table) {
  // Seconds from now become a fixed moment, so a table has to be read when it arrives: 3600 read
  // at 12:00 gives 13:00. A missing value means no limit, while 0 means now.
  auto moment = [](const fbs::misc::NullableInt* seconds) {
    return seconds ? std::optional(ToDateTimeRelative(seconds->value())) : std::nullopt;
  };
  auto sale = std::make_shared<IAPSaleV2>();
  sale->SaleId = GetString(table.sale_id());
  sale->BgImageUrlV2 = GetString(table.bg_image_url_v2());
  sale->Rewards = ReadRewards(table.rewards());
  sale->PremiumRewards = ReadRewards(table.premium_rewards());
  sale->StartsAt = moment(table.starts_in());
  sale->EndsAt = moment(table.ends_in());
  sale->Rulesets = Texts(table.rulesets());
  sale->RuleNames = Texts(table.rule_names());
  sale->PaymentMethods = ReadAll(table.payment_methods(), PaymentMethod::Read);
  const auto product = GetString(table.iap_id());  // from older servers
  // The single product counts only if no methods are listed, so newer answers that send both don't
  // offer it twice.
  if (sale->PaymentMethods.empty() && !product.empty()) {
    sale->PaymentMethods.push_back(std::make_shared<PaymentMethod>(PaymentMethod::WithProductId(product)));
  }
  sale->GroupId = GetString(table.group_id());
  sale->IsGroupDefault = table.is_group_default();
  return sale;
}

std::string IAPSaleV2::IAPId() const {
  // The first method with a product wins, in the order the servers sent them.
  const auto method = std::ranges::find_if(PaymentMethods, [](auto& way) { return way->ProductId.has_value(); });
  return method == PaymentMethods.end() ? "" : *(*method)->ProductId;
}

Rewards IAPSaleV2::AllRewards() const {
  return Join({&Rewards, &PremiumRewards});
}

bool IAPSaleV2::IsPremiumReward(const GameItem& reward) const { return HasSimilar(PremiumRewards, reward); }

}  // namespace Vaziza::Shop
