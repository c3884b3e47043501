#pragma once
#include "screens/settings/UISettingsView.h"

namespace Vaziza::UI {

class UITextField;

// How the season would look if it were another one. Only this device knows, until the servers send it anew.
class UISeasonPassSettings final : public UISettingsView {
  VIEW(UISeasonPassSettings)

 protected:
  void Bind() override;

 private:
  void Save();

  BIND(UITextField, _colorField);
  BIND(UITextField, _xpField);
  BIND(UISettingToggle, _hasPremiumToggle);
  BIND(UITextField, _seasonTitleField);
  BIND(UITextField, _seasonStartField);
  BIND(UITextField, _seasonEndField);
  BIND(UITextField, _unfoldingSpeedField);
  BIND(UITextField, _expireSeasonIn);
  BIND(VisualElement, _playPhoneIntroduction);
};

}  // namespace Vaziza::UI
