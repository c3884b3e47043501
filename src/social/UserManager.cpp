/*
 * Keeps what the app knows about the signed-in user: the local User, the home room's address, the
 * registration status and whether they are an adult. Most of it arrives with the session's
 * metadata, and later signals and server messages correct single parts. When the user leaves, or
 * the stored user id changes, ForgetSoon puts off the clearing; metadata for another user clears
 * at once, before the new values are set. The remaining methods ask the servers for profiles,
 * users and experience invites.
 */
#include "social/UserManager.h"

#include "core/Async.h"
#include "core/CrashManager.h"
#include "core/signals/UserSignals.h"
#include "device/Settings.h"
#include "items/AskServer.h"
#include "net/Session.h"
#include "net/WireRead.h"
#include "rooms/ExperienceInvite.h"
#include "social/Crew.h"
#include "social/NativeVerifyAgeOpener.h"
#include "social/RegistrationStatus.h"
#include "social/UserProfile.h"

namespace Vaziza {

MODULE_CLASS(UserManager)

namespace room = fbs::networking::socket::room;
namespace user = fbs::networking::socket::user;

Task<> UserManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionMetadata>([this](auto& metadata) {
    try {
      OnSessionMetadata(metadata);
    } catch (const WireError&) {
      Module::Get<Session>().Disconnect(std::current_exception());  // a session of nobody
    }
  });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    // A session that ends without the user leaving keeps everything, so a new session of the same
    // user carries on with the users already known.
    if (end.UserLeft()) ForgetSoon();
  });
  ListenWhileLoaded<Signals::SynchronizedSettingValueChanged>([this](auto& setting) {
    // Being set to the id of the current local user is no change of account and is ignored.
    if (setting.Key == Settings::GetUserIdKey() && User::Local() && User::Local()->Id != setting.Value) ForgetSoon();
  });
  ListenWhileLoaded<ServerMessage<user::EmailVerifiedEvent>>([this](auto& message) {
    // The event counts only if it names the address held now; one about an earlier address, or one
    // that comes before any status, is dropped.
    if (!_registrationStatus || _registrationStatus->Email != OptionalText(message.Content->verified_email())) return;
    _registrationStatus->IsEmailVerified = true;
    Signal::Dispatch(Signals::RegistrationStatusUpdated{_registrationStatus});
  });
  ListenWhileLoaded<ServerMessage<user::AgeVerificationChangedEvent>>([this](auto& message) {
    const bool isVerified = message.Content->is_age_verified_above_18();
    // A false leaves _isAdult alone, since that can also come from the session's metadata. The
    // mark on the local user follows the event either way.
    if (isVerified) _isAdult = true;
    if (const auto local = User::Local()) local->SetIsAgeVerifiedAbove18(isVerified);
    NativeVerifyAgeOpener::HearFromServers(isVerified);
  });
  ListenWhileLoaded<ServerMessage<user::UserBlockedEvent>>([this](auto& message) { OnUserBlocked(*message.Content); });
  ListenWhileLoaded<Signals::HomeRoomChanged>([this](auto& home) { _homeRoomAddress = home.NewHomeAddress; });
  co_return;
}

// Screens and rooms that close because of it still need to know whose they are.
void UserManager::ForgetSoon() {
  // Leaving can be noticed twice, by the session's end and by the changed setting; one pending run
  // is enough for both.
  if (_forgetting) return;
  _forgetting = Async::Run([this]() -> Task<> {
    Forget();
    co_return;
  });
}

void UserManager::Forget() {
  // Forget may also be called directly while a delayed run is pending. Left alone, that run would
  // later wipe the user who has just signed in.
  AsyncContext::Cancel(_forgetting);
  User::ForgetAll();
  _homeRoomAddress = nullptr;
  _isAdult = false;
  _registrationStatus = nullptr;
}

void UserManager::OnSessionMetadata(const Signals::SessionMetadata& metadata) {
  const auto& record = Needed(metadata.User->local_user());
  // A pending ForgetSoon counts as a sign-out even if the id is the same, so somebody who leaves
  // and comes back starts afresh. The same id without one is a mere reconnect and keeps the known
  // users. This has to come before the lines below, as Forget would clear what they set.
  if (_forgetting || !User::Local() || User::Local()->Id != flatbuffers::GetString(record.id())) Forget();
  _isAdult = metadata.User->is_adult();
  User::SetLocal(User::Get(record));
  const auto local = User::Local();
  local->UpdateCrewRank(metadata.Crew->rank());
  local->UpdateCrew(Crew::Read(metadata.Crew->crew()));
  if (const auto* status = metadata.User->registration_status()) {
    UpdateRegistrationStatus(*status);
  } else {  // nobody has said how else one could sign in
    WireBuilder builder;
    const auto none = fbs::user::CreateRegistrationStatus(builder);
    // A table without fields reads as defaults, so it can take the same path as a real status and
    // listeners get their signal in both cases. The buffer lives until the end of this statement,
    // which covers the call.
    UpdateRegistrationStatus(*ReadBuffer<fbs::user::RegistrationStatus>(std::move(builder).Finish(none)));
  }
  auto* home = metadata.Room->home_room_address();
  // Without an address from the servers the home is derived from the user's id, so
  // _homeRoomAddress is set after any metadata that was read to the end.
  _homeRoomAddress = std::make_shared<RoomAddress>(home ? RoomAddress::Read(*home) : RoomAddress::OfHome(local->Id));
  CrashManager::SetMetaData("userId", local->Id);
}

