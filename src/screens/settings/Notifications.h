#pragma once
#include "notify/NotificationSettings.h"
#include "screens/settings/UISettingsView.h"

namespace Vaziza::UI {

class UIHint;

bool IsPushPermittedAndEnabled(const NotificationSettings& settings);

// For reminders, which only reach users who let the system notify them: others are asked first. The action hears
// whether to remind; a tap beside the question means neither.
void CheckPermissionAndExecute(std::function<void(bool isWanted)> action);

// What the user wants to hear of.
class UINotificationSettings final : public UISettingsView {
  VIEW(UINotificationSettings)

 public:
  // Goes on to the group in which that setting stands.
  static Ref<UINotificationSettings> Instantiate(std::string identifierToRouteTo);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();
  void UpdateUI();
  void SwitchPush(bool isOn);
  void ShowGroups();

  BIND(UIHint, _turnOnNotificationsHint);
  BIND(LoadingIndicator, _loadingIndicator);
  BIND(VisualElement, _failed);
  BIND(VisualElement, _globalSection);
  BIND(UISettingToggle, _pushNotificationsToggle);
  BIND(UISettingToggle, _inAppNotificationsToggle);
  BIND(UISettingButton, _smsNotificationsButton);
  BIND(VisualElement, _categorySection);
  Ref<const NotificationSettings> _settings;  // none before they have come
  std::string _identifierToRouteTo;
};

class UINotificationGroupSettings final : public UISettingsView {
  VIEW(UINotificationGroupSettings)

 public:
  static Ref<UINotificationGroupSettings> Instantiate(const NotificationSettingGroup& group);

 private:
  BIND(VisualElement, _section);
};

class UINotificationSettingCell final : public UIView {
  VIEW(UINotificationSettingCell)

 public:
  static Ref<UINotificationSettingCell> Instantiate(const NotificationSetting& setting);

 protected:
  void OnDisplayBegin() override;

 private:
  void Show(NotificationSetting::Value value);

  BIND(UILabel, _titleLabel);
  BIND(UILabel, _exampleLabel);
  BIND(UISettingRadioButton, _offButton);
  BIND(UISettingRadioButton, _followButton);
  BIND(UISettingRadioButton, _onButton);
  std::string _identifier;
};

class UISmsNotificationsSettings final : public UISettingsView {
  VIEW(UISmsNotificationsSettings)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Switch(bool isOn);
  void UpdateUI();

  BIND(UISettingToggle, _toggle);
  BIND(UILabel, _descriptionLabel);
};

}  // namespace Vaziza::UI
