/*
 * Lets the user choose among payment methods and hands the choice to a callback. Instantiate
 * builds a row for each method and preselects one; a press on a row goes through Select, which
 * keeps the method and adapts marks, button text and price. The buy button closes the picker first
 * and calls back afterwards.
 */
#include "screens/cash/UIPaymentMethodPicker.h"

#include "items/CurrencyDescriptor.h"
#include "l10n/strings/screens/cash.h"
#include "shop/IIapManager.h"
#include "shop/PaymentMethod.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPaymentMethod, UIView)
VIEW_CLASS(UIPaymentMethodPicker, UIView)

using Kind = Shop::PaymentMethod::Kind;

namespace {

std::string NameOf(const Shop::PaymentMethod& method) {
  switch (method.MethodType) {
    case Kind::PaymentMethodIAP: return Strings::in_app_payment;
    case Kind::PaymentMethodWeb: return Strings::web_payment;
    case Kind::PaymentMethodFree: return Strings::free;
    default: break;
  }
  // Methods paid in a currency get here; without a cost or a known currency the name stays empty.
  const auto currency = method.Cost ? FindCurrency(*method.Cost) : std::nullopt;
  return currency ? currency->DisplayName(false) : "";
}

std::string BuyTextOf(const Shop::PaymentMethod& method) {
  if (method.Cost) return Strings::buy;  // the amount stands beside it
  if (method.IsFree()) return Strings::free;
  return Strings::buy_listing_for.Format(Shop::GetDisplayPrice(method));
}

}  // namespace

Ref<UIPaymentMethod> UIPaymentMethod::Instantiate(const Shop::PaymentMethod& method) {
  auto row = UIView::Instantiate<UIPaymentMethod>();
  row->_title->SetPrelocalizedText(NameOf(method));
  row->_priceCurrency->SetDisplay(method.Cost.has_value());
  row->_priceLabel->SetDisplay(!method.Cost);
  if (method.Cost) row->_priceCurrency->SetCurrency(*method.Cost);
  else row->_priceLabel->SetPrelocalizedText(Shop::GetDisplayPrice(method));
  return row;
}

Ref<UIPaymentMethodPicker> UIPaymentMethodPicker::Instantiate(std::vector<Method> methods,
                                                              std::function<void(const Method&)> onBuy) {
  auto picker = UIView::Instantiate<UIPaymentMethodPicker>();
  picker->_onBuy = std::move(onBuy);
  // The first method with a cost in currency is preselected, otherwise the first of all: of web,
  // gems, coins it is gems. The list mustn't be empty, because of front().
  const auto currency = std::ranges::find_if(methods, [](auto& method) { return method->Cost.has_value(); });
  const auto& chosen = currency != methods.end() ? *currency : methods.front();
  for (auto& method : methods) {
    auto row = UIPaymentMethod::Instantiate(*method);
    // Plain pointers, since a Ref to the row in its own handler would keep it alive in a circle.
    BindPress(*row, [picker = picker.get(), row = row.get(), method] { picker->Select(*row, method); },
              {.effect = PressEffect::NONE});
    picker->_methodsContainer->Add(row);
    // Select marks only rows that are in the container, so Add comes first.
    if (method == chosen) picker->Select(*row, method);
  }
  return picker;
}

void UIPaymentMethodPicker::Bind() {
  BindPress(*_buyButton, [this] {
    // Taken out, so that a second press buys nothing. Callback and method are held locally because
    // closing may dispose of the picker.
    const auto buy = std::exchange(_onBuy, nullptr);
    const auto method = _selected;
    ClosePopupOrNavigateBack(*this);
    if (buy && method) buy(method);
  });
}

void UIPaymentMethodPicker::Select(const UIPaymentMethod& row, const Method& method) {
  _selected = method;
  for (auto& other : _methodsContainer->Children()) {
    // The cast relies on the container holding nothing but UIPaymentMethod rows.
    static_cast<UIPaymentMethod&>(*other).SetSelected(other.get() == &row);
  }
  _buyButtonLabel->SetPrelocalizedText(BuyTextOf(*method));
  _currency->SetDisplay(method->Cost.has_value());
  if (method->Cost) _currency->SetCurrency(*method->Cost);
}

}  // namespace Vaziza::UI
