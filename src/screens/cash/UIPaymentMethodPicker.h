/*
 * Declares a picker for payment methods and the rows in it. The picker owns the choice and the
 * callback; a row displays one method and whether it is chosen, and knows nothing of the others.
 */
#pragma once
#include "ui/UIView.h"

namespace Vaziza {

namespace Shop {
struct PaymentMethod;
}

namespace UI {

class UIButton;
class UICurrency;
class UILabel;

// One way to pay, and what it costs
class UIPaymentMethod : public UIView {
  VIEW(UIPaymentMethod)

 public:
  static Ref<UIPaymentMethod> Instantiate(const Shop::PaymentMethod& method);
  void SetSelected(bool isSelected) { _selectedButton->SetCheckedPseudoState(isSelected); }

 private:
  BIND(UILabel, _title);
  BIND(UILabel, _priceLabel);
  BIND(UICurrency, _priceCurrency);
  BIND(VisualElement, _selectedButton);
};

// Asks how to pay, where there are several ways.
class UIPaymentMethodPicker : public UIView {
  VIEW(UIPaymentMethodPicker)

 public:
  using Method = Ref<const Shop::PaymentMethod>;
  static Ref<UIPaymentMethodPicker> Instantiate(std::vector<Method> methods, std::function<void(const Method&)> onBuy);

 protected:
  void Bind() override;

 private:
  void Select(const UIPaymentMethod& row, const Method& method);

  BIND(VisualElement, _methodsContainer);
  BIND(UIButton, _buyButton);
  BIND(UILabel, _buyButtonLabel);
  BIND(UICurrency, _currency);
  // Set while Instantiate builds the rows, so there is a choice before the first press.
  Method _selected;
  // Emptied at the first press on the buy button, which limits it to one call.
  std::function<void(const Method&)> _onBuy;
};

}  // namespace UI

}  // namespace Vaziza
