/*
 * Declares the module that answers questions about the signed-in user and fetches the profiles of
 * others. Lookups by id or by name are asynchronous, while facts about the local user are read at
 * once from members. Unload drops what is held by calling Forget.
 */
#pragma once
#include "core/OpenModule.h"
#include "core/signals/AppSignals.h"
#include "social/IExperienceInvites.h"
#include "social/ILocalUser.h"
#include "social/IUserManager.h"

namespace Vaziza {

class ISession;
class User;

// Knows who is signed in, and looks up everybody else.
class UserManager final : public OpenModuleOf<UserManager, IUserManager, ILocalUser, IExperienceInvites> {
 public:
  Task<Ref<const UserProfile>> GetUserProfileAsync(std::string userId) override;
  Task<Ref<const UserProfile>> GetUserProfileByNameAsync(std::string username);
  Task<Ref<User>> GetUserByNameAsync(std::string username);  // without a request, if somebody holds that user
  Task<Ref<const MiniProfile>> GetMiniProfileAsync(std::string userId) override;
  Task<std::vector<Ref<User>>> GetBatchUsers(std::vector<std::string> userIds);  // without those that nobody knows

  Task<std::string> CreateExperienceInvite(RoomAddress address) override;
  Task<Ref<const ExperienceInvite>> GetExperienceInvite(std::string inviteId) override;

  // Null until an address has been set, so callers check it before use.
  Ref<const RoomAddress> HomeRoomAddress() const override { return _homeRoomAddress; }
  bool IsAdult() const override { return _isAdult; }
  // The type is written with its namespace because inside this class the plain name means this
  // method.
  Ref<const Vaziza::RegistrationStatus> RegistrationStatus() const override { return _registrationStatus; }
  void UpdateRegistrationStatus(const fbs::user::RegistrationStatus& status);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { Forget(); }

 private:
  void OnSessionMetadata(const Signals::SessionMetadata& metadata);
  void OnUserBlocked(const fbs::networking::socket::user::UserBlockedEvent& blocked);
  // Serves a lookup by id as well as one by name, so either argument can be left empty.
  Task<Ref<const UserProfile>> GetProfile(std::optional<std::string> userId, std::optional<std::string> username);
  void ForgetSoon();
  void Forget();

  INJECT(ISession, _session);
  Ref<const RoomAddress> _homeRoomAddress;
  // Nobody counts as adult until something has said so.
  bool _isAdult = false;
  Ref<Vaziza::RegistrationStatus> _registrationStatus;
  Ref<AsyncContext> _forgetting;
};

}  // namespace Vaziza
