/*
 * Declares the first page of the settings, whose rows are bound once and refreshed whenever it is
 * displayed.
 */
#pragma once
#include "screens/settings/UISettingsView.h"

namespace Vaziza {
// The enum can be passed by value with this declaration alone, since its underlying type is int.
enum class StylePreference;
}

namespace Vaziza::UI {

// Where all settings begin.
class UISettings final : public UISettingsView {
  VIEW(UISettings)

 public:
  void Reset() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  template <class Page>
  void OnAccountPress(std::string_view row);
  void UpdateUI();
  void SignOut();
  void ShareUser();
  void ChooseStyle(StylePreference style);

  BIND(UISettingButton, _accountManagementButton);
  BIND(UISettingButton, _notificationsButton);
  BIND(VisualElement, _staffSection);
  BIND(UISettingButton, _developerButton);
  BIND(UIButton, _signOutButton);
  BIND(UILabel, _signOutWarningLabel);
  BIND(UILabel, _version);
  // Draws the style row again; empty until Bind has run.
  std::function<void()> _showStyle;
};

}  // namespace Vaziza::UI
