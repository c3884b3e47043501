#pragma once
#include "social/User.h"

namespace Vaziza {

// A user as the local one stands to them.
struct UserStatus {
  Ref<Vaziza::User> User;
  Ref<const RoomAddress> ActiveRoomAddress{};  // where they are; may be none
  bool IsFollower = false, IsFollowedByMe = false, IsBlocked = false;
  bool IsWaitingForRequest = false;  // they have not answered the local user's yet
  UserFollowState FollowState = UserFollowState::None;

  static UserStatus Read(const fbs::user::UserStatus& status);
};

}  // namespace Vaziza
