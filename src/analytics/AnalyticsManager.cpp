/*
 * Passes events, revenue and user properties on to a list of providers that LoadAsync builds from
 * the names in the remote environment, and turns signals about sessions, rooms and settings into
 * such calls. They go through Tell, which runs the providers one after another, each under its own
 * guard. Until LoadAsync has filled the list, and again after Unload, events are dropped. Apart
 * from the providers, a beginning session also starts a cancellable task that sends the device's
 * advertising identifiers to the servers.
 */
#include "analytics/AnalyticsManager.h"

#include "analytics/RegistrationEvents.h"
#include "analytics/RoomEvents.h"
#include "analytics/SessionEvents.h"
#include "analytics/Settings.h"
#include "commands/DeepLink.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "device/DeviceUtility.h"
#include "l10n/Settings.h"
#include "net/InBackground.h"
#include "net/NetworkExceptions.h"
#include "net/NetworkReachability.h"
#include "net/RemoteEnvironment.h"
#include "rooms/RoomInfo.h"
#include "social/AccountManager.h"
#include "social/User.h"
#include "world/Room.h"

namespace Vaziza::Engine {

ENUM_NAMES(WebSocketError, Unknown, Success, InvalidMessageType, Faulted, NativeError, NotAWebSocket, UnsupportedVersion,
           UnsupportedProtocol, HeaderError, ConnectionClosedPrematurely, InvalidState)

}  // namespace Vaziza::Engine

namespace Vaziza {

MODULE_CLASS(AnalyticsManager)

namespace {

// If a connection was lost that said why.
void LogDisconnection(const std::exception_ptr& error, bool isVisible, bool wasBackgrounded) {
  // Throwing the stored exception again is how its type is found out. Without an error nothing is
  // thrown and nothing is reported; the same goes for errors of another type, which end in the
  // last handler.
  try {
    if (error) std::rethrow_exception(error);
  } catch (const ConnectionException& lost) {
    if (!lost.Diagnostics) return;
    const auto& [socket, socketError, closeCode, connectedAt, disconnectedAt] = *lost.Diagnostics;
    auto seconds = [](Clock::Utc time) {
      return int64_t(std::chrono::duration_cast<std::chrono::seconds>(time.time_since_epoch()).count());
    };
    // A close code without a name gives an empty text, which is sent as an absent property.
    const std::string closing(NameOf(closeCode));
    // Reachability is that of the moment of the report, which for a restored connection is after
    // it came back. Without a time of disconnection the current time stands in; an unknown time of
    // connection stays absent.
    Analytics::Log(Analytics::DiagnosticsDisconnectTracking{
        .socket_type = std::string(NameOf(socket)),
        .is_network_reachable = NetworkReachabilityProvider::IsNetworkReachable(),
        .connected_timestamp = connectedAt ? std::optional(seconds(*connectedAt)) : std::nullopt,
        .disconnected_timestamp = seconds(disconnectedAt.value_or(Clock::Current().UtcNow())),
        .error_code = socketError ? std::string(NameOf(*socketError)) : "",
        .internal_error_code = closing.empty() ? std::nullopt : std::optional(closing),
        .is_visible_to_user = isVisible,
        .was_backgrounded = wasBackgrounded});
  } catch (...) {  // another end
  }
}

// Every link is announced, but just those with a passthrough are also opened from here, so that
// one without it is left to the listeners.
void FollowLink(const Analytics::AttributionDeeplinkResolved& resolved) {
  Signal::Announce(resolved);
  if (!resolved.Passthrough) return;
  Log::Info("A link leads to {}", Uri::WithoutSecrets(resolved.DeeplinkUrl));
  if (const auto link = DeepLinkParser::Parse(resolved.DeeplinkUrl)) DeepLinkProcessor::Process(*link);
}

std::string ToText(bool isOn) { return isOn ? "true" : "false"; }

}  // namespace

Task<> AnalyticsManager::LoadAsync(Ref<AsyncContext>) {
  const auto environment = RemoteEnvironment::Current;
  for (auto& name : environment ? environment->Analytics() : std::vector<std::string>()) {
    _providers.push_back(Engine::DataAsset::Load<AnalyticsProvider>(name));
  }
  if (_providers.empty()) Log::Warning("No analytics providers found");
  // Comes before the providers are loaded, so that a link resolved during Load already has its
  // listener.
  for (auto& provider : _providers) WhileLoaded(provider->OnLinkResolved.Add(FollowLink));
  Tell([](auto& provider) { provider.Load(); });
  if (!Settings::FirstRunReported.Get()) {
    Log(Analytics::RegistrationFirstLaunch());
    Settings::FirstRunReported.Set(true);
  }
  // The static outlives Unload. The exchange gives false the first time, so the event is logged,
  // and true for later loads in the same process.
  static bool s_isOpened = false;  // a restart for another language is none
  if (!std::exchange(s_isOpened, true)) Log(Analytics::OpenedApp());

  // Without a local user no provider starts a session, yet the identifiers are still reported.
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    if (const auto user = User::Local()) Tell([&](auto& provider) { provider.StartSession(*user); });
    _reporting.Run(ReportAdIdentifiers);
  });
  ListenWhileLoaded<Signals::SessionEnd>([](auto& end) { LogDisconnection(end.Exception, true, end.Background); });
  // A loss that was repaired is reported once the connection is back, as neither visible nor
  // backgrounded.
  ListenWhileLoaded<Signals::SessionConnectionRestored>(
      [](auto& restored) { LogDisconnection(restored.LostConnection->Exception, false, false); });
  ListenWhileLoaded<Signals::RoomLoaded>([this](auto& loaded) {
    const auto info = loaded.Room->Info();
    Log(Analytics::SwitchedRoom{loaded.Room->Id(), info ? info->Name : ""});
  });
  ListenWhileLoaded<Signals::AutoTranslateVwChatsChanged>(
      [this](auto&) { SetUserProperty("auto_translate_vw_enabled", ToText(Settings::AutoTranslateVwChats.Get())); });
  co_return;
}

