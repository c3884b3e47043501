#pragma once
#include "items/CurrencyCost.h"

namespace Vaziza {

class GameItem;

namespace Shop {

// One way to pay: at the store of the device, with a currency of the game, on the web, or not at all. Whoever shows it
// or buys with it holds the same object: a purchase under way is known by it.
struct PaymentMethod {
  using Kind = fbs::shop::AnyPaymentMethod;

  Kind MethodType = Kind::NONE;
  std::optional<std::string> ProductId{};  // at the store
  std::optional<CurrencyCost> Cost{};
  int32_t WebUsdPrice = 0;                               // cents
  std::string RemotePath{};                              // the page on the web
  std::vector<Ref<const GameItem>> AdditionalRewards{};  // for those who pay there

  static Ref<const PaymentMethod> Read(const fbs::shop::PaymentMethod& table);
  static PaymentMethod WithProductId(std::string productId) { return {Kind::PaymentMethodIAP, std::move(productId)}; }
  flatbuffers::Offset<fbs::shop::PaymentMethod> Serialize(WireBuilder& builder) const;  // throws if it is none

  bool IsFree() const { return MethodType == Kind::PaymentMethodFree; }
  bool IsWeb() const { return MethodType == Kind::PaymentMethodWeb; }
  std::string DisplayWebUsdPrice() const;  // "$4.99", "$5", "$10.5"
  std::string_view ToAnalyticsName() const;
};

}  // namespace Shop

}  // namespace Vaziza
