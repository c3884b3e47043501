/*
 * Passes what the push service reports on to the program's own events, and the signed-in user and
 * the requests for permission on to the service. Initialize picks the application id, starts the
 * service and adds the handlers, which carry its events to the main thread. The subscription's id
 * goes to the servers through IPushTokens, its token to listeners. A filled _handlers is the mark
 * of being initialized; Unload empties it, while the service object stays.
 */
#include "device/services/PushServiceProvider.h"

#include <nlohmann/json.hpp>

#include "core/Async.h"
#include "device/AppInfo.h"
#include "device/services/IPushTokens.h"
#include "device/services/ServiceJournal.h"
#include "engine/EngineLog.h"

namespace Vaziza {

DATA_CLASS(PushServiceProvider)

namespace {

class LocalPushSdk final : public IPushSdk {
 public:
  void Initialize(const std::string& appId) override { _journal.Write("application " + appId); }
  bool HasPermission() override { return false; }
  // Denied and not NotDetermined, so a request made through the provider ends with Denied.
  Permission NativePermission() override { return Permission::Denied; }
  Task<bool> RequestPermission(bool) override {
    _journal.Write("permission was asked for: there is none to give");
    co_return false;
  }
  void Login(const std::string& userId) override { _journal.Write("user " + userId); }
  void Logout() override { _journal.Write("no user"); }
  std::optional<Subscription> PushSubscription() override { return std::nullopt; }
  void OptIn() override {}

 private:
  ServiceJournal _journal{"push-notifications", "Push notifications"};
};

void UpdatePushSubscriptionId(std::string subscriptionId) {
  Async::Run([subscriptionId]() -> Task<> {
    Engine::LogInfo(fmt::format("PushServiceProvider.UpdatePushSubscriptionId: '{}'", subscriptionId));
    // Without an id there is nothing to tell the servers; the call has only been logged.
    if (subscriptionId.empty()) co_return;
    auto* tokens = Module::TryGet<Inbox::IPushTokens>();
    if (!tokens) co_return Engine::LogWarning("nobody tells the servers where push notifications go");
    co_await tokens->SetPushTokenAsync(subscriptionId);
  });
}

std::string IdOf(const std::optional<IPushSdk::Subscription>& subscription) {
  return subscription ? subscription->Id : "";
}

}  // namespace

std::unique_ptr<IPushSdk> IPushSdk::Local() { return std::make_unique<LocalPushSdk>(); }

void PushServiceProvider::ReadFields(Engine::DataReader& fields) { FIELDS(_androidAppId, _betaAppId, _alphaAppId); }

IPushSdk& PushServiceProvider::Sdk() {
  // Made at first need, so SetUser or DeviceToken may come before Initialize.
  if (!_sdk) _sdk = _makeSdk();
  return *_sdk;
}

const std::string& PushServiceProvider::AppId() const {
  auto& product = AppInfo::Current().ProductId;
  // The order counts: a product id that contains both words gets the alpha application.
  return product.contains("alpha") ? _alphaAppId : product.contains("vale2") ? _betaAppId : _androidAppId;
}

Task<> PushServiceProvider::LoadAsync(Ref<AsyncContext>) {
  Initialize();
  co_return;
}

void PushServiceProvider::Initialize() {
  // Does nothing if the handlers are there already or no application id is set. In the latter case
  // _handlers stays empty and a later call tries again.
  if (!_handlers.empty() || AppId().empty()) return;
  Sdk().Initialize(AppId());

  // On the main thread, unless the provider was unloaded meanwhile.
  auto weak = std::weak_ptr(std::static_pointer_cast<PushServiceProvider>(shared_from_this()));
  // The weak pointer keeps waiting actions from holding the provider alive. Whether it is still
  // initialized is asked only on the main thread, when the action runs, so an event that was
  // posted before Unload and arrives after it is dropped.
  auto post = [weak](std::function<void(PushServiceProvider&)> action) {
    Async::RunOnMainThread([weak, action = std::move(action)] {
      auto self = weak.lock();
      if (self && !self->_handlers.empty()) action(*self);
    });
  };
  // Answered on the spot, because the service reads the flag through the reference. The handlers
  // below copy their arguments, which may be gone by the time the main thread gets to them.
  _handlers.push_back(_sdk->WillDisplayInForeground.Add([](bool& display) { display = false; }));
  _handlers.push_back(_sdk->Clicked.Add([post](const Json& data) {
    post([data](PushServiceProvider& self) { self.HandleClick(data); });
  }));
  _handlers.push_back(_sdk->PermissionChanged.Add([post](bool granted) {
    post([granted](PushServiceProvider& self) { self.OnPermissionChanged.Send(granted); });
  }));
  _handlers.push_back(_sdk->SubscriptionChanged.Add([post](const std::optional<IPushSdk::Subscription>& current) {
    post([current](PushServiceProvider& self) { self.HandleSubscription(current); });
  }));
}

void PushServiceProvider::HandleClick(const Json& data) {
  if (!data.is_object() || data.empty()) return;
  Data texts;
  for (auto& [key, value] : data.items()) {
    // A value that is no string keeps its key but loses its content: {"room": "lobby", "count": 3}
    // gives room with "lobby" and count with none.
    texts[key] = value.is_string() ? std::optional(value.get<std::string>()) : std::nullopt;
  }
  OnNotification.Send(texts);
}

void PushServiceProvider::HandleSubscription(const std::optional<IPushSdk::Subscription>& subscription) {
  UpdatePushSubscriptionId(IdOf(subscription));
  OnNativePushTokenAssigned.Send(subscription ? std::optional(subscription->Token) : std::nullopt);
}

void PushServiceProvider::SetUser(std::optional<std::string> userId) {
  if (!userId) return Sdk().Logout();
  Sdk().Login(*userId);
  // Told again after each login, even if the subscription itself has not changed. Signing out
  // sends the servers nothing.
  UpdatePushSubscriptionId(IdOf(Sdk().PushSubscription()));
}

void PushServiceProvider::RequestPermission(std::function<void(Vaziza::NativePermission)> callback) {
  AsyncContext::Cancel(_requestPromptContext);
  // Makes sure that _sdk exists before the lambda copies it. With its own reference the request
  // does not need the provider to live on.
  Sdk();
  _requestPromptContext = Async::Run([sdk = _sdk, callback = std::move(callback)](Ref<AsyncContext> context) -> Task<> {
    bool granted = co_await context->Wait(sdk->RequestPermission(false));
    if (granted) sdk->OptIn();
    // Asked after the answer: a refusal counts as Denied only if the system has settled the
    // matter. With granted false and the state still NotDetermined, the callback gets
    // NotDetermined.
    bool isDetermined = sdk->NativePermission() != IPushSdk::Permission::NotDetermined;
    callback(!isDetermined ? Vaziza::NativePermission::NotDetermined
             : granted     ? Vaziza::NativePermission::Authorized
                           : Vaziza::NativePermission::Denied);
  });
}

Vaziza::NativePermission PushServiceProvider::NativePermission() {
  auto state = Sdk().NativePermission();
  // Provisional and Ephemeral have no counterpart and come out as NotDetermined.
  return state == IPushSdk::Permission::Authorized ? Vaziza::NativePermission::Authorized
         : state == IPushSdk::Permission::Denied   ? Vaziza::NativePermission::Denied
                                                   : Vaziza::NativePermission::NotDetermined;
}

std::optional<std::string> PushServiceProvider::DeviceToken() {
  auto subscription = Sdk().PushSubscription();
  return subscription ? std::optional(subscription->Token) : std::nullopt;
}

}  // namespace Vaziza
