/*
 * Lets the user limit a price in gold: the picker shows the range, and a press opens a sheet with
 * two fields. The sheet keeps its own copy of both limits and gives them back through
 * OnRangeChange when applied or reset; the picker then updates its label and calls
 * OnPriceRangeSet. A limit that isn't set stays empty in what is passed on, and the lowest or
 * highest market price stands in for it only in display and checks.
 */
#include "screens/market/UIPriceFilterPicker.h"

#include "commands/PopupCommands.h"
#include "l10n/strings/screens/market.h"
#include "shop/market/MarketplaceManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/KeyboardAtHand.h"
#include "ui/fields/UITextField.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPriceFilterPicker, UIView)
VIEW_CLASS(UIPriceFilterSetPrice, UIView)

static int32_t Lowest() { return Module::Get<MarketplaceManager>().MinMarketplacePrice(); }
static int32_t Highest() { return Module::Get<MarketplaceManager>().MaxMarketplacePrice(); }

void UIPriceFilterPicker::Bind() {
  ClearFilter();
  BindPress(*this, [this] {
    auto sheet = UIPriceFilterSetPrice::Instantiate(_minPrice, _maxPrice);
    sheet->OnRangeChange = WhileThere(*this, [this](auto min, auto max) {
      Set(min, max);
      const auto gold = [](auto price) {
        return price ? Price(CurrencyCost{CurrencyCost::CurrencyType::Gold, *price}) : std::nullopt;
      };
      if (OnPriceRangeSet) OnPriceRangeSet(gold(min), gold(max));
    });
    ScheduleCommand(OpenPopover{.View = sheet, .Origin = Share(), .Config = PopupConfig::ActionSheet()});
  });
}

// Doesn't call OnPriceRangeSet, so whoever clears the filter has to reload by itself.
void UIPriceFilterPicker::ClearFilter() { Set(std::nullopt, std::nullopt); }

void UIPriceFilterPicker::Set(std::optional<int32_t> min, std::optional<int32_t> max) {
  _minPrice = min;
  _maxPrice = max;
  const bool isSet = min || max;
  SetCheckedPseudoState(isSet);
  // With a minimum of 200 and no maximum, the label reads from 200 to Highest(), while the
  // listener is told that there is no maximum.
  if (isSet) _label->SetText(Strings::price_range_display, min.value_or(Lowest()), max.value_or(Highest()));
  else _label->SetText(Strings::price);
}

// --- The fields

Ref<UIPriceFilterSetPrice> UIPriceFilterSetPrice::Instantiate(Price min, Price max) {
  auto sheet = UIView::Instantiate<UIPriceFilterSetPrice>();
  sheet->_minPrice = min;
  sheet->_maxPrice = max;
  // Set without notice, because the change handler would judge one field at a time.
  // Validate(nullptr) below judges both, once both prices are known.
  sheet->_minPriceTextField->SetValueWithoutNotify(min ? fmt::to_string(*min) : "");
  sheet->_maxPriceTextField->SetValueWithoutNotify(max ? fmt::to_string(*max) : "");
  sheet->Validate(nullptr);
  return sheet;
}

void UIPriceFilterSetPrice::Bind() {
  BindField(*_minPriceTextField, &UIPriceFilterSetPrice::_minPrice, Lowest());
  BindField(*_maxPriceTextField, &UIPriceFilterSetPrice::_maxPrice, Highest());
  BindPress(*_resetButton, [this] { Apply(std::nullopt, std::nullopt); });
  BindPress(*_applyButton, [this] { Apply(_minPrice, _maxPrice); });
}

void UIPriceFilterSetPrice::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  if (IsKeyboardAtHand()) WhileDisplayed(Schedule([this] { _minPriceTextField->SelectAll(); }));
}

// The pointer to member says which of the two prices the field writes, so one handler serves both.
void UIPriceFilterSetPrice::BindField(UITextField& field, Price UIPriceFilterSetPrice::* price, int32_t placeholder) {
  field.TouchKeyboardType = NativeKeyboardType::Number;
  field.SetPlaceholderText(std::string_view(LocalizedValue::Numeric(placeholder).Value));
  field.RegisterCallback<Engine::StringChangeEvent>([this, &field, price] {
    this->*price = Parse<int32_t>(field.Value());
    // The field shows just what was understood: text that gives no number empties it. Writing with
    // notice would call this handler again.
    field.SetValueWithoutNotify(this->*price ? fmt::to_string(*(this->*price)) : "");
    Validate(&field);
  }).Keep();
  field.RegisterCallback<ReturnEvent>([this] {
    // Return must not get round the disabled button, so it asks for the same state.
    if (_applyButton->EnabledInHierarchy()) Apply(_minPrice, _maxPrice);
  }).Keep();
}

// Only the field that has changed is judged anew.
void UIPriceFilterSetPrice::Validate(UITextField* changed) {
  const int32_t min = _minPrice.value_or(Lowest()), max = _maxPrice.value_or(Highest());
  const auto isInRange = [](int32_t price) { return price >= Lowest() && price <= Highest(); };
  // A minimum of 500 with a maximum of 200 makes both invalid, even if each is in range. Only the
  // field just typed in is marked, but the button is disabled by either.
  const bool isMinValid = isInRange(min) && min <= max, isMaxValid = isInRange(max) && max >= _minPrice.value_or(0);
  const auto mark = [&](UITextField& field, bool isValid) {
    if (!changed || changed == &field) field.EnableInClassList("price-range-field-wrong-input", !isValid);
  };
  mark(*_minPriceTextField, isMinValid);
  mark(*_maxPriceTextField, isMaxValid);
  // With both fields empty there is nothing to apply; the reset button is the way to remove a
  // range.
  _applyButton->SetEnabled((_minPrice || _maxPrice) && isMinValid && isMaxValid);
}

void UIPriceFilterSetPrice::Apply(Price min, Price max) {
  // The listener is told before the sheet closes.
  if (OnRangeChange) OnRangeChange(min, max);
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
