#pragma once
#include "base/Clock.h"

namespace Vaziza {
class GameItem;
}

namespace Vaziza::Events {

struct CrewChestTier {
  std::vector<Ref<GameItem>> Rewards{};
  fbs::events::CrewChestTierState State{};
  int64_t Requirement = 0;  // so much progress opens it
};

// Chests that a crew opens together, one after the other, within a time.
struct CrewChestCycle {
  std::string CrewChestId{};
  fbs::events::CrewChestCycleState State{};
  Clock::Utc EndsAt{};
  int64_t Progress = 0;
  std::vector<CrewChestTier> Tiers{};

  static Ref<const CrewChestCycle> Read(const fbs::events::CrewChestCycle* table);  // none of none
  Ref<const CrewChestCycle> WithClaimedTier(int index) const;
};

}  // namespace Vaziza::Events
