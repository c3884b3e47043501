/*
 * Converts a way to pay between the FlatBuffers union of the servers and a flat struct, and gives
 * its price and name as text. MethodType decides which of the optional fields count: Read fills
 * those of the matching kind, and Serialize throws if the field that its kind needs is missing.
 */
#include "shop/PaymentMethod.h"

#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza::Shop {

Ref<const PaymentMethod> PaymentMethod::Read(const fbs::shop::PaymentMethod& table) {
  PaymentMethod method{.MethodType = table.method_type()};
  // Each of these accessors gives null unless the union holds that very type, so at most one of
  // the three branches runs. A free method needs none of them.
  if (auto* store = table.method_as_PaymentMethodIAP()) method.ProductId = OptionalText(store->iap_id());
  if (auto* currency = table.method_as_PaymentMethodCurrency()) method.Cost = CurrencyCost::Read(currency->cost());
  if (auto* web = table.method_as_PaymentMethodWeb()) {
    method.WebUsdPrice = web->usd_price();
    method.RemotePath = flatbuffers::GetString(web->link());
    for (auto& item : GameItem::Read(web->additional_rewards())) method.AdditionalRewards.push_back(std::move(item));
  }
  return std::make_shared<PaymentMethod>(std::move(method));
}

flatbuffers::Offset<fbs::shop::PaymentMethod> PaymentMethod::Serialize(WireBuilder& builder) const {
  // The member of the union has to be finished before its parent table is begun, so it is built
  // here first. A break leads to the throw below. Of a web payment only the price is sent back,
  // not the page or the additional rewards.
  auto method = [&]() -> flatbuffers::Offset<void> {
    switch (MethodType) {
      case Kind::PaymentMethodIAP:
        if (ProductId) return fbs::shop::CreatePaymentMethodIAP(builder, builder.Text(*ProductId)).Union();
        break;
      case Kind::PaymentMethodCurrency:
        if (Cost) return fbs::shop::CreatePaymentMethodCurrency(builder, Cost->Serialize(builder)).Union();
        break;
      case Kind::PaymentMethodFree: return fbs::shop::CreatePaymentMethodFree(builder).Union();
      case Kind::PaymentMethodWeb: return fbs::shop::CreatePaymentMethodWeb(builder, WebUsdPrice).Union();
      default: break;
    }
    throw Error(fmt::format("Cannot serialize PaymentMethod with invalid configuration: {}, {}, {}",
                            ProductId.value_or(""), Cost ? Cost->Amount : 0, IsFree()));
  }();
  return fbs::shop::CreatePaymentMethod(builder, MethodType, method);
}

std::string PaymentMethod::DisplayWebUsdPrice() const {
  if (WebUsdPrice < 1) return "N/A";
  const int cents = WebUsdPrice % 100;
  auto text = fmt::format("${}", WebUsdPrice / 100);
  // A last zero is dropped, but a leading one is kept: 1050 gives "$10.5", 1005 gives "$10.05" and
  // 500 just "$5".
  if (cents > 0) text += cents % 10 == 0 ? fmt::format(".{}", cents / 10) : fmt::format(".{:02}", cents);
  return text;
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
