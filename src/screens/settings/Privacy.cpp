#include "screens/settings/Privacy.h"

#include "analytics/AccountEvents.h"
#include "analytics/IAnalyticsManager.h"
#include "commands/Account.h"
#include "commands/Main.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "core/signals/UserSignals.h"
#include "device/Platform.h"
#include "l10n/strings/screens/settings.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/people/UIUserListCell.h"
#include "screens/settings/AccountSettings.h"
#include "screens/settings/PhoneSettings.h"
#include "social/Contact.h"
#include "social/RegistrationStatus.h"
#include "social/User.h"
#include "social/UserFollower.h"
#include "social/UserLists.h"
#include "ui/LoadWhileThere.h"
#include "ui/lists/UIPullToRefresh.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPrivacySettings, UISettingsView)
VIEW_CLASS(UIContactsSync, UISettingsView)
VIEW_CLASS(UIContactsFindMe, UISettingsView)
VIEW_CLASS(UIBlockedUserList, UISettingsView)
VIEW_CLASS(UIBlockedUserCell, UIRecyclableCell)

void UIPrivacySettings::Bind() {
  OnPress("_syncContactsButton", [this] { Push(UIContactsSync::Instantiate("ContactSync")); });
  Opens<UIContactsFindMe>("_findMeButton");
  Opens<UIBlockedUserList>("_blockedAccounts");
  OnPress("_verifyAgeButton", [] { ScheduleCommand(RouteToVerifyAge()); });
  UpdateUI();
  LoadWhileThere(*this, "UIPrivacySettings.Load", [this]() -> Task<> {
    _settings = co_await Module::Get<UserPrivacyManager>().GetPrivacySettings();
    if (auto* account = Module::TryGet<IUserAccountStatusManager>()) {
      _accountStatus = (co_await account->LoadStatusAsync()).value_or(UserAccountStatus());
    }
    if (!IsDisposed()) UpdateUI();
  });
}

void UIPrivacySettings::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  if (const auto& known = Module::Get<UserPrivacyManager>().KnownSettings()) {  // the pages above change them
    _settings = known;
    UpdateUI();
  }
  ListenWhileDisplayed<Signals::UserPrivacyUpdated>([this](auto& signal) {
    _settings = signal.Privacy;
    UpdateUI();
  });
  ListenWhileDisplayed<Signals::UserAccountStatusUpdated>([this](auto& signal) {
    _accountStatus = signal.Status;
    UpdateUI();
  });
}

void UIPrivacySettings::UpdateUI() {
  auto show = [](bool isOn) { return isOn ? std::string(Strings::on) : ""; };
  // What came from a telephone can be taken back here, too.
  const bool hasContacts = _settings && (_settings->ContactSyncEnabled || _settings->ContactSyncHasData);
  _syncContactsButton->SetDisplay(Platform::Current().HasPhoneBook || hasContacts);
  _syncContactsButton->SetValue(show(_settings && _settings->ContactSyncEnabled));
  _findMeButton->SetValue(show(_settings && _settings->FriendsCanFindMe));
  _verifyAgeButton->SetDisplay(!_accountStatus.VerifyAgeCompleted);
}

// --- The phone book

void ContactsPage::OnDisplayBegin() {
  UISettingsView::OnDisplayBegin();
  if (const auto& known = Module::Get<UserPrivacyManager>().KnownSettings()) _settings = known;
  ListenWhileDisplayed<Signals::UserPrivacyUpdated>([this](auto& signal) {
    _settings = signal.Privacy;
    UpdateUI();
  });
  UpdateUI();
  if (_settings) return;
  LoadWhileThere(*this, "ContactsPage.Load", [this]() -> Task<> {
    _settings = co_await Module::Get<UserPrivacyManager>().GetPrivacySettings();
    if (!IsDisposed()) UpdateUI();
  });
}

void ContactsPage::Do(LocalizedString confirmation, std::function<Task<bool>()> action) {
  RunAsync([this, action = std::move(action), confirmation](Ref<AsyncContext>) -> Task<> {
    if (!co_await action()) co_return;
    ScheduleCommand(ShowConfirmationToast{confirmation});
    GoBack();
  });
}

