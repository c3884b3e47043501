#pragma once

namespace Vaziza {

// What the user wants to hear of. The servers keep it, and say what there is to choose.
struct NotificationSetting {
  using Value = fbs::user::NotificationSettingValue;

  std::string Identifier;  // "events/energy-full"
  std::string DisplayName, Example;
  uint32_t AllowedValues = 0;  // as bits
  Value Current = Value::Off;

  bool Allows(Value value) const { return (AllowedValues & static_cast<uint32_t>(value)) != 0; }
};

struct NotificationSettingGroup {
  std::string Name;
  std::vector<NotificationSetting> Settings;
};

struct NotificationSettings {
  bool PushEnabled = false, InAppEnabled = false, SmsOptedIn = false;
  std::vector<NotificationSettingGroup> Groups{};

  const NotificationSetting* Find(std::string_view identifier) const;  // the first of that name; none: there is none
  void Set(std::string_view identifier, NotificationSetting::Value value);  // wherever it stands
  bool AreNotificationsOff() const;
};

struct NotificationSettingsUpdated {
  Ref<const NotificationSettings> Settings;
};

class INotificationSettingsManager {
 public:
  virtual ~INotificationSettingsManager() = default;
  virtual Ref<const NotificationSettings> Settings() const = 0;  // none before they were fetched
  virtual Task<Ref<const NotificationSettings>> GetNotificationSettingsAsync() = 0;
  virtual Task<Ref<const NotificationSettings>> LoadCachedNotificationSettingsAsync() = 0;
  // Everybody sees the change at once, the servers after a moment without another one. What they refuse goes back.
  virtual void Change(const std::function<void(NotificationSettings&)>& change) = 0;
  virtual Task<> UpdateSmsOptInAsync(bool optIn) = 0;  // the servers at once
};

}  // namespace Vaziza
