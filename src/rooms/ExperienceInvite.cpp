/*
 * Builds a shared, read-only invite from its wire table; the values go in by position, so they
 * must follow the order of the struct's fields.
 */
#include "rooms/ExperienceInvite.h"

#include "net/WireRead.h"

namespace Vaziza {

Ref<const ExperienceInvite> ExperienceInvite::Read(const fbs::room::ExperienceInvite& invite) {
  return std::make_shared<ExperienceInvite>(
      ExperienceInvite{flatbuffers::GetString(invite.invite_id()), UserStatus::Read(Needed(invite.invited_by())),
                       invite.is_inviter_present(), RoomAddress::Read(Needed(invite.address()))});
}

}  // namespace Vaziza