// Tell needs the list, so it is cleared last. LoadAsync appends to it: providers left here would
// get everything twice after the next load.
void AnalyticsManager::Unload() {
  _reporting.Cancel();
  Tell([](auto& provider) { provider.Unload(); });
  _providers.clear();
}

// A mask given by the caller replaces that of the event; None means that the event decides. The
// time is noted even if no provider was wanted, but not while there are no providers.
void AnalyticsManager::Log(const AnalyticsEvent& event, AnalyticsProviderMask providers) {
  if (_providers.empty()) return;
  const auto wanted = providers == AnalyticsProviderMask::None ? event.ProviderMask : providers;
  Tell([&](auto& provider) {
    if (Has(wanted, provider.ProviderFlag())) provider.LogEvent(event);
  });
  _lastEventFiredTime = Clock::Current().Seconds();
}

// Before the first event this is the clock's own reading, as the stored time starts at 0.
double AnalyticsManager::TimeSinceLastEvent() const { return Clock::Current().Seconds() - _lastEventFiredTime; }

// Revenue has no mask: each provider gets it, and those that don't override the method ignore it.
void AnalyticsManager::LogRevenue(const Analytics::Revenue& revenue) {
  Tell([&](auto& provider) { provider.LogRevenue(revenue); });
}

void AnalyticsManager::LogAdRevenue(const Analytics::AdRevenue& revenue) {
  Tell([&](auto& provider) { provider.LogAdRevenue(revenue); });
}

void AnalyticsManager::SetUserProperty(const std::string& key, const std::optional<std::string>& value) {
  Tell([&](auto& provider) { provider.SetUserProperty(key, value); });
}

void AnalyticsManager::Logout() {
  Tell([](auto& provider) { provider.Logout(); });
}

// By which advertisers know this device. The servers are told in each session, and settings keep what they know.
Task<> AnalyticsManager::ReportAdIdentifiers() {
  auto* account = AccountManager::Instance();
  if (!account) co_return;
  const AccountManager::AdIdentifiers identifiers{.AmplitudeDeviceId = DeviceUtility::GetDeviceId(),
                                                  .Aid = DeviceUtility::GetAID(),
                                                  .Gaid = co_await Async::Wait(DeviceUtility::GetGAID()),
                                                  .Idfa = DeviceUtility::GetIDFA(),
                                                  .Idfv = DeviceUtility::GetIDFV(),
                                                  .Asid = co_await Async::Wait(DeviceUtility::GetASID())};
  bool isKnown = false;  // otherwise the next session tells them again
  // The lambda needs a name because its coroutine reaches the captures through the closure, which
  // has to live until the task is done. What it refers to stays in this coroutine's frame during
  // the wait.
  const auto tell = [&]() -> Task<> { isKnown = co_await account->UpdateAdIdentifiersAsync(identifiers); };
  co_await InBackground("AnalyticsManager.ReportAdIdentifiers", tell());
  // Settings change after the servers have accepted the identifiers, and otherwise keep their old
  // values.
  if (!isKnown) co_return;
  Settings::AID.Set(identifiers.Aid);
  Settings::GAID.Set(identifiers.Gaid);
  Settings::ASID.Set(identifiers.Asid);
}

}  // namespace Vaziza