void UserManager::UpdateRegistrationStatus(const fbs::user::RegistrationStatus& status) {
  // A new object takes the place of the old one here, whereas the event for a verified email
  // changes the object that is held.
  _registrationStatus = std::make_shared<Vaziza::RegistrationStatus>(status);
  Signal::Dispatch(Signals::RegistrationStatusUpdated{_registrationStatus});
}

// Deals with blocks made by others; UserFollower::BlockUserAsync dispatches those of the local
// user. Unblocking sends UserBlocked but does not bring back the earlier FollowState.
void UserManager::OnUserBlocked(const user::UserBlockedEvent& blocked) {
  auto find = [](const fbs::user::Profile& profile) { return User::Get(Needed(Needed(profile.user_status()).user())); };
  if (!blocked.blocker()) return;
  const auto blocker = find(*blocked.blocker());
  if (blocker->IsLocal()) return;  // heard of it when the request was answered
  if (blocked.block()) {  // nobody follows whom they can't see
    blocker->FollowState = UserFollowState::None;
    Signal::Dispatch(Signals::UserProfileFollowStateUpdated{blocker, UserFollowState::None});
  }
  Signal::Dispatch(Signals::UserBlocked{.Blocker = blocker,
                                        .User = blocked.blocked() ? find(*blocked.blocked()) : User::Local(),
                                        .Blocked = blocked.block()});
}

// Callers give either the id or the name and leave the other as nullopt.
Task<Ref<const UserProfile>> UserManager::GetProfile(std::optional<std::string> userId,
                                                     std::optional<std::string> username) {
  WireBuilder builder;
  const auto id = builder.Text(userId), name = builder.Text(username);
  auto request = user::CreateGetUserProfileRequest(builder, id, name);
  auto answer = co_await AskServer<user::GetUserProfileResponse>(std::move(builder), request);
  auto profile = UserProfile::Read(Needed(answer->profile()));
  auto& user = *profile->UserStatus.User;
  // Reading one's own profile can turn _isAdult on but never off.
  if (user.IsLocal() && user.IsAgeVerifiedAbove18) _isAdult = true;
  co_return profile;
}

Task<Ref<const UserProfile>> UserManager::GetUserProfileAsync(std::string userId) {
  return GetProfile(std::move(userId), std::nullopt);
}

Task<Ref<const UserProfile>> UserManager::GetUserProfileByNameAsync(std::string username) {
  return GetProfile(std::nullopt, std::move(username));
}

Task<Ref<User>> UserManager::GetUserByNameAsync(std::string username) {
  // A user already known by that name is returned without a request; otherwise a whole profile is
  // fetched for the sake of its user.
  if (auto known = User::FindByName(username)) co_return known;
  co_return (co_await GetUserProfileByNameAsync(std::move(username)))->UserStatus.User;
}

Task<Ref<const MiniProfile>> UserManager::GetMiniProfileAsync(std::string userId) {
  WireBuilder builder;
  auto request = user::CreateGetMiniProfileRequest(builder, builder.Text(userId));
  co_return MiniProfile::Read(*co_await AskServer<user::GetMiniProfileResponse>(std::move(builder), request));
}

Task<std::vector<Ref<User>>> UserManager::GetBatchUsers(std::vector<std::string> userIds) {
  WireBuilder builder;
  auto request = user::CreateGetBatchUsersRequest(builder, builder->CreateVectorOfStrings(userIds));
  co_return User::GetAll((co_await AskServer<user::GetBatchUsersResponse>(std::move(builder), request))->users());
}

Task<std::string> UserManager::CreateExperienceInvite(RoomAddress address) {
  WireBuilder builder;
  // The address is written while the arguments are evaluated, thus before the request's own table
  // begins; FlatBuffers does not allow one table to be built inside another.
  auto request = room::CreateCreateExperienceInviteRequest(builder, address.Serialize(builder));
  auto answer = co_await AskServer<room::CreateExperienceInviteResponse>(std::move(builder), request);
  co_return flatbuffers::GetString(answer->invite_id());
}

Task<Ref<const ExperienceInvite>> UserManager::GetExperienceInvite(std::string inviteId) {
  WireBuilder builder;
  auto request = room::CreateGetExperienceInviteRequest(builder, builder.Text(inviteId));
  auto answer = co_await AskServer<room::GetExperienceInviteResponse>(std::move(builder), request);
  // An answer without an invite gives null instead of an error, so callers have to check for it.
  co_return answer->invite() ? ExperienceInvite::Read(*answer->invite()) : nullptr;
}

}  // namespace Vaziza
