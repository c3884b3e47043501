#pragma once
#include "core/AsyncTask.h"

// Who brings friends along wins something at certain numbers of them, and may send each a gift.
namespace Vaziza {

class GameItem;
class User;

struct ReferralReward {
  std::string Id;
  Ref<GameItem> Reward;  // none: the servers do not tell what it is
  int AwardsAt;          // so many friends
  bool IsClaimed;
};

struct ReferralStatus {
  int NumRecruited = 0;
  std::vector<ReferralReward> Rewards{};  // the last one needs the most

  int MaxRecruits() const { return Rewards.empty() ? 0 : Rewards.back().AwardsAt; }
  bool AllRecruited() const { return NumRecruited >= MaxRecruits(); }
};

struct InvitedUsers {
  std::vector<Ref<User>> Recruited, Pending;
};

// Who has invited a newcomer.
struct ReferralInfo {
  Ref<User> Inviter;
  Ref<GameItem> Reward;  // that waits for the newcomer; may be none
};

using InviteGift = std::vector<Ref<GameItem>>;

Task<std::optional<ReferralStatus>> GetReferralStatusAsync();
// How things stand afterwards, if the servers tell. The reward is in the inventory then, and is shown.
Task<std::optional<ReferralStatus>> ClaimReferralRewardAsync(std::string rewardId);
Task<std::vector<InviteGift>> GetInviteGiftsAsync();
Task<std::string> GetInviteLinkAsync(InviteGift gift);  // empty: none
Task<InvitedUsers> GetInvitedUsersAsync();
Task<std::optional<ReferralInfo>> GetReferralInfoAsync(std::string code);  // needs no session; none: nobody sent it

}  // namespace Vaziza
