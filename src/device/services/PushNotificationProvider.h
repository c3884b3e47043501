#pragma once
#include "engine/DataAsset.h"

namespace Vaziza {

enum class NativePermission { NotDetermined, Denied, Authorized };

// Where notifications come from that reach the user while the program is not running. Its events come on the main
// thread.
class PushNotificationProvider : public Engine::DataAsset {
 public:
  using Data = std::map<std::string, std::optional<std::string>>;

  virtual Task<> LoadAsync(Ref<AsyncContext> context) = 0;
  virtual void Unload() = 0;
  virtual void Initialize() = 0;
  // Asks the user. Another request takes the place of one that still runs, whose callback then never comes.
  virtual void RequestPermission(std::function<void(Vaziza::NativePermission)> callback) = 0;
  virtual bool PermissionGranted() = 0;
  virtual Vaziza::NativePermission NativePermission() = 0;
  virtual void SetUser(std::optional<std::string> userId) = 0;  // none: signed out
  virtual std::optional<std::string> DeviceToken() = 0;

  Event<const Data&> OnNotification;  // the user opened one
  Event<bool> OnPermissionChanged;
  Event<std::optional<std::string>> OnNativePushTokenAssigned;
};

}  // namespace Vaziza