void ContactsPage::WithPhoneNumber(std::string source, LocalizedString description, std::function<void()> action) {
  const auto registration = Registration();
  if (registration && !registration->PhoneNumber.value_or("").empty()) return action();
  Push(LinkPhoneNumber(std::move(source), description, [this, action = std::move(action)](bool isLinked) {
    NavigationController()->PopTo<ContactsPage>();
    if (isLinked) action();
  }));
}

ContactsUpload::ContactsUpload(std::string source)
    : _tracker("ScreenShown", [this, source = std::move(source)](std::optional<std::string> lastStep) {
        const auto counts = _answer.value_or(UploadContactsResponse());
        Analytics::Log(Analytics::SyncedContacts{source, lastStep, !lastStep, counts.ContactsCount,
                                                 counts.ConnectionsCount, counts.FollowedConnectionsCount});
      }) {}

Task<bool> ContactsUpload::RunAsync() {
  try {
    _answer = co_await Module::Get<UserPrivacyManager>().UploadContactsAsync();
  } catch (const ContactsPermissionDeniedException&) {
    _tracker.SetStep("PermissionDenied");
    _tracker.Cancel();
    ScheduleCommand(OpenGrantContactsPermissionPopup());
    co_return false;
  }
  if (_answer) _tracker.Finish();
  else Notify(Toast::Error(Strings::unknown_error));
  co_return _answer.has_value();
}

Ref<UIContactsSync> UIContactsSync::Instantiate(std::string source) {
  auto page = UIView::Instantiate<UIContactsSync>();
  page->_upload = std::make_shared<ContactsUpload>(std::move(source));
  return page;
}

void UIContactsSync::Bind() {
  NavigationItem().SetTitle(Strings::contacts_sync_title);
  BindPress(*_enableSyncing, [this] {
    WithPhoneNumber("ContactSync", Strings::we_need_phone_number_for_contacts,
                    [this] { Do(Strings::phone_contacts_synced, [upload = _upload] { return upload->RunAsync(); }); });
  });
  BindPress(*_disableSyncing, [this] {
    Ask(Strings::disable_contacts_syncing, Strings::disable_contacts_syncing_desc, Strings::disable,
        Strings::disabled_contacts_syncing, &UserPrivacyManager::DisableContactSyncAsync);
  });
  BindPress(*_removeSyncedContacts, [this] {
    Ask(Strings::remove_contacts, Strings::remove_synced_contacts_desc, Strings::remove_synced_contacts,
        Strings::removed_synced_contacts, &UserPrivacyManager::DeleteContactsAsync);
  });
}

void UIContactsSync::UpdateUI() {
  const bool isOn = _settings && _settings->ContactSyncEnabled, hasPhoneBook = Platform::Current().HasPhoneBook;
  _description->SetText(isOn           ? Strings::contacts_sync_disable_desc
                        : hasPhoneBook ? Strings::contacts_sync_enable_desc
                                       : Strings::remove_synced_contacts_desc);
  _enableSyncing->SetDisplay(!isOn && hasPhoneBook);
  _disableSyncing->SetDisplay(isOn);
  _removeSyncedContacts->SetDisplay(_settings && _settings->ContactSyncHasData);
}

void UIContactsSync::Ask(LocalizedString title, LocalizedString text, LocalizedString button,
                         LocalizedString confirmation, Task<> (UserPrivacyManager::*action)()) {
  Do(confirmation, [=]() -> Task<bool> {
    const bool isSure = co_await UIGenericMenu::Confirm(
        {.Title = title,
         .Icon = UIGenericMenu::IconType::Destructive,
         .Content = Engine::Make<UILabel>(text),
         .Buttons = {{.Type = UIGenericMenu::ButtonType::Destructive, .Text = button},
                     UIGenericMenu::Button::Cancel()}});
    if (isSure) co_await (Module::Get<UserPrivacyManager>().*action)();
    co_return isSure;
  });
}

void UIContactsFindMe::Bind() {
  NavigationItem().SetTitle(Strings::contacts_find_me_title);
  BindPress(*_enableFindMe, [this] {
    WithPhoneNumber("FindMe", Strings::we_need_phone_number_for_contacts, [this] { Enable(); });
  });
  BindPress(*_disableFindMe, [this] {
    Do(Strings::phone_contacts_can_not_find_you, []() -> Task<bool> {
      co_await Module::Get<UserPrivacyManager>().UpdateFriendsCanFindMe(false);
      co_return true;
    });
  });
}

