/*
 * Keeps the user's campaigns and those on offer, and sends the servers what the user does with
 * them. Session metadata replaces both lists; pushes and answers replace single campaigns through
 * UpdateCampaign. The campaigns themselves are const, so a Ref taken earlier keeps showing the old
 * state, which Claim uses to find out what is new. MissionsUpdated tells listeners that the lists
 * may have changed, CampaignV2Updated that one known campaign was replaced.
 */
#include "events/missions/MissionsManager.h"

#include "commands/PopupCommands.h"
#include "core/signals/AppSignals.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "net/Envelope.h"
#include "net/WireRead.h"

namespace Vaziza {

MODULE_CLASS(MissionsManager)

namespace user = fbs::networking::socket::user;

// Only sets up the listeners; the lists stay empty until session metadata comes.
Task<> MissionsManager::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::SessionMetadata>([this](auto& metadata) {
    _campaigns = ReadAll(metadata.User ? metadata.User->campaigns_v2() : nullptr, CampaignV2::Read);
    _available = ReadAll(metadata.User ? metadata.User->available_campaigns() : nullptr, CampaignSelection::Read);
    Signal::Announce(Signals::MissionsUpdated{});
  });
  ListenWhileLoaded<ServerMessage<user::CampaignV2UpdatedEvent>>([this](auto& message) {
    // A push for a campaign that isn't in the list adds nothing, but MissionsUpdated goes out all
    // the same.
    UpdateCampaign(CampaignV2::Read(Needed(message.Content->campaign())));
    Signal::Dispatch(Signals::MissionsUpdated{});
  });
  co_return;
}

Ref<const CampaignV2> MissionsManager::Find(const std::string& userCampaignId) const {
  const auto found = std::ranges::find(_campaigns, userCampaignId, &CampaignV2::UserCampaignId);
  return found == _campaigns.end() ? nullptr : *found;
}

// An empty id means all campaigns: with 2 such quests in one and 1 in another it gives 3. Only
// Completed ones count, so neither quests in progress nor locked ones do.
int MissionsManager::CountUncollectedQuests(std::string_view userCampaignId) const {
  int count = 0;
  for (auto& campaign : _campaigns) {
    if (!userCampaignId.empty() && campaign->UserCampaignId != userCampaignId) continue;
    for (auto& chapter : campaign->Chapters) {
      count += int(std::ranges::count(chapter.Quests, QuestV2State::Completed, &QuestV2::State));
    }
  }
  return count;
}

// Looks by Id and not by UserCampaignId, so a new run of the same campaign takes the place of the
// old one. False means that it isn't known and nothing was stored; the caller decides whether to
// add it.
bool MissionsManager::UpdateCampaign(const Ref<const CampaignV2>& campaign) {
  const auto known = std::ranges::find(_campaigns, campaign->Id, &CampaignV2::Id);
  if (known == _campaigns.end()) return false;
  *known = campaign;
  // Sent after storing, so that whoever hears it and calls Find gets the new campaign.
  Signal::Dispatch(Signals::CampaignV2Updated{campaign});
  return true;
}

// A claim that got no answer may have been carried out nevertheless. Its key is kept in
// _unanswered, and if the servers refuse the next try, that is taken to mean that the first one
// worked: the quest is marked as collected and the caller sees no error. A refusal without such a
// key is thrown on.
Task<> MissionsManager::ClaimQuestAsync(std::string userCampaignId, int32_t chapterIndex, int32_t questIndex) {
  const auto key = fmt::format("claim {} {}/{}", userCampaignId, chapterIndex, questIndex);
  return _spending.Once(key, [=, this]() -> Task<> {
    try {
      co_await Claim(userCampaignId, chapterIndex, questIndex);
      _unanswered.erase(key);
    } catch (const NoAnswerException&) {
      _unanswered.insert(key);
      throw;
    } catch (const ServerErrorException&) {  // nobody can be asked what a campaign is like now
      // erase gives the number of removed keys, so this both asks whether an earlier try went
      // unanswered and forgets it.
      if (_unanswered.erase(key) == 0) throw;
      SetCollected(userCampaignId, chapterIndex, questIndex);
    }
  });
}

