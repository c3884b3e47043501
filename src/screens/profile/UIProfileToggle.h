#pragma once
#include "l10n/LocalizedString.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UILabel;
class UISettingToggle;

// A choice between two that needs a word of explanation.
class UIProfileToggle final : public UINavigationView {
  VIEW(UIProfileToggle)

 public:
  static Ref<UIProfileToggle> Instantiate(LocalizedString title, LocalizedString header, LocalizedString description,
                                          bool isOn, std::function<void(bool)> onChanged);

 private:
  BIND(UISettingToggle, _toggle);
  BIND(UILabel, _description);
};

}  // namespace Vaziza::UI
