#pragma once
#include "commands/AppCommand.h"
#include "core/Newest.h"
#include "device/services/PushNotificationProvider.h"

namespace Vaziza {

namespace Shop {
struct ShopPage;
}

enum class LocalNotifications { EnergyRefill, FreeBlindBox };
ENUM_NAMES(LocalNotifications, EnergyRefill, FreeBlindBox)

// Notifications that reach the user through the system: whether they may, and what happens when one is opened.
// Reminders that the program sets itself come as banners, as long as it runs.
class PushNotificationManager final : public ModuleOf<PushNotificationManager> {
 public:
  using Data = PushNotificationProvider::Data;

  void RequestPermission();  // of the user, once for each installation
  bool IsPermissionGranted() const { return _provider && _provider->PermissionGranted(); }
  Vaziza::NativePermission NativePermission() const;
  std::optional<std::string> NativeDeviceToken() const { return _provider ? _provider->DeviceToken() : std::nullopt; }
  Task<bool> CheckPushNotificationPermission(std::string identifier);  // may come, and is wanted

  // In place of the one of that kind, if the user wants to hear of such things.
  void ScheduleNotification(LocalNotifications kind, std::string message, Clock::Utc fireTime,
                            std::string mediaUrl = {}, std::string deeplinkUrl = {});
  void CancelScheduledNotification(LocalNotifications kind) { _reminders[kind].Cancel(); }

  static AppCommand ParseCommand(const Data& data);  // where a notification leads; may be none

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  void RemindOfFreeBox(const Shop::ShopPage& page);
  void RemindOfEnergy();

  Ref<PushNotificationProvider> _provider;
  std::map<LocalNotifications, Newest> _reminders;
};

}  // namespace Vaziza
