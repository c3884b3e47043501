#pragma once
#include "net/Changes.h"

namespace Vaziza {

class AsyncContext;

class PrivacySettings {
 public:
  explicit PrivacySettings(const fbs::user::PrivacySettings* settings);  // throws if anything is missing

  const bool ContactSyncEnabled;  // the phone book is uploaded whenever it changes
  const bool ContactSyncHasData;  // the servers have it
  const bool FriendsCanFindMe;
  friend bool operator==(const PrivacySettings&, const PrivacySettings&) = default;
};

struct UploadContactsResponse {
  int ContactsCount = 0;  // that were uploaded
  int ConnectionsCount = 0, FollowedConnectionsCount = 0;  // users among them
};

// Whether the user lets others find them, and their phone book be compared with other users. Each change of what the
// servers know is told with UserPrivacyUpdated.
class UserPrivacyManager final : public ModuleOf<UserPrivacyManager> {
 public:
  Task<Ref<const PrivacySettings>> GetPrivacySettings();
  const Ref<const PrivacySettings>& KnownSettings() const { return _privacySettings; }  // none before that
  // None if this device has no phone book. May fail with ContactsPermissionDeniedException.
  Task<std::optional<UploadContactsResponse>> UploadContactsAsync();
  Task<> DeleteContactsAsync();
  Task<> DisableContactSyncAsync();
  Task<> UpdateFriendsCanFindMe(bool friendsCanFindMe);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;

 private:
  Task<> RequestPrivacySettings();
  template <class T>
  Task<T> OrLook(Task<T> change);  // if it gets no answer
  Task<> Update(fbs::networking::socket::user::PrivacySettingsField field, bool friendsCanFindMe);
  Task<std::optional<UploadContactsResponse>> Upload();
  Task<> UploadAgain();
  void Store(const fbs::user::PrivacySettings* settings);

  Ref<const PrivacySettings> _privacySettings;
  Ref<AsyncContext> _updateContext;
  Changes _changes;
};

}  // namespace Vaziza