Task<> MissionsManager::Claim(std::string userCampaignId, int32_t chapterIndex, int32_t questIndex) {
  // A push about it may come before the answer, and then the campaign has the new levels already.
  const auto before = Find(userCampaignId);
  WireBuilder builder;
  // FlatBuffers can't build a string or table inside another one that is still open, so the parts
  // have to be finished before the request is begun.
  const auto id = builder.Text(userCampaignId);
  const auto chapter = fbs::misc::CreateNullableInt(builder, chapterIndex);
  const auto request =
      user::CreateClaimQuestV2Request(builder, id, chapter, fbs::misc::CreateNullableInt(builder, questIndex));
  const auto answer = co_await AskServer<user::ClaimQuestV2Response>(std::move(builder), request);
  const auto campaign = CampaignV2::Read(Needed(answer->campaign()));
  std::vector<Ref<const GameItem>> items;
  // Without an earlier state one can't tell new levels from old, so there is no popup then.
  if (before) {
    const auto collected = campaign->CollectedTrackRewards();
    // Levels are taken to be collected in order, so the new ones are at the end: with 2 before and
    // 4 now, the items are those of levels 2 and 3, counted from 0.
    for (size_t i = before->CollectedTrackRewards().size(); i < collected.size(); ++i) {
      items.insert(items.end(), collected[i].Rewards.begin(), collected[i].Rewards.end());
    }
  }
  if (!items.empty()) {
    // Has to come before the popup, which moves the items away.
    TakeIn(items);
    ScheduleCommand(OpenRewardPopup{.Rewards = std::move(items), .AllowOpenAll = true});
  }
  UpdateCampaign(campaign);
  Signal::Dispatch(Signals::MissionsUpdated{});
}

// Changes a copy, because others may hold the known campaign. Only the mark on the quest changes;
// XP and levels stay as they were until the servers send the campaign again. If it is no longer in
// the list, nothing happens.
void MissionsManager::SetCollected(const std::string& userCampaignId, int32_t chapterIndex, int32_t questIndex) {
  const auto known = Find(userCampaignId);
  if (!known) return;
  auto campaign = std::make_shared<CampaignV2>(*known);
  for (auto& chapter : campaign->Chapters) {
    if (chapter.Index != chapterIndex) continue;
    for (auto& quest : chapter.Quests) quest.IsCollected |= quest.Index == questIndex;
  }
  UpdateCampaign(campaign);
  Signal::Dispatch(Signals::MissionsUpdated{});
}

Task<Ref<const CampaignV2>> MissionsManager::ActivateCampaignAsync(std::string campaignId,
                                                                   std::string campaignRewardsId) {
  // The key leaves out the chosen track, so activations of one campaign with different tracks have
  // the same key.
  return _spending.Once("activate " + campaignId, [=, this]() -> Task<Ref<const CampaignV2>> {
    WireBuilder builder;
    const auto id = builder.Text(campaignId);
    const auto request = user::CreateActivateCampaignRequest(builder, id, builder.Text(campaignRewardsId));
    const auto answer = co_await AskServer<user::ActivateCampaignResponse>(std::move(builder), request);
    // An answer without a campaign leaves both lists as they are, and the caller gets null.
    if (!answer->campaign()) co_return nullptr;
    const auto campaign = CampaignV2::Read(*answer->campaign());
    // A campaign that is already known is replaced instead, so the list doesn't hold it twice. One
    // that is added here brings no CampaignV2Updated, only MissionsUpdated.
    if (!UpdateCampaign(campaign)) _campaigns.push_back(campaign);
    std::erase_if(_available, [&](auto& offer) { return offer->CampaignId == campaignId; });
    Signal::Dispatch(Signals::MissionsUpdated{});
    co_return campaign;
  });
}

// Nothing is kept here about the choice; a failure reaches the caller as an exception from
// AskServer.
Task<> MissionsManager::SetQuestNotificationAsync(std::string userCampaignId, bool enable) {
  WireBuilder builder;
  const auto request = user::CreateSetContentNotificationRequest(builder, user::ContentNotificationType::Quest,
                                                                 builder.Text(userCampaignId), enable);
  co_await AskServer<user::SetContentNotificationResponse>(std::move(builder), request);
}

// The tracks go to the caller alone: neither list changes and no signal is sent.
Task<std::vector<Ref<const CampaignRewards>>> MissionsManager::GetCampaignInfoAsync(std::string campaignId) {
  WireBuilder builder;
  const auto request = user::CreateGetCampaignInfoRequest(builder, builder.Text(campaignId));
  const auto answer = co_await AskServer<user::GetCampaignInfoResponse>(std::move(builder), request);
  co_return ReadAll(answer->rewards(), CampaignRewards::Read);
}

}  // namespace Vaziza
