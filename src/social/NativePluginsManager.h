#pragma once
#include "device/INativePluginManager.h"
#include "social/InstalledApps.h"

namespace Vaziza {

// Asks the operating system on behalf of the client, and tells the client when the phone book changes.
class NativePluginsManager final : public ModuleOf<NativePluginsManager, INativePluginManager> {
 public:
  void OpenVerifyAgeFlow(std::string verifyAgeUrl) override;
  Task<std::vector<Inbox::Contact>> LoadContacts() override;
  Task<bool> IsContactsPermissionGranted() override;
  std::optional<std::string> GetNetworkCountryCode() override;
  Task<std::optional<std::string>> StoreCountryCodeAsync() override;
  std::optional<std::string> GetUserTimezoneName() override;
  int GetUserTimezoneOffsetInHours() override;
  bool TracksNetworkReachability() const override { return false; }
  bool IsNetworkReachable() override;
  bool IsGameCenterEnabled() override { return false; }
  bool IsGameCenterAuthenticated() override { return false; }
  Task<bool> OpenNativeLink(const SocialMediaUrl& url) override;
  Task<> OpenNotificationSettings() override;
  void SetUpSystemBars() override;
  static Vaziza::InstalledApps InstalledApps();

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  void ReportScreenshot() const;

  std::optional<std::string> _screenName, _previousScreenName;
};

namespace Signals {
struct NativeContactsUpdated {};  // the phone book has changed
}  // namespace Signals

}  // namespace Vaziza
