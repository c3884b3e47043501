#pragma once
#include "base/Clock.h"

// Missions are campaigns: chapters of quests, whose XP fill a bar. At each notch of it the user gets the next part of
// the outfit that they have chosen in the beginning. They never change: the servers send them anew.
namespace Vaziza {

class GameItem;

struct IntervalRewards {  // of one level
  std::string ImageUrl{};  // empty: the first item stands for them
  std::vector<Ref<const GameItem>> Rewards{};

  static IntervalRewards Read(const fbs::mission::IntervalRewards& table);
};

struct CampaignRewardInterval {
  int32_t ExpThreshold = 0;
  bool IsCollected = false;
};

struct CampaignRewards {  // a track: an outfit, level by level
  std::string Id{}, Name{}, ImageUrl{};
  std::vector<IntervalRewards> Rewards{};
  int32_t RewardsReplaced = 0;  // so many of the first levels the user has already

  static Ref<const CampaignRewards> Read(const fbs::mission::CampaignRewards& table);
  bool IsCompleted() const { return RewardsReplaced >= std::ssize(Rewards); }
  bool IsPreviouslyStarted() const { return RewardsReplaced > 0 && !IsCompleted(); }
};

struct CampaignSelection {  // on offer
  std::string CampaignId{};
  std::vector<Ref<const CampaignRewards>> Tracks{};
  int32_t CycleInDays = 0;

  static Ref<const CampaignSelection> Read(const fbs::mission::CampaignSelection& table);
};

enum class QuestV2State { Completed, InProgress, Collected };  // in which order they are listed

struct QuestV2 {
  std::string Id{};
  int32_t Index = 0;
  std::string Text{}, DeepLink{}, ImageUrl{};
  int32_t ProgressAt = 0, ProgressMax = 0;
  bool IsCollected = false;
  int32_t ExpReward = 0;
  bool IsLocked = false;  // when the servers told of it

  QuestV2State State() const;
};

struct Chapter {
  int32_t Index = 0;
  std::optional<Clock::Utc> StartedAt{};
  int32_t UnlockNextThresholdHours = 0;
  std::vector<QuestV2> Quests{};
  bool HasBegun = false;  // for certain, whatever the user's clock says

  bool IsLocked() const { return !StartedAt || (!HasBegun && *StartedAt > Clock::Current().UtcNow()); }
};

struct CampaignV2 {  // that the user has begun
  std::string Id{}, UserCampaignId{}, Title{}, ImageUrl{};  // the second one is that of this run
  int32_t CycleInDays = 0;
  Clock::Utc StartedAt{};
  int32_t ExpCollected = 0;
  Ref<const CampaignRewards> Rewards{};
  std::vector<CampaignRewardInterval> RewardIntervals{};  // one for each level
  std::vector<Chapter> Chapters{};

  static Ref<const CampaignV2> Read(const fbs::mission::CampaignV2& table);  // throws if it has no rewards
  bool IsCompleted() const;
  std::vector<IntervalRewards> CollectedTrackRewards() const;  // the levels that the user has got
};

}  // namespace Vaziza
