#include "screens/settings/PromoCode.h"

#include "social/AccountManager.h"
#include "ui/fields/UITextField.h"

namespace Vaziza::UI {

VIEW_CLASS(UIRedeemPromoCode, UISettingsView)

void UIRedeemPromoCode::Bind() {
  BeginWith(*_redeemTextField);
  _redeemButton->SetEnabled(false);
  ShowObjection("");
  OnTyped(*_redeemTextField, [this](auto& code) {
    constexpr size_t shortest = 4;
    _redeemButton->SetEnabled(code.size() >= shortest);
    ShowObjection("");
  });
  OnSubmit(*_redeemButton, {&*_redeemTextField}, [this] { Redeem(); });
}

void UIRedeemPromoCode::ShowObjection(const std::string& objection) {
  _error->SetDisplay(!objection.empty());
  _errorLabel->SetPrelocalizedText(objection);
}

void UIRedeemPromoCode::Redeem() {
  ShowObjection("");
  RunAsync([this, code = _redeemTextField->Value()](Ref<AsyncContext>) -> Task<> {
    const auto objection = co_await Module::Get<AccountManager>().RedeemPromoCodeAsync(code);
    if (objection.empty()) GoBack();
    else ShowObjection(objection);
  });
}

}  // namespace Vaziza::UI
