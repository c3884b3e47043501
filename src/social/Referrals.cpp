/*
 * Asks the servers about invitations and their rewards, and turns the FlatBuffers answers into
 * plain structs. Most requests use the socket, while the lookup of a referral code goes over HTTP.
 * Claiming a reward also changes local state: the count of unclaimed rewards, the inventory and
 * the popup that shows what was won.
 */
#include "social/Referrals.h"

#include "commands/PopupCommands.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "net/HttpManager.h"
#include "net/WireRead.h"
#include "social/UnseenIndicators.h"
#include "social/User.h"

namespace Vaziza {

namespace http = fbs::networking::http;
namespace invite = fbs::networking::socket::user::invite;

namespace {

std::optional<ReferralStatus> Read(const invite::ReferralStatus* table) {
  if (!table) return std::nullopt;
  ReferralStatus status{.NumRecruited = table->num_recruited()};
  // The order of the servers is kept. MaxRecruits reads the last entry, so rewards at 1, 3 and 10
  // friends give 10.
  for (const auto* reward : Entries(table->rewards())) {
    status.Rewards.push_back({.Id = flatbuffers::GetString(reward->id()),
                              .Reward = reward->reward() ? GameItem::Read(*reward->reward()) : nullptr,
                              .AwardsAt = reward->awards_at(),
                              .IsClaimed = reward->is_claimed()});
  }
  return status;
}

}  // namespace

Task<std::optional<ReferralStatus>> GetReferralStatusAsync() {
  WireBuilder builder;
  auto request = invite::CreateGetInviteStatusRequest(builder);
  // The table points into the answer, which lives until the end of this full expression; Read has
  // copied everything by then.
  co_return Read((co_await AskServer<invite::GetInviteStatusResponse>(std::move(builder), request))->status());
}

Task<std::optional<ReferralStatus>> ClaimReferralRewardAsync(std::string rewardId) {
  WireBuilder builder;
  auto request = invite::CreateClaimReferralRewardRequest(builder, builder.Text(rewardId));
  Received<invite::ClaimReferralRewardResponse> answer;
  try {
    answer = co_await AskServer<invite::ClaimReferralRewardResponse>(std::move(builder), request);
  } catch (const NoAnswerException&) {
    // Without an answer the claim may still have gone through, so the inventory is fetched again
    // to pick up a reward that was granted. The caller still gets the exception.
    ReloadInventory();
    throw;
  }
  Indicators::Update([](auto& unseen) {
    // Reached only after an answer, so a claim that throws leaves the count alone. The check keeps
    // it from falling below zero if it was already out of step.
    if (unseen.UnclaimedReferralRewards > 0) --unseen.UnclaimedReferralRewards;
  });
  if (answer->reward()) {
    const auto reward = GameItem::Read(*answer->reward());
    // The item is in the inventory before the popup that shows it is scheduled.
    TakeIn(std::array<Ref<const GameItem>, 1>{reward});
    ScheduleCommand(OpenRewardPopup{.Rewards = {reward}});
  }
  co_return Read(answer->status());
}

Task<std::vector<InviteGift>> GetInviteGiftsAsync() {
  WireBuilder builder;
  auto request = invite::CreateGetInviteGiftsRequest(builder);
  auto answer = co_await AskServer<invite::GetInviteGiftsResponse>(std::move(builder), request);
  std::vector<InviteGift> gifts;
  for (const auto* gift : Entries(answer->invite_gifts())) gifts.push_back(GameItem::Read(gift->items()));
  co_return gifts;
}

Task<std::string> GetInviteLinkAsync(InviteGift gift) {
  WireBuilder builder;
  // Serialize takes references to const items, and a vector of one pointer type does not convert
  // to the other, so the list is copied.
  const std::vector<Ref<const GameItem>> items(gift.begin(), gift.end());
  auto request = invite::CreateCreateInviteLinkRequest(builder, GameItem::Serialize(items, builder));
  auto answer = co_await AskServer<invite::CreateInviteLinkResponse>(std::move(builder), request);
  auto link = flatbuffers::GetString(answer->link());
  // An empty link becomes an exception, so a caller that gets a string has a link.
  if (link.empty()) throw Error("The servers made no invite link");
  co_return link;
}

Task<InvitedUsers> GetInvitedUsersAsync() {
  WireBuilder builder;
  auto request = invite::CreateGetUserInvitesRequest(builder);
  auto answer = co_await AskServer<invite::GetUserInvitesResponse>(std::move(builder), request);
  co_return InvitedUsers{.Recruited = User::GetAll(answer->recruited()), .Pending = User::GetAll(answer->pending())};
}

Task<std::optional<ReferralInfo>> GetReferralInfoAsync(std::string code) {
  WireBuilder builder;
  auto request = http::CreateGetReferralInfoRequest(builder, builder.Text(code));
  auto answer = co_await HttpManager::Send<http::GetReferralInfoResponse>(std::move(builder), request);
  // Comes before the reward is read, so that the descriptors sent with this answer are known when
  // its item is built.
  RememberDescriptors(answer->descriptors());
  auto inviter = User::Get(answer->inviter());
  // Without an inviter the result is none, even if the answer names a reward.
  if (!inviter) co_return std::nullopt;
  co_return ReferralInfo{.Inviter = std::move(inviter),
                         .Reward = answer->reward() ? GameItem::Read(*answer->reward()) : nullptr};
}

}  // namespace Vaziza
