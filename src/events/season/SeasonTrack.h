#pragma once
#include "events/season/Season.h"
#include "events/season/SeasonQuest.h"

// Rows of the season's lists: what each shows, and how it stands.
namespace Vaziza {

struct SeasonTierDisplayItem {
  enum class TierState { NotReached, Reached, Current, LastRegular, LastRegularReached, Last, LastReached };
  enum class TierClaimingState { NotClaimable, Claimable, Claimed };

  Ref<const SeasonSectionTier> Tier{};  // none in the last row, which has the final reward
  Ref<const SeasonSection> Section{};
  Color SeasonColor{};
  int32_t TierIndex = 0;  // from 1
  TierState State{};
  bool UserHasPremium = false;
  Ref<const GameItem> FinalReward{};

  bool IsLast() const { return State == TierState::Last || State == TierState::LastReached; }
  bool IsReachedOrCurrent() const;
  TierClaimingState BasicClaimingState() const;
  TierClaimingState PremiumClaimingState() const;
  friend bool operator==(const SeasonTierDisplayItem&, const SeasonTierDisplayItem&) = default;
};

// All tiers in order, and the final reward.
std::vector<SeasonTierDisplayItem> SeasonTrack(const Season& season);

struct SeasonQuestDisplayItem {
  Ref<const SeasonQuest> Quest;
  SeasonQuestType QuestType;
  bool IsFirst = false, IsLast = false;  // of its group
};

// What can be claimed first, what has been claimed last; without what can be done again and again.
std::vector<SeasonQuestDisplayItem> SeasonQuestRows(const SeasonQuestGroup& group, SeasonQuestType type);

}  // namespace Vaziza
