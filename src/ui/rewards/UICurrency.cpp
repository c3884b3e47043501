/*
 * Builds the icon and label of a currency amount and fills them. SetCost changes both, SetAmount
 * only the text and the disabled style.
 */
#include "ui/rewards/UICurrency.h"

#include "l10n/RightToLeft.h"
#include "ui/images/ItemImages.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

ELEMENT_CLASS(UICurrency, Engine::VisualElement)

UICurrency::UICurrency() : _icon(Engine::Make<UIImage>()), _amountLabel(Engine::Make<UILabel>()) {
  AddToClassList(UssCurrency);
  AddPhysical(_icon);
  // Right to left, the amount goes before the icon. This is decided once, at construction.
  InsertPhysical(Localization::RightToLeft::IsEnabled() ? 0 : 1, _amountLabel);
}

void UICurrency::SetAmount(int32_t amount) {
  _cost.Amount = amount;
  EnableInClassList(UssCurrencyDisabled, amount < 0);
  _amountLabel->SetPrelocalizedText(amount < 0 ? "--" : LocalizedValue::Numeric(amount).Value);
}

void UICurrency::SetCost(CurrencyCost cost) {
  _cost = std::move(cost);
  // Needs _cost to be stored already, because CustomCurrencyId reads from it.
  LoadCurrency(*_icon, _cost.Type, CustomCurrencyId());
  SetAmount(_cost.Amount);
}

}  // namespace Vaziza::UI
