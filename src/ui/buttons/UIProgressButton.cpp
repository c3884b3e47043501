/*
 * Keeps two copies of a button's text, price and icon alike, one on the button and one within the
 * fill. The setters write to both, while SetProgress changes only the width of the fill.
 */
#include "ui/buttons/UIProgressButton.h"

#include "items/CurrencyCost.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIProgressButton, UIView)

void UIProgressButton::Bind() {
  // The fill is narrower than the button, what it shows is not.
  _button->RegisterCallback<Engine::GeometryChangedEvent>([this](Engine::GeometryChangedEvent& event) {
    // Follows the button's width, so the upper copy stays in line with the lower one however
    // narrow the fill is.
    _buttonTop->Style().SetWidth(event.newRect.width);
  }).Keep();
  SetCurrency(std::nullopt);
  SetIcon({});
  ResetProgress();
}

void UIProgressButton::SetText(const std::string& text) {
  for (auto* label : {_label.Get().get(), _labelTop.Get().get()}) label->SetPrelocalizedText(text);
}

void UIProgressButton::SetCurrency(const std::optional<CurrencyCost>& cost) {
  for (auto* currency : {_currency.Get().get(), _currencyTop.Get().get()}) {
    currency->SetDisplay(cost.has_value());
    if (cost) currency->SetCurrency(*cost);
  }
}

void UIProgressButton::SetIcon(const std::string& className) {
  for (auto* icon : {_icon.Get().get(), _iconTop.Get().get()}) {
    // The old class goes first, or the icon would have two. _iconClass changes only after the
    // loop, since both icons need its old value.
    icon->RemoveFromClassList(_iconClass);
    icon->AddToClassList(className);
    icon->SetDisplay(!className.empty());
  }
  _iconClass = className;
}

void UIProgressButton::SetProgress(float percent) { _progress->Style().SetWidth(Engine::Length::Percent(percent)); }

}  // namespace Vaziza::UI
