/*
 * Declares an element that shows an amount beside the picture of its currency. Both forms of
 * SetCurrency end in SetCost, which replaces the whole cost and loads the picture, while SetAmount
 * keeps the currency.
 */
#pragma once
#include "engine/ui/VisualElement.h"
#include "items/CurrencyCost.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;

// An amount with the picture of its currency.
class UICurrency : public Engine::VisualElement {
  ELEMENT(UICurrency)

 public:
  static constexpr std::string_view UssCurrency = "currency", UssCurrencyDisabled = "currency__disabled";

  UICurrency();

  // The multiplied cost is what gets stored, so Amount returns the product and not the single
  // price.
  void SetCurrency(const CurrencyCost& cost, int32_t multiplier = 1) { SetCost(cost.MultipliedBy(multiplier)); }
  void SetCurrency(fbs::item::CurrencyType type, const std::string& customCurrencyId, int32_t amount) {
    SetCost({type, amount, customCurrencyId});
  }
  int32_t Amount() const { return _cost.Amount; }
  void SetAmount(int32_t amount);  // a negative one is not known: "--"
  fbs::item::CurrencyType CurrencyType() const { return _cost.Type; }
  // Empty if the cost has no custom currency.
  std::string CustomCurrencyId() const { return _cost.CustomCurrencyId.value_or(""); }

 private:
  void SetCost(CurrencyCost cost);

  Ref<UIImage> _icon;
  Ref<UILabel> _amountLabel;
  // Holds what was set last, also a negative amount, which Amount returns although the label shows
  // dashes.
  CurrencyCost _cost;
};

}  // namespace Vaziza::UI
