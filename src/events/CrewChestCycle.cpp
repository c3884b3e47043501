/*
 * Turns the server's table of crew chests into a shared record that is not changed afterwards: a
 * claim yields a new copy.
 */
#include "events/CrewChestCycle.h"

#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza::Events {

Ref<const CrewChestCycle> CrewChestCycle::Read(const fbs::events::CrewChestCycle* table) {
  if (!table) return nullptr;
  auto cycle = std::make_shared<CrewChestCycle>();
  cycle->CrewChestId = flatbuffers::GetString(table->id());
  cycle->State = table->state();
  // The server sends seconds left, which become a fixed moment here, so the table has to be read
  // when it arrives.
  cycle->EndsAt = Clock::Current().UtcNow() + std::chrono::seconds(table->ends_in());
  cycle->Progress = table->progress();
  for (auto* tier : Entries(table->tiers())) {
    cycle->Tiers.push_back({GameItem::Read(tier->rewards()), tier->state(), tier->requirement()});
  }
  return cycle;
}

Ref<const CrewChestCycle> CrewChestCycle::WithClaimedTier(int index) const {
  auto cycle = std::make_shared<CrewChestCycle>(*this);
  if (index >= 0 && index < std::ssize(cycle->Tiers)) {
    // An index outside the tiers leaves the copy equal to the original.
    cycle->Tiers[size_t(index)].State = fbs::events::CrewChestTierState::Claimed;
  }
  return cycle;
}

}  // namespace Vaziza::Events