void UIContactsFindMe::UpdateUI() {
  const bool isOn = _settings && _settings->FriendsCanFindMe;
  _description->SetText(isOn ? Strings::contacts_find_me_disable_desc : Strings::contacts_find_me_enable_desc);
  _enableFindMe->SetDisplay(!isOn);
  _disableFindMe->SetDisplay(isOn);
}

void UIContactsFindMe::Enable() {
  const bool uploads = Platform::Current().HasPhoneBook && _settings && !_settings->ContactSyncEnabled;
  Do(Strings::phone_contacts_can_find_you, [uploads]() -> Task<bool> {
    if (uploads && !co_await ContactsUpload("FindMe").RunAsync()) co_return false;
    co_await Module::Get<UserPrivacyManager>().UpdateFriendsCanFindMe(true);
    if (uploads) ScheduleCommand(ShowConfirmationToast{Strings::phone_contacts_synced});
    co_return true;
  });
}

// --- Blocked people

namespace {

class BlockedPeople final : public UICollectionSkeletonAsyncProvider<Ref<User>> {
 public:
  BlockedPeople() : _listening(Signal::AddListener<Signals::UserBlocked>([this](auto& signal) { TakeIn(signal); })) {}

 private:
  Task<Result> FetchPageAsync(PageRequest page) override {
    auto blocked = co_await GetBlockedUsers(page.Last ? std::optional(page.Last->Id) : std::nullopt);
    for (auto& user : blocked.Users) _unblocked.erase(user->Id);  // blocked again elsewhere
    co_return PrefetchResult(std::move(blocked.Users), blocked.LastUserId.has_value());
  }
  std::string IdOf(const Ref<User>& user) const override { return user->Id; }
  Ref<UIView> AsyncCellForIndex(int) override { return UIView::Instantiate<UIBlockedUserCell>(); }
  void Bind(UIView& cell, int index) override {
    const auto& user = Items()[index];
    static_cast<UIBlockedUserCell&>(cell).Show(user, !_unblocked.contains(user->Id), [this, user] { Toggle(user); });
  }
  Ref<UIView> SkeletonCell() override { return UIView::Instantiate<UIUserSkeletonCell>(); }
  int NumberOfSkeletonCells() override { return 8; }
  Ref<UIView> EmptyCell() override { return UIEmptyState::Instantiate(Strings::blocked_users_empty); }

  void Toggle(const Ref<User>& user) {
    Async::Run([user, block = _unblocked.contains(user->Id)]() -> Task<> {
      co_await Module::Get<UserFollower>().BlockUserAsync(user->Id, block);  // a signal tells
    });
  }
  void TakeIn(const Signals::UserBlocked& signal) {
    if (!signal.User || !signal.Blocker || !signal.Blocker->IsLocal()) return;
    if (signal.Blocked) _unblocked.erase(signal.User->Id);
    else _unblocked.insert(signal.User->Id);
    const int index = IndexOf(signal.User->Id);
    if (index >= 0) RebuildCell(index);
  }

  const Connection _listening;
  std::set<std::string> _unblocked;
};

}  // namespace

void UIBlockedUserList::Bind() {
  NavigationItem().SetTitle(Strings::blocked_users);
  auto people = std::make_shared<BlockedPeople>();
  _pullToRefresh->RefreshWith(people);
  _cells->SetProvider(std::move(people));
}

void UIBlockedUserCell::Show(const Ref<User>& user, bool isBlocked, std::function<void()> onPressed) {
  _thumbnail->Load(user, isBlocked ? fbs::geometry::IsoDirection::BackRight : fbs::geometry::IsoDirection::FrontRight);
  _name->SetEmojiPrelocalizedText(user->Name);
  _buttonLabel->SetText(isBlocked ? Strings::unblock : Strings::block);
  _button->EnableInClassList("block-button", !isBlocked);
  BindPress(*_button, std::move(onPressed));
  BindPress(*this, [user] { ScheduleCommand(PushUserProfileToCurrentNavigationStack{user}); },
            {.effect = PressEffect::Highlight});
}

}  // namespace Vaziza::UI
