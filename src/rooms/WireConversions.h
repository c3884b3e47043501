/*
 * Converts positions, colours and user statuses between the wire format and the engine, with the
 * ones that need neither a builder nor a switch defined inline.
 */
#pragma once
#include "social/PlayerStatus.h"

// Between what servers send and what the client works with.
namespace Vaziza {

// A forward declaration is enough, as the builder is just passed by reference here.
class WireBuilder;

inline Vector3 ToEngine(const fbs::geometry::Vec3* vector) {  // none: zero
  return vector ? Vector3{vector->x(), vector->y(), vector->z()} : Vector3{};
}
flatbuffers::Offset<fbs::geometry::Vec3> ToVec3(Vector3 vector, WireBuilder& builder);
inline Color ToEngine(const fbs::misc::Color& color) {
  return ToColor(Color32{color.r(), color.g(), color.b(), color.a()});
}

fbs::room::indicator::UserStatusType ToUserStatusType(VirtualWorld::PlayerStatus status);
VirtualWorld::PlayerStatus ToAvatarStatus(fbs::room::indicator::UserStatusType status);
using IndicatorStatus = fbs::game::IndicatorStatus;
IndicatorStatus ToIndicatorStatus(VirtualWorld::PlayerStatus status);
VirtualWorld::PlayerStatus ToPlayerStatus(IndicatorStatus status);

}  // namespace Vaziza
