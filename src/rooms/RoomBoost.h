#pragma once

namespace Vaziza {

// Somebody has paid for a room to be shown to more people.
struct RoomBoost {
  std::string UserId;
  Clock::Utc EndsAt{};
  uint32_t Duration = 0;  // in seconds
  uint32_t Amount = 1;

  static RoomBoost Read(const fbs::room::iso::RoomBoost& boost);
  static RoomBoost Read(const fbs::networking::socket::room::RoomBoostedEvent& boosted);
  static RoomBoost Read(const fbs::world::InstanceBoost& boost);
};

}  // namespace Vaziza
