#pragma once
#include "screens/settings/UISettingsView.h"

namespace Vaziza::UI {

// Switches and tools for those who build the program.
class UIDeveloperSettings final : public UISettingsView {
  VIEW(UIDeveloperSettings)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
};

class UIHapticsTests final : public UISettingsView {
  VIEW(UIHapticsTests)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;

 private:
  BIND(VisualElement, _buttons);
  bool _wasActive = false;
};

}  // namespace Vaziza::UI
