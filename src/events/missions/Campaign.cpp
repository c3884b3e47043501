/*
 * Reads campaigns, their chapters and reward tracks from the servers' tables, and works out from
 * them which quests can be collected and which levels the user has got. Chapters are read after
 * the campaign's own start, because that helps to decide whether they have begun, and quests after
 * that, because they take over whether their chapter is locked. Results are shared as const, so a
 * change means a new copy.
 */
#include "events/missions/Campaign.h"

#include "core/Dates.h"
#include "items/GameItem.h"
#include "net/WireRead.h"

namespace Vaziza {

using flatbuffers::GetString;

IntervalRewards IntervalRewards::Read(const fbs::mission::IntervalRewards& table) {
  const auto rewards = GameItem::Read(table.rewards());
  // The items come as Ref<GameItem> and are kept as Ref<const GameItem>; vectors of the two don't
  // convert, so they are copied one by one.
  return {GetString(table.image_url()), {rewards.begin(), rewards.end()}};
}

Ref<const CampaignRewards> CampaignRewards::Read(const fbs::mission::CampaignRewards& table) {
  return std::make_shared<CampaignRewards>(CampaignRewards{GetString(table.id()), GetString(table.name()),
                                                           GetString(table.image_url()),
                                                           ReadAll(table.rewards(), IntervalRewards::Read),
                                                           table.rewards_replaced()});
}

Ref<const CampaignSelection> CampaignSelection::Read(const fbs::mission::CampaignSelection& table) {
  return std::make_shared<CampaignSelection>(CampaignSelection{
      GetString(table.campaign_id()), ReadAll(table.rewards(), CampaignRewards::Read), table.cycle_in_days()});
}

// Collected goes before all else. A quest at 3 of 3 in a locked chapter is still InProgress, and
// only once it is unlocked does it become Completed, ready to be collected.
QuestV2State QuestV2::State() const {
  if (IsCollected) return QuestV2State::Collected;
  return ProgressAt < ProgressMax || IsLocked ? QuestV2State::InProgress : QuestV2State::Completed;
}

static Chapter ReadChapter(const fbs::mission::Chapter& table, int32_t index, Clock::Utc campaignStartedAt) {
  Chapter chapter{.Index = index, .UnlockNextThresholdHours = table.unlock_next_threshold_hours()};
  if (table.started_at()) chapter.StartedAt = FromUnixSeconds(table.started_at()->value());
  // Both times come from the servers, so a wrong clock on the device can't lock a chapter that
  // started with the campaign or before it.
  chapter.HasBegun = chapter.StartedAt && *chapter.StartedAt <= campaignStartedAt;
  // A collected quest proves that its chapter has begun. This needs a loop of its own before the
  // next one, since IsLocked reads HasBegun and the first quest must already get the final answer.
  for (const auto* quest : Entries(table.quests())) chapter.HasBegun |= quest->is_collected();
  for (const auto* quest : Entries(table.quests())) {
    chapter.Quests.push_back({.Id = GetString(quest->quest_id()),
                              .Index = static_cast<int32_t>(chapter.Quests.size()),
                              .Text = GetString(quest->text()),
                              .DeepLink = GetString(quest->deeplink()),
                              .ImageUrl = GetString(quest->image_url()),
                              .ProgressAt = quest->progress_at(),
                              .ProgressMax = quest->progress_max(),
                              .IsCollected = quest->is_collected(),
                              .ExpReward = quest->exp_reward(),
                              .IsLocked = chapter.IsLocked()});
  }
  return chapter;
}

Ref<const CampaignV2> CampaignV2::Read(const fbs::mission::CampaignV2& table) {
  auto campaign = std::make_shared<CampaignV2>(CampaignV2{
      .Id = GetString(table.campaign_id()),
      .UserCampaignId = GetString(table.user_campaign_id()),
      .Title = GetString(table.title()),
      .ImageUrl = GetString(table.image_url()),
      .CycleInDays = table.cycle_in_days(),
      .StartedAt = FromUnixSeconds(table.started_at()),
      .ExpCollected = table.exp_collected(),
      .Rewards = table.rewards() ? CampaignRewards::Read(*table.rewards()) : std::make_shared<const CampaignRewards>(),
  });
  for (const auto* interval : Entries(table.reward_intervals())) {
    campaign->RewardIntervals.push_back({interval->exp_threshold(), interval->is_collected()});
  }
  for (const auto* chapter : Entries(table.chapters())) {
    const auto index = static_cast<int32_t>(campaign->Chapters.size());
    campaign->Chapters.push_back(ReadChapter(*chapter, index, campaign->StartedAt));
  }
  return campaign;
}

// Only collected quests count, not those that are merely done. A campaign without quests counts as
// completed.
bool CampaignV2::IsCompleted() const {
  return std::ranges::all_of(
      Chapters, [](auto& chapter) { return std::ranges::all_of(chapter.Quests, &QuestV2::IsCollected); });
}

std::vector<IntervalRewards> CampaignV2::CollectedTrackRewards() const {
  std::vector<IntervalRewards> collected;
  // Level i belongs to interval i. If the lists differ in length, the surplus has no partner and
  // is left out: 5 levels and 4 intervals give at most 4. The order of the levels is kept, on
  // which MissionsManager::Claim relies to find the new ones.
  for (size_t i = 0; i < std::min(Rewards->Rewards.size(), RewardIntervals.size()); ++i) {
    if (RewardIntervals[i].IsCollected) collected.push_back(Rewards->Rewards[i]);
  }
  return collected;
}

}  // namespace Vaziza
