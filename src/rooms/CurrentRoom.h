#pragma once
#include "core/signals/Types.h"

// Users in the room in which the local user is. Scene objects come as plain pointers: none where there is no room, or
// where that user is not in it.
namespace Vaziza {

VirtualWorld::IPlayer* TryGetPlayer(const User& user);
VirtualWorld::Avatar2D* TryGetAvatar(const User& user);  // none in a three-dimensional world, too
bool CanModerate(const User& user, const VirtualWorld::Room* room);

}  // namespace Vaziza
