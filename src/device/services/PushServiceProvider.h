#pragma once
#include "core/AsyncContext.h"
#include "device/services/PushNotificationProvider.h"

namespace Vaziza {

// The service that delivers push notifications. Its events come on any thread.
class IPushSdk {
 public:
  enum class Permission { NotDetermined, Denied, Authorized, Provisional, Ephemeral };
  struct Subscription {  // of this device
    std::string Id, Token;
  };

  virtual ~IPushSdk() = default;
  virtual void Initialize(const std::string& appId) = 0;
  virtual bool HasPermission() = 0;
  virtual Permission NativePermission() = 0;
  virtual Task<bool> RequestPermission(bool fallBackToSettings) = 0;
  virtual void Login(const std::string& userId) = 0;
  virtual void Logout() = 0;
  virtual std::optional<Subscription> PushSubscription() = 0;
  virtual void OptIn() = 0;

  Event<bool&> WillDisplayInForeground;  // a listener may set it to false
  Event<const Json&> Clicked;            // with the notification's data, an object if there is any
  Event<bool> PermissionChanged;
  Event<const std::optional<Subscription>&> SubscriptionChanged;

  static std::unique_ptr<IPushSdk> Local();  // delivers none, and keeps in a file what it is told
};

// Ties the service to the user who is signed in. While the program is in front the system shows none of its
// notifications.
class PushServiceProvider final : public PushNotificationProvider {
 public:
  PushServiceProvider() : PushServiceProvider(IPushSdk::Local) {}
  explicit PushServiceProvider(std::function<std::unique_ptr<IPushSdk>()> makeSdk) : _makeSdk(std::move(makeSdk)) {}

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { _handlers.clear(); }
  void Initialize() override;
  void RequestPermission(std::function<void(Vaziza::NativePermission)> callback) override;
  bool PermissionGranted() override { return Sdk().HasPermission(); }
  Vaziza::NativePermission NativePermission() override;
  void SetUser(std::optional<std::string> userId) override;
  std::optional<std::string> DeviceToken() override;
  void ReadFields(Engine::DataReader& fields) override;

 private:
  IPushSdk& Sdk();
  const std::string& AppId() const;
  void HandleClick(const Json& data);
  void HandleSubscription(const std::optional<IPushSdk::Subscription>& subscription);

  std::string _androidAppId, _betaAppId, _alphaAppId;
  const std::function<std::unique_ptr<IPushSdk>()> _makeSdk;
  Ref<IPushSdk> _sdk;
  std::vector<Connection> _handlers;  // none: not initialized
  Ref<AsyncContext> _requestPromptContext;
};

}  // namespace Vaziza
