/*
 * Turns the servers' answers about daily gifts and the lucky wheel into the objects the shop
 * shows. Waiting times arrive as seconds from now and are stored as points in time, so an answer
 * should be read as soon as it comes.
 */
#include "shop/DailyRewards.h"

#include "base/Numbers.h"
#include "core/Dates.h"
#include "l10n/strings/shop.h"
#include "net/WireRead.h"

namespace Vaziza::Shop {

namespace {

// A wait too long for an int is held at the largest one instead of turning negative.
Clock::Utc In(uint32_t seconds) { return ToDateTimeRelative(Saturate<int>(seconds)); }

}  // namespace

Ref<DailyVideoRewardList> DailyVideoRewardList::Read(
    const fbs::networking::socket::shop::daily_videos::GetDailyVideoRewardResponse& response) {
  auto list = std::make_shared<DailyVideoRewardList>();
  list->ResetsAt = In(response.resets_in());
  int32_t index = 0;  // the servers count those that can't be read, too
  list->Rewards = ReadAll(response.rewards(), [&](const fbs::shop::DailyVideoReward& reward) {
    // Taken before anything that can fail: if the second of three entries can't be read, the third
    // still gets 2, the number a claim sends back.
    const int32_t own = index++;
    return std::make_shared<DailyVideoReward>(GameItem::Read(Needed(reward.item())),
                                              reward.reward_type() == fbs::shop::DailyVideoRewardType::FreeReward,
                                              reward.claimed(), own);
  });
  return list;
}

LocalizedString NextLuckyWheelSpin::ToLocalizedLabel() const {
  return IsFree() ? Strings::lucky_wheel_spin : Strings::lucky_wheel_spin_again;
}

Ref<LuckyWheel> LuckyWheel::Read(
    const fbs::networking::socket::shop::lucky_wheel::GetLuckyWheelResponse& response) {
  auto wheel = std::make_shared<LuckyWheel>();
  wheel->Rewards = ReadRewards(response.rewards());
  wheel->NextSpin = {response.next_lucky_wheel_spin_type(), In(response.next_lucky_wheel_spin_in())};
  return wheel;
}

LuckyWheelSpinResult LuckyWheelSpinResult::Read(
    const fbs::networking::socket::shop::lucky_wheel::SpinLuckyWheelResponse& response) {
  // The braces fill the fields in the order in which the struct declares them.
  return {response.won_reward_index(), GameItem::Read(Needed(response.won_reward())),
          {response.next_lucky_wheel_spin_type(), In(response.next_lucky_wheel_spin_in_v2())}};
}

}  // namespace Vaziza::Shop
