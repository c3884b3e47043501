/*
 * Builds the rows of the tier track and of the quest lists, and works out from a tier's row what
 * can be claimed in it. A row copies the season's premium state when it is made, so after a change
 * of the season the rows have to be built again.
 */
#include "events/season/SeasonTrack.h"

namespace Vaziza {

using Row = SeasonTierDisplayItem;

bool Row::IsReachedOrCurrent() const {
  using enum TierState;
  return State == Reached || State == Current || State == LastRegularReached || State == LastReached;
}

Row::TierClaimingState Row::BasicClaimingState() const {
  // The last row has no tier, so both claiming states are NotClaimable there.
  if (!Tier) return TierClaimingState::NotClaimable;
  if (Tier->BasicCollected) return TierClaimingState::Claimed;
  const bool isClaimable = IsReachedOrCurrent() && !Tier->BasicRewards.empty();
  return isClaimable ? TierClaimingState::Claimable : TierClaimingState::NotClaimable;
}

Row::TierClaimingState Row::PremiumClaimingState() const {
  if (!Tier) return TierClaimingState::NotClaimable;
  if (Tier->PremiumCollected) return TierClaimingState::Claimed;
  const bool isClaimable = IsReachedOrCurrent() && UserHasPremium && !Tier->PremiumRewards.empty();
  return isClaimable ? TierClaimingState::Claimable : TierClaimingState::NotClaimable;
}

std::vector<Row> SeasonTrack(const Season& season) {
  using enum Row::TierState;
  std::vector<Row> rows;
  const int32_t current = season.CurrentTier().Number, count = season.TiersInfo().TotalTiers();
  for (auto& section : season.Sections) {
    for (auto& tier : section->Tiers) {
      // Counted over all sections, so numbers don't start again in the next one.
      const auto number = static_cast<int32_t>(rows.size()) + 1;
      // With 3 tiers and the second current: Reached, Current, LastRegular. Once the third is
      // current it is LastRegularReached.
      const auto state = number == count     ? (number == current ? LastRegularReached : LastRegular)
                         : number == current ? Current
                         : number < current  ? Reached
                                             : NotReached;
      rows.push_back({tier, section, season.Color, number, state, season.HasPremium});
    }
  }
  rows.push_back({.SeasonColor = season.Color,
                  .TierIndex = count + 1,
                  .State = season.IsBonusTierReached() ? LastReached : Last,
                  .UserHasPremium = season.HasPremium,
                  .FinalReward = season.FinalRewards.empty() ? nullptr : season.FinalRewards.front()});
  return rows;
}

std::vector<SeasonQuestDisplayItem> SeasonQuestRows(const SeasonQuestGroup& group, SeasonQuestType type) {
  std::vector<SeasonQuestDisplayItem> rows;
  for (auto& quest : group.Quests) {
    if (!quest->IsRepeatable) rows.push_back({quest, type});
  }
  std::ranges::stable_sort(rows, {}, [](auto& row) {
    // 0 for 5 of 5 uncollected, 1 for 3 of 5, 2 for 5 of 5 collected; equals keep the group's
    // order.
    if (row.Quest->IsClaimable()) return 0;
    return row.Quest->IsCollected && row.Quest->ProgressAt >= row.Quest->ProgressMax ? 2 : 1;
  });
  // A single row is both; front and back of an empty list would be undefined.
  if (!rows.empty()) rows.front().IsFirst = rows.back().IsLast = true;
  return rows;
}

}  // namespace Vaziza
