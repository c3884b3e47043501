#pragma once
#include "core/signals/Types.h"

namespace Vaziza {

class Crew;
class Outfit;
class ProfileBackground;

enum class UserFollowState { None, Follower, Following, Blocked, Requested, Friends };

// Anybody whom the user may meet. There is one object for each of them, which everybody shares: compare them by
// identity. UserUpdated tells of changes.
class User {
 public:
  User(std::string id, std::string name) : Id(std::move(id)), Name(std::move(name)) {}
  User(const User&) = delete;

  const std::string Id;
  std::string Name, DisplayName;
  fbs::user::Gender Gender = fbs::user::Gender::Unknown;
  fbs::user::UserBadge Badge = fbs::user::UserBadge::NONE;
  fbs::user::Privilege Privilege = fbs::user::Privilege::NotRegistered;
  Ref<const Vaziza::Outfit> Outfit;
  Ref<const Vaziza::ProfileBackground> ProfileBackground;
  Clock::Utc LastActive{};
  bool HideOnlineStatus = false, IsAgeVerifiedAbove18 = false, IsSubscriber = false, IsBot = false;
  bool IsBlocked = false;                                              // by the local user
  bool IsModerator = false, IsSilenced = false, IsSpectator = false;  // in the present room
  Ref<Vaziza::Crew> Crew;  // of the local user alone, as the rank
  fbs::crew::CrewRank CrewRank = fbs::crew::CrewRank::NONE;

  std::string Handle() const { return "@" + Name; }
  bool IsNPC() const { return Badge == fbs::user::UserBadge::NPC; }
  bool IsAdmin() const { return Privilege == fbs::user::Privilege::Admin; }
  bool IsStaff() const {
    using enum fbs::user::UserBadge;
    return Badge == StaffCommunityManager || Badge == StaffDeveloper || Badge == StaffArtist;
  }
  bool HasModPrivilege() const { return Privilege > fbs::user::Privilege::Official; }
  bool IsActive() const {  // was a moment ago, as far as others may know
    return !HideOnlineStatus && Clock::Current().UtcNow() - LastActive < std::chrono::seconds(180);
  }
};

// A user as the local one stands to them.
struct UserStatus {
  Ref<Vaziza::User> User;
  Ref<const RoomAddress> ActiveRoomAddress{};  // where they are; may be none
  bool IsFollower = false, IsFollowedByMe = false, IsBlocked = false;
  bool IsWaitingForRequest = false;  // they have not answered the local user's yet
  UserFollowState FollowState = UserFollowState::None;
};

struct MiniProfile {
  std::optional<Vaziza::UserStatus> UserStatus;
  std::string Bio{}, BioLanguage{};
  Ref<Vaziza::Crew> Crew{};
  bool HideSubscriptionStatus = false;
};

}  // namespace Vaziza
