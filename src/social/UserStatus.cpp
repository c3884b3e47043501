/*
 * Reads how the local user and another stand to each other, and writes the resulting follow state
 * into the shared User as well as into the returned status.
 */
#include "social/UserStatus.h"

#include "net/WireRead.h"
#include "rooms/RoomAddress.h"

namespace Vaziza {

namespace {

UserFollowState ToFollowState(const fbs::user::UserStatus& status) {
  using enum UserFollowState;
  // The order decides when several flags are set: an open request hides a block, and a block hides
  // following. Follower and following together make Friends.
  if (status.waiting_on_request()) return Requested;
  if (status.is_blocked()) return Blocked;
  if (status.is_follower()) return status.is_following() ? Friends : Follower;
  return status.is_following() ? Following : None;
}

}  // namespace

UserStatus UserStatus::Read(const fbs::user::UserStatus& status) {
  auto* room = status.active_room();
  const auto user = User::Get(Needed(status.user()));
  user->FollowState = ToFollowState(status);
  return {.User = user,
          .ActiveRoomAddress = room ? std::make_shared<const RoomAddress>(RoomAddress::Read(*room)) : nullptr,
          .IsFollower = status.is_follower(),
          .IsFollowedByMe = status.is_following(),
          .IsBlocked = status.is_blocked(),
          .IsWaitingForRequest = status.waiting_on_request(),
          .FollowState = *user->FollowState};
}

}  // namespace Vaziza
