#pragma once
#include "screens/settings/UISettingsView.h"

namespace Vaziza::UI {

// Codes that win something.
class UIRedeemPromoCode final : public UISettingsView {
  VIEW(UIRedeemPromoCode)

 protected:
  void Bind() override;

 private:
  void ShowObjection(const std::string& objection);
  void Redeem();

  BIND(UITextField, _redeemTextField);
  BIND(VisualElement, _error);
  BIND(UILabel, _errorLabel);
  BIND(UIButton, _redeemButton);
};

}  // namespace Vaziza::UI
