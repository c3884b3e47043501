/*
 * Declares a navigation page with two rows that open pickers and a button that signs out, its
 * value labels being filled in whenever the display begins.
 */
#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;
class UISettingElement;

// The language, the appearance, and the way out.
class UIFirstSettings : public UINavigationView {
  VIEW(UIFirstSettings)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ChooseLanguage();
  void ChooseAppearance();
  void LogOut();

  BIND(UISettingElement, _language);
  BIND(UILabel, _languageValue);
  BIND(UISettingElement, _appearance);
  BIND(UILabel, _appearanceValue);
  BIND(UIButton, _logOut);
};

}  // namespace Vaziza::UI
