/*
 * Brings three server messages about boosts into one form, turning the seconds that remain into an
 * end time by the current clock.
 */
#include "rooms/RoomBoost.h"

namespace Vaziza {

namespace {

RoomBoost Boost(const flatbuffers::String* userId, uint32_t endsIn, uint32_t duration, uint32_t amount = 1) {
  return {flatbuffers::GetString(userId), Clock::Current().UtcNow() + std::chrono::seconds(endsIn), duration, amount};
}

}  // namespace

RoomBoost RoomBoost::Read(const fbs::room::iso::RoomBoost& boost) {
  return Boost(boost.user_id(), boost.ends_in(), boost.duration());
}

RoomBoost RoomBoost::Read(const fbs::networking::socket::room::RoomBoostedEvent& boosted) {
  // The remaining time serves as the duration too: 600 seconds left give a duration of 600.
  return Boost(boosted.user_id(), boosted.boost_ends_in(), boosted.boost_ends_in(), boosted.boost_amount());
}

RoomBoost RoomBoost::Read(const fbs::world::InstanceBoost& boost) {
  return Boost(boost.user_id(), boost.ends_in(), boost.duration());
}

}  // namespace Vaziza
