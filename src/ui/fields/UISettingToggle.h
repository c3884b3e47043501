#pragma once
#include "ui/fields/UISettingElement.h"

namespace Vaziza::UI {

class UISwitchToggle;

// A setting that is on or off. Sends a BoolChangeEvent.
class UISettingToggle : public UISettingElement {
  VIEW(UISettingToggle)

 public:
  bool Value() const;
  void SetValue(bool value);
  void SetValueWithoutNotify(bool value);

 protected:
  void OnCreated() override;

 private:
  Ref<UISwitchToggle> _toggle;
};

}  // namespace Vaziza::UI
