/*
 * Stands between the client and the platform plugins: it forwards questions about apps, contacts,
 * locale, links and system bars, and turns the answers into the client's own types. Loading
 * registers the system callbacks and the signal listeners. The listeners follow which screen is
 * shown, so that a screenshot can be logged with its name. Callbacks from the system move to the
 * main thread before they touch the module or dispatch a signal.
 */
#include "social/NativePluginsManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/SessionEvents.h"
#include "core/Async.h"
#include "core/SocialMediaUrls.h"
#include "core/signals/AppSignals.h"
#include "core/signals/NotificationSignals.h"
#include "social/Contact.h"
#include "social/NativeVerifyAgeOpener.h"

namespace Vaziza {

using Engine::Plugins;

MODULE_CLASS(NativePluginsManager)

namespace {

// The locale plugin's empty string becomes nullopt here, so callers have a single way to see that
// a country or time zone is unknown.
std::optional<std::string> NoneIfEmpty(std::string text) {
  return text.empty() ? std::nullopt : std::optional(std::move(text));
}

void ReportInstalledApps(const InstalledApps& apps) {
  auto* analytics = Module::TryGet<IAnalyticsManager>();
  if (!analytics) return;
  const std::pair<const char*, bool> all[] = {
      {"Discord", apps.Discord}, {"Facebook", apps.Facebook}, {"Instagram", apps.Instagram},
      {"Snapchat", apps.Snapchat}, {"Tiktok", apps.Tiktok}, {"Roblox", apps.Roblox},
      {"WhatsApp", apps.WhatsApp}, {"X", apps.X}};
  for (auto [name, isInstalled] : all) {
    // Apps that are missing are written too, as "False"; otherwise one removed since an earlier
    // run would keep its "True". Discord, for example, sets "Installed Apps - Discord".
    analytics->SetUserProperty(fmt::format("Installed Apps - {}", name), isInstalled ? "True" : "False");
  }
}

}  // namespace

Task<> NativePluginsManager::LoadAsync(Ref<AsyncContext>) {
  // The system calls back on a thread of its choosing, maybe after this module has gone.
  WhileLoaded(Plugins::Current().screenshotTracker->RegisterTracker([] {
    Async::RunOnMainThread([] {
      // The module is looked up only now, on the main thread. A captured pointer could dangle if
      // the module were unloaded while this call was waiting.
      if (auto* manager = Instance()) manager->ReportScreenshot();
    });
  }));
  WhileLoaded(Plugins::Current().contacts->RegisterObserver(
      [] { Async::RunOnMainThread([] { Signal::Dispatch(Signals::NativeContactsUpdated()); }); }));
  ListenWhileLoaded<Signals::DisplayedUIViewChanged>([this](auto& signal) {
    // With "A" on display, a signal for "B" leaves "B" as the current name and "A" as the previous
    // one. Closing the popup then brings "A" back and empties the previous name.
    _previousScreenName = std::exchange(_screenName, signal.Name);
  });
  ListenWhileLoaded<Signals::DisplayedUIPopupClosed>([this](auto&) {
    _screenName = std::exchange(_previousScreenName, std::nullopt);
  });
  ListenWhileLoaded<Signals::AppFocusChanged>([this](auto& signal) {
    if (signal.HasFocus) SetUpSystemBars();
  });
  // Inside the class this name finds the static method and not the struct, so the plugin is really
  // asked instead of an empty value being made.
  ReportInstalledApps(InstalledApps());
  co_return;
}

void NativePluginsManager::ReportScreenshot() const {
  Analytics::Log(Analytics::ScreenshotTaken{.screen_name = _screenName});
}

InstalledApps NativePluginsManager::InstalledApps() {
  auto packages = Plugins::Current().installedApps->GetInstalledApps();
  auto has = [&](std::string_view package) { return std::ranges::find(packages, package) != packages.end(); };
  // Package names must match in full. Facebook counts as installed with either of its two
  // packages.
  return {.Discord = has("com.discord"),
          .Facebook = has("com.facebook.katana") || has("com.facebook.lite"),
          .Instagram = has("com.instagram.android"),
          .Snapchat = has("com.snapchat.android"),
          .Tiktok = has("com.zhiliaoapp.musically"),
          .Roblox = has("com.roblox.client"),
          .WhatsApp = has("com.whatsapp"),
          .X = has("com.twitter.android")};
}

void NativePluginsManager::OpenVerifyAgeFlow(std::string verifyAgeUrl) {
  NativeVerifyAgeOpener::OpenVerifyAgeFlow(std::move(verifyAgeUrl));
}

Task<std::vector<Inbox::Contact>> NativePluginsManager::LoadContacts() {
  std::vector<Inbox::Contact> contacts;
  try {
    for (auto& contact : co_await Plugins::Current().contacts->GetContacts()) {
      contacts.push_back({std::move(contact.identifier), std::move(contact.name), std::move(contact.phoneNumbers)});
    }
  } catch (const Engine::PluginError& error) {
    // Only a refusal becomes the client's own exception, which IsContactsPermissionGranted relies
    // on. Other plugin errors go on unchanged.
    if (error.status == Engine::PluginError::Refused) throw ContactsPermissionDeniedException();
    throw;
  }
  co_return contacts;
}

Task<bool> NativePluginsManager::IsContactsPermissionGranted() {
  try {
    // The permission is found out by reading all contacts and dropping them, so this costs as much
    // as LoadContacts. Failures other than a refusal still reach the caller and do not count as
    // "not granted".
    co_await LoadContacts();
  } catch (const ContactsPermissionDeniedException&) {
    co_return false;
  }
  co_return true;
}

std::optional<std::string> NativePluginsManager::GetNetworkCountryCode() {
  return NoneIfEmpty(Plugins::Current().locale->GetNetworkCountryIso());
}
Task<std::optional<std::string>> NativePluginsManager::StoreCountryCodeAsync() {
  co_return NoneIfEmpty(co_await Plugins::Current().locale->GetGooglePlayCountryCode());
}
std::optional<std::string> NativePluginsManager::GetUserTimezoneName() {
  return NoneIfEmpty(Plugins::Current().locale->GetTimezoneName());
}
int NativePluginsManager::GetUserTimezoneOffsetInHours() {
  return Plugins::Current().locale->GetTimezoneOffsetInHours();
}

bool NativePluginsManager::IsNetworkReachable() {
  // TracksNetworkReachability is false for this class, so callers must ask that first; a call that
  // gets here is a mistake in the caller.
  throw Error("Attempted to check if network is reachable when network reachability is not being tracked.");
}

Task<bool> NativePluginsManager::OpenNativeLink(const SocialMediaUrl& url) {
  co_return Plugins::Current().installedApps->OpenIntentForLink(url.BrowserUrl, url.AndroidAppPackageName);
}
Task<> NativePluginsManager::OpenNotificationSettings() {
  Plugins::Current().appSettings->OpenPushNotificationSettings();
  co_return;
}
void NativePluginsManager::SetUpSystemBars() { Plugins::Current().window->SetUpSystemBars(); }

}  // namespace Vaziza
