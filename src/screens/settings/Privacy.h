#pragma once
#include "analytics/FlowTracker.h"
#include "screens/settings/UISettingsView.h"
#include "social/IUserAccountStatusManager.h"
#include "social/UserPrivacyManager.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {
class User;
}  // namespace Vaziza

// By whom one is found, and by whom never again.
namespace Vaziza::UI {

class UIPullToRefresh;

class UIPrivacySettings final : public UISettingsView {
  VIEW(UIPrivacySettings)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void UpdateUI();

  BIND(UISettingButton, _syncContactsButton);
  BIND(UISettingButton, _findMeButton);
  BIND(UISettingButton, _verifyAgeButton);
  Ref<const PrivacySettings> _settings;
  UserAccountStatus _accountStatus;
};

// The way of the phone book to the servers, as analytics see it: at its end the latest, they hear how far it came.
class ContactsUpload {
 public:
  explicit ContactsUpload(std::string source);
  Task<bool> RunAsync();  // false if the system does not let us

 private:
  std::optional<UploadContactsResponse> _answer;
  Analytics::FlowTracker _tracker;
};

// A decision about the phone book. What is decided leaves the page.
class ContactsPage : public UISettingsView {
 protected:
  void OnDisplayBegin() override;
  virtual void UpdateUI() = 0;

  void Do(LocalizedString confirmation, std::function<Task<bool>()> action);  // false: the page stays
  // At once, or after one has been connected.
  void WithPhoneNumber(std::string source, LocalizedString description, std::function<void()> action);

  Ref<const PrivacySettings> _settings;  // none before they have come
};

class UIContactsSync final : public ContactsPage {
  VIEW(UIContactsSync)

 public:
  static Ref<UIContactsSync> Instantiate(std::string source);

 protected:
  void Bind() override;

 private:
  void UpdateUI() override;
  void Ask(LocalizedString title, LocalizedString text, LocalizedString button, LocalizedString confirmation,
           Task<> (UserPrivacyManager::*action)());

  BIND(UILabel, _description);
  BIND(UIButton, _enableSyncing);
  BIND(UIButton, _disableSyncing);
  BIND(UIButton, _removeSyncedContacts);
  std::shared_ptr<ContactsUpload> _upload;
};

class UIContactsFindMe final : public ContactsPage {
  VIEW(UIContactsFindMe)

 protected:
  void Bind() override;

 private:
  void UpdateUI() override;
  void Enable();

  BIND(UILabel, _description);
  BIND(UIButton, _enableFindMe);
  BIND(UIButton, _disableFindMe);
};

// Whom the user has blocked. Who is unblocked stays in the list, for those who change their minds.
class UIBlockedUserList final : public UISettingsView {
  VIEW(UIBlockedUserList)

 protected:
  void Bind() override;

 private:
  BIND(UICollectionCells, _cells);
  BIND(UIPullToRefresh, _pullToRefresh);
};

class UIBlockedUserCell final : public UIRecyclableCell {
  VIEW(UIBlockedUserCell)

 public:
  void Show(const Ref<User>& user, bool isBlocked, std::function<void()> onPressed);

 private:
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _name);
  BIND(UIButton, _button);
  BIND(UILabel, _buttonLabel);
};

}  // namespace Vaziza::UI
