#pragma once

namespace Vaziza {

namespace Inbox {
struct Contact;
}
struct SocialMediaUrl;

// The services of the operating system that only some devices have.
class INativePluginManager {
 public:
  virtual ~INativePluginManager() = default;
  virtual void OpenVerifyAgeFlow(std::string verifyAgeUrl) = 0;
  virtual Task<std::vector<Inbox::Contact>> LoadContacts() = 0;
  virtual Task<bool> IsContactsPermissionGranted() = 0;
  virtual std::optional<std::string> GetNetworkCountryCode() = 0;
  virtual Task<std::optional<std::string>> StoreCountryCodeAsync() = 0;
  virtual std::optional<std::string> GetUserTimezoneName() = 0;
  virtual int GetUserTimezoneOffsetInHours() = 0;
  virtual bool TracksNetworkReachability() const = 0;
  virtual bool IsNetworkReachable() = 0;  // only if that is tracked
  virtual bool IsGameCenterEnabled() = 0;
  virtual bool IsGameCenterAuthenticated() = 0;
  virtual Task<bool> OpenNativeLink(const SocialMediaUrl& url) = 0;  // whether an installed app took it
  virtual Task<> OpenNotificationSettings() = 0;
  virtual void SetUpSystemBars() = 0;
};

}  // namespace Vaziza
