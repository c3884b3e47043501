#pragma once
#include "device/AppIcon.h"
#include "device/Settings.h"
#include "screens/settings/UISettingsView.h"

// What is set on this device alone. Each change is kept at once.
namespace Vaziza::UI {

// Five volumes and the vibration, for a page and for a sheet.
class UISoundSettingsContent final : public UIView {
  VIEW(UISoundSettingsContent)

 protected:
  void Bind() override;

 private:
  void Show();
  void ResetVolumes();

  BIND(UISettingToggle, _hapticFeedback);
  BIND(UIButton, _resetVolumeDefaults);
};

class UISoundSettings final : public UISettingsView {
  VIEW(UISoundSettings)
};

class UISoundSettingsPopup final : public UINavigationView {
  VIEW(UISoundSettingsPopup)
};

class UIAppearanceSettings final : public UISettingsView {
  VIEW(UIAppearanceSettings)

 protected:
  void Bind() override;
  void OnDispose() override;

 private:
  void Show(Appearance appearance);

  BIND(VisualElement, _night);
  BIND(UISettingRadioButton, _useDeviceSettingsButton);
  BIND(UISettingRadioButton, _darkModeButton);
  BIND(UISettingRadioButton, _lightModeButton);
  const Appearance _initialAppearance = Settings::Appearance.Get();
};

// The icons under which the system can show the program. All but the first are for subscribers.
class UIAppIconSettings final : public UISettingsView {
  VIEW(UIAppIconSettings)

 protected:
  void Bind() override;

 private:
  void Choose(AppIcon icon);

  BIND(VisualElement, _iconsSection);
  const std::unique_ptr<IAppIconProvider> _provider = AppIconProvider::Provide();
};

class UILanguageSettingsMenu final : public UISettingsView {
  VIEW(UILanguageSettingsMenu)

 protected:
  void Bind() override;
};

// The same in a sheet, over a room.
class UIAutoTranslateSettings final : public UISettingsView {
  VIEW(UIAutoTranslateSettings)

 protected:
  void Bind() override;
};

// Another language needs the program to start anew.
class UILanguageSettings final : public UISettingsView {
  VIEW(UILanguageSettings)

 protected:
  void Bind() override;

 private:
  BIND(VisualElement, _languagesGroup);
  std::string _code;
};

class UIPerformanceSettings final : public UISettingsView {
  VIEW(UIPerformanceSettings)

 protected:
  void Bind() override;
};

class UIGraphicsQualitySettings final : public UISettingsView {
  VIEW(UIGraphicsQualitySettings)

 protected:
  void Bind() override;

 private:
  BIND(VisualElement, _presetContainer);
};

// --- Pages of one or two switches

class UIAccessibilitySettings final : public UISettingsView {
  VIEW(UIAccessibilitySettings)

 protected:
  void Bind() override;
};

class UIHomeSpawnSettings final : public UISettingsView {
  VIEW(UIHomeSpawnSettings)

 protected:
  void Bind() override;
};

class UIGrabSettings final : public UISettingsView {
  VIEW(UIGrabSettings)

 protected:
  void Bind() override;
};

class UIModeratorSettings final : public UISettingsView {
  VIEW(UIModeratorSettings)

 protected:
  void Bind() override;
};

}  // namespace Vaziza::UI
