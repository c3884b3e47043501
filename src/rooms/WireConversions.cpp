/*
 * Translates positions and user statuses between engine types and wire types. Positions are
 * written through the caller's builder. ToUserStatusType throws on a value it does not know, while
 * the other status conversions fall back to None.
 */
#include "rooms/WireConversions.h"

#include "net/WireBuilder.h"

namespace Vaziza {

using fbs::room::indicator::UserStatusType;
using VirtualWorld::PlayerStatus;

flatbuffers::Offset<fbs::geometry::Vec3> ToVec3(Vector3 vector, WireBuilder& builder) {
  return fbs::geometry::CreateVec3(builder, vector.x, vector.y, vector.z);
}

UserStatusType ToUserStatusType(PlayerStatus status) {
  switch (status) {
    case PlayerStatus::None: return UserStatusType::Unknown;
    case PlayerStatus::Typing: return UserStatusType::Typing;
    case PlayerStatus::Voice: return UserStatusType::Voice;
    case PlayerStatus::AFK: return UserStatusType::Idle;
    case PlayerStatus::OnPhone: return UserStatusType::Newsfeed;
  }
  // Reached by a number outside the five enumerators above, since each of those returns.
  throw Error(fmt::format("PlayerStatus of '{}' has no conversion to UserStatusType", int(status)));
}

PlayerStatus ToAvatarStatus(UserStatusType status) {
  switch (status) {
    case UserStatusType::Typing: return PlayerStatus::Typing;
    case UserStatusType::Voice: return PlayerStatus::Voice;
    case UserStatusType::Idle: return PlayerStatus::AFK;
    case UserStatusType::Newsfeed: return PlayerStatus::OnPhone;
    // Unknown lands here, and so does a status this client has no counterpart for.
    default: return PlayerStatus::None;
  }
}

IndicatorStatus ToIndicatorStatus(PlayerStatus status) {
  switch (status) {
    case PlayerStatus::Typing: return IndicatorStatus::Typing;
    case PlayerStatus::Voice: return IndicatorStatus::Voice;
    // This pair keeps just typing and voice: AFK becomes None, and ToPlayerStatus cannot bring it
    // back.
    default: return IndicatorStatus::None;
  }
}

PlayerStatus ToPlayerStatus(IndicatorStatus status) {
  switch (status) {
    case IndicatorStatus::Typing: return PlayerStatus::Typing;
    case IndicatorStatus::Voice: return PlayerStatus::Voice;
    default: return PlayerStatus::None;
  }
}

}  // namespace Vaziza
