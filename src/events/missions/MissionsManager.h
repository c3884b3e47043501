#pragma once
#include "events/missions/Campaign.h"
#include "items/Spending.h"

namespace Vaziza {

namespace Signals {

struct MissionsUpdated {};
struct CampaignV2Updated {  // one that was there already
  Ref<const CampaignV2> Campaign;
};

}  // namespace Signals

// Keeps the missions on which the user is, and those on offer.
class MissionsManager final : public ModuleOf<MissionsManager> {
 public:
  const std::vector<Ref<const CampaignV2>>& Campaigns() const { return _campaigns; }
  const std::vector<Ref<const CampaignSelection>>& AvailableCampaigns() const { return _available; }
  int CountUncollectedQuests(std::string_view userCampaignId = {}) const;  // that are done; of all, or of one

  // Both positions are those of the servers: Chapter::Index, QuestV2::Index.
  Task<> ClaimQuestAsync(std::string userCampaignId, int32_t chapterIndex, int32_t questIndex);
  // None: the servers have begun nothing.
  Task<Ref<const CampaignV2>> ActivateCampaignAsync(std::string campaignId, std::string campaignRewardsId);
  Task<> SetQuestNotificationAsync(std::string userCampaignId, bool enable);
  Task<std::vector<Ref<const CampaignRewards>>> GetCampaignInfoAsync(std::string campaignId);

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  Ref<const CampaignV2> Find(const std::string& userCampaignId) const;  // may be none
  bool UpdateCampaign(const Ref<const CampaignV2>& campaign);
  Task<> Claim(std::string userCampaignId, int32_t chapterIndex, int32_t questIndex);
  void SetCollected(const std::string& userCampaignId, int32_t chapterIndex, int32_t questIndex);

  std::vector<Ref<const CampaignV2>> _campaigns;
  std::vector<Ref<const CampaignSelection>> _available;
  std::set<std::string> _unanswered;  // claims that may have been carried out
  Spending _spending;
};

}  // namespace Vaziza
