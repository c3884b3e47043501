#include "shop/PaymentMethod.h"

#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza::Shop {

PaymentMethod PaymentMethod::Read(const fbs::shop::PaymentMethod& table) {
  PaymentMethod method{.MethodType = table.method_type()};
  if (auto* store = table.method_as_PaymentMethodIAP()) method.ProductId = OptionalText(store->iap_id());
  if (auto* currency = table.method_as_PaymentMethodCurrency()) method.Cost = CurrencyCost::Read(currency->cost());
  if (auto* web = table.method_as_PaymentMethodWeb()) {
    method.WebUsdPrice = web->usd_price();
    method.RemotePath = flatbuffers::GetString(web->link());
    for (auto& item : GameItem::Read(web->additional_rewards())) method.AdditionalRewards.push_back(std::move(item));
  }
  return method;
}

std::string_view PaymentMethod::ToAnalyticsName() const {
  switch (MethodType) {
    case Kind::PaymentMethodIAP: return "iap";
    case Kind::PaymentMethodCurrency: return "in_game_currency";
    case Kind::PaymentMethodFree: return "free";
    case Kind::PaymentMethodWeb: return "web";
    default: return "invalid";
  }
}

}  // namespace Vaziza::Shop
