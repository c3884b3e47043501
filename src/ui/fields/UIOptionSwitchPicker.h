#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UILabel;
class UISwitchToggle;

// A page with one switch.
class UIOptionSwitchPicker : public UINavigationView {
  VIEW(UIOptionSwitchPicker)

 public:
  static Ref<UIOptionSwitchPicker> Instantiate(std::string title, const std::string& description,
                                               std::string switchLabel, bool defaultValue,
                                               std::function<void(bool)> onSelect);
  bool Value = false;  // for the page's owner; the switch has its own

 private:
  BIND(UILabel, _optionPickerDescription);
  BIND(UILabel, _optionSwitchPickerLabel);
  BIND(UISwitchToggle, _optionSwitch);
};

}  // namespace Vaziza::UI
