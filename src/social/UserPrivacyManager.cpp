/*
 * Keeps the last known privacy settings and sends the user's changes of them to the server. Each
 * answer passes through Store, which replaces the settings and tells listeners only if something
 * differs. Uploads, deletions and updates take turns under one key, so their answers are not
 * stored in a mixed order. A change in the phone book starts a background upload, which goes ahead
 * only while contact sync is on.
 */
#include "social/UserPrivacyManager.h"

#include "commands/Account.h"
#include "core/Async.h"
#include "core/signals/AppSignals.h"
#include "core/signals/UserSignals.h"
#include "net/ISession.h"
#include "net/LookAnew.h"
#include "social/Contact.h"
#include "social/NativePluginsManager.h"

namespace Vaziza {

MODULE_CLASS(UserPrivacyManager)

using namespace fbs::networking::socket::user;

namespace {

// Runs in the first member initializer, before the others use the same pointer. ContactSyncEnabled
// must therefore stay the first declared member, since members are initialized in the order of
// declaration; otherwise a missing table would be dereferenced before this can throw.
const fbs::user::PrivacySettings& Check(const fbs::user::PrivacySettings* settings) {
  if (!settings || !settings->contact_sync()) throw Error("the privacy settings are incomplete");
  return *settings;
}

ISession& TheSession() { return Module::Get<ISession>(); }

}  // namespace

PrivacySettings::PrivacySettings(const fbs::user::PrivacySettings* settings)
    : ContactSyncEnabled(Check(settings).contact_sync()->enabled()),
      ContactSyncHasData(settings->contact_sync()->has_data()),
      FriendsCanFindMe(settings->friends_can_find_me()) {}

Task<> UserPrivacyManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) {
    // A new session of the same user keeps the settings already known and asks for nothing.
    if (_privacySettings) return;
    Async::Run([this] { return InBackground("UserPrivacyManager.Load", RequestPrivacySettings()); });
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& signal) {
    if (signal.UserLeft()) _privacySettings = nullptr;
  });
  ListenWhileLoaded<Signals::NativeContactsUpdated>([this](auto&) {
    // A newer change of the phone book replaces the upload that an older one started.
    AsyncContext::Cancel(_updateContext);
    _updateContext = Async::Run([this] { return InBackground("UserPrivacyManager.UploadAgain", UploadAgain()); });
  });
  co_return;
}

void UserPrivacyManager::Unload() { AsyncContext::Cancel(_updateContext); }

void UserPrivacyManager::Store(const fbs::user::PrivacySettings* settings) {
  auto now = std::make_shared<PrivacySettings>(settings);
  // Compares the values, not the pointers, so an answer that repeats the known settings sends no
  // signal. The first settings to arrive are always told.
  if (_privacySettings && *_privacySettings == *now) return;
  _privacySettings = now;
  Signal::Dispatch(Signals::UserPrivacyUpdated{now});
}

Task<> UserPrivacyManager::RequestPrivacySettings() {
  WireBuilder builder;
  auto request = CreateGetPrivacySettingsRequest(builder);
  auto answer = co_await TheSession().Send<GetPrivacySettingsResponse>(std::move(builder), request);
  Store(answer->settings());
}

Task<Ref<const PrivacySettings>> UserPrivacyManager::GetPrivacySettings() {
  // The member is read again after the wait, and a session end may have cleared it by then, so the
  // result can be null.
  if (!_privacySettings) co_await RequestPrivacySettings();
  co_return _privacySettings;
}

template <class T>
Task<T> UserPrivacyManager::OrLook(Task<T> change) {
  // The look fetches the settings again, so that what is stored here matches the server even when
  // it is unclear whether the change arrived.
  return OrLookAnew(_changes, std::move(change), [this] { return RequestPrivacySettings(); });
}

// The whole phone book at once, as it is.
Task<std::optional<UploadContactsResponse>> UserPrivacyManager::UploadContactsAsync() {
  return _changes.InTurn("settings", [this] { return Upload(); });
}

Task<std::optional<UploadContactsResponse>> UserPrivacyManager::Upload() {
  auto* plugins = Module::TryGet<INativePluginManager>();
  if (!plugins) co_return std::nullopt;
  auto contacts = co_await plugins->LoadContacts();
  WireBuilder builder;
  std::vector<flatbuffers::Offset<fbs::user::Contact>> written;
  for (auto& contact : contacts) {
    // FlatBuffers does not allow nested building: the strings and the list of numbers must be
    // finished before the contact that refers to them, and the contacts before the request.
    written.push_back(fbs::user::CreateContact(builder, builder.Text(contact.Identifier), builder.Text(contact.Name),
                                               builder->CreateVectorOfStrings(contact.PhoneNumbers)));
  }
  auto request = CreateUpdateContactsRequest(builder, builder->CreateVector(written));
  auto answer = co_await OrLook(TheSession().Send<UpdateContactsResponse>(std::move(builder), request));
  Store(answer->privacy());
  // The first count is that of the contacts read on this device; the other two come from the
  // server.
  co_return UploadContactsResponse{static_cast<int>(contacts.size()), static_cast<int>(answer->contacts_count()),
                                   static_cast<int>(answer->followed_contacts_count())};
}

Task<> UserPrivacyManager::DeleteContactsAsync() {
  return _changes.InTurn("settings", [this]() -> Task<> {
    WireBuilder builder;
    auto request = CreateDeleteContactsRequest(builder);
    auto answer = co_await OrLook(TheSession().Send<DeleteContactsResponse>(std::move(builder), request));
    Store(answer->privacy());
  });
}

Task<> UserPrivacyManager::DisableContactSyncAsync() { return Update(PrivacySettingsField::ContactSyncEnabled, false); }
Task<> UserPrivacyManager::UpdateFriendsCanFindMe(bool friendsCanFindMe) {
  return Update(PrivacySettingsField::FriendsCanFindMe, friendsCanFindMe);
}

Task<> UserPrivacyManager::Update(PrivacySettingsField field, bool friendsCanFindMe) {
  return _changes.InTurn("settings", [=, this]() -> Task<> {
    WireBuilder builder;
    // Names the one setting that is meant, because the request carries both values each time.
    // UpdateFriendsCanFindMe(true) lists FriendsCanFindMe and sends false and true.
    auto fields = builder->CreateVector(std::vector{field});
    auto request = CreateUpdatePrivacySettingsRequest(builder, fields, false, friendsCanFindMe);
    auto answer = co_await OrLook(TheSession().Send<UpdatePrivacySettingsResponse>(std::move(builder), request));
    Store(answer->privacy());
  });
}

Task<> UserPrivacyManager::UploadAgain() {
  auto settings = co_await Async::Wait(GetPrivacySettings());
  // Settings can be null if the user left during the wait, and without consent to contact sync
  // nothing may be uploaded.
  if (!settings || !settings->ContactSyncEnabled) co_return;
  try {
    co_await Async::Wait(UploadContactsAsync());
  } catch (const ContactsPermissionDeniedException&) {
    // Only a denied permission is handled here, by asking the user for it; other failures go on to
    // InBackground.
    ScheduleCommand(OpenGrantContactsPermissionPopup());
  }
}

}  // namespace Vaziza
