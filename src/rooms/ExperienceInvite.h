#pragma once
#include "rooms/RoomAddress.h"
#include "social/UserStatus.h"

namespace Vaziza {

// Somebody has asked the user to come to a room or world.
struct ExperienceInvite {
  std::string InviteId;
  UserStatus InvitedBy;
  bool IsInviterPresent = false;  // still there
  RoomAddress Address;

  static Ref<const ExperienceInvite> Read(const fbs::room::ExperienceInvite& invite);
};

}  // namespace Vaziza
