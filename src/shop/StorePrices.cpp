/*
 * Turns a product or a payment method into the price text that a user sees, with a fallback text
 * where no price is known.
 */
#include "l10n/strings/shop.h"
#include "shop/IIapManager.h"
#include "shop/PaymentMethod.h"

namespace Vaziza::Shop {

std::string GetInappPrice(std::string_view productId) {
  const auto* store = Module::TryGet<IIapManager>();
  const auto product = store ? store->GetProduct(productId) : std::nullopt;
  // One fallback for three cases: no store module, a product that the store doesn't know, and a
  // product without a price text.
  return product && !product->PriceText.empty() ? product->PriceText : "N/A";
}

std::string GetDisplayPrice(const PaymentMethod& method) {
  switch (method.MethodType) {
    case PaymentMethod::Kind::PaymentMethodIAP: return GetInappPrice(method.ProductId.value_or(""));
    case PaymentMethod::Kind::PaymentMethodFree: return Strings::free;
    case PaymentMethod::Kind::PaymentMethodWeb: return method.DisplayWebUsdPrice();
    default: return "Unknown";
  }
}

}  // namespace Vaziza::Shop
