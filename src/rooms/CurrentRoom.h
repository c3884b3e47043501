#pragma once
#include "base/Connection.h"
#include "core/signals/Types.h"
#include "social/UserNameBadge.h"

// Users in the room in which the local user is. Scene objects come as plain pointers: none where there is no room, or
// where that user is not in it.
namespace Vaziza {

VirtualWorld::IPlayer* TryGetPlayer(const User& user);
template <class A = VirtualWorld::Avatar2D>
A* TryGetAvatar(const User& user) {  // none in a three-dimensional world, too
  return dynamic_cast<A*>(TryGetPlayer(user));
}
bool CanModerate(const User& user, const VirtualWorld::Room* room);
bool IsInRoom(const RoomAddress& address);  // and doesn't only watch it
bool CanAccessEditor(const VirtualWorld::Room& room);  // to furnish it

// Calls back with the room that is loaded, if there is one, and from then on whenever it is another: none, when it goes.
[[nodiscard]] Connection FollowRoom(std::function<void(VirtualWorld::Room*)> changed);

// What is shown behind a name. Whoever owns a two-dimensional room, or moderates it, has a badge for that while they
// are in it.
UserNameBadge NameBadgeOf(const User& user);
UserNameBadge NonOwnerNameBadgeOf(const User& user, bool isModerator);  // for lists that show the owner elsewhere
UserNameBadge ProfileNameBadgeOf(const User& user, bool hideSubscriptionStatus);

}  // namespace Vaziza
