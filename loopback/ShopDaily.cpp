/*
 * Runs the lucky wheel and the daily gifts. Rewards are read from tables in _cash, while each
 * customer's progress, such as the next spin and the gifts already claimed, is kept in the
 * Customer that Of finds for the account. Requests that tell the state copy a table and fill in
 * that progress; requests that spin or claim check it, hand out goods through Exchange and change
 * it.
 */
#include "engine/Random.h"
#include "loopback/Shop.h"

// What there is every day. Days are short here.
namespace Vaziza::Loopback {

namespace wheel = fbs::networking::socket::shop::lucky_wheel;
namespace videos = fbs::networking::socket::shop::daily_videos;
using fbs::shop::LuckyWheelSpinType;

void Shop::AnswerDaily() {
  // Rounds up and never goes below zero, so 0.2 s left is told as 1. The spin is checked with the
  // same function, and a customer who is told 0 can spin at once.
  auto secondsTo = [](Clock::Utc time) {
    const auto left = std::chrono::ceil<std::chrono::seconds>(time - Clock::Current().UtcNow()).count();
    return uint32_t(std::max<int64_t>(left, 0));
  };
  // The handlers keep a reference into _cash long after this method has returned, so that entry
  // must neither move nor go away.
  const auto& rewards = _cash["wheel"][0]["fbs.networking.socket.shop.lucky_wheel.GetLuckyWheelResponse"];
  _server.Answer([=, this, &rewards](Call& call, const wheel::GetLuckyWheelRequest&) {
    // A copy, because the table is shared by all customers.
    auto told = rewards;
    const auto& customer = Of(*call.account);
    told["next_lucky_wheel_spin_in"] = secondsTo(customer.nextSpin);
    told["next_lucky_wheel_spin_type"] = customer.isFreeSpin ? "FreeSpin" : "AdSpin";
    return Tell<wheel::GetLuckyWheelResponse>(call, told);
  });
  _server.Answer([=, this, &rewards](Call& call, const wheel::SpinLuckyWheelRequest&) {
    auto& customer = Of(*call.account);
    if (secondsTo(customer.nextSpin) > 0) throw Refusal{"The wheel still turns"};
    const size_t won = size_t(Engine::RandomIndex(rewards["rewards"].size()));
    const auto& item = rewards["rewards"][won];
    Exchange(*call.account, "was on the wheel", {.gets = {Goods(item)}});
    // Free spins and spins for an ad take turns. The response below tells the type of the next
    // spin, not of this one, and its 20 seconds must match the wait set here.
    customer.isFreeSpin = !customer.isFreeSpin;
    customer.nextSpin = Clock::Current().UtcNow() + std::chrono::seconds(20);
    const auto table = call.Embed<fbs::item::GameItem>(_tables.Write("fbs.item.GameItem", item));
    return wheel::CreateSpinLuckyWheelResponse(call.out, table, uint8_t(won), 20,
                                               customer.isFreeSpin ? LuckyWheelSpinType::FreeSpin
                                                                   : LuckyWheelSpinType::AdSpin);
  });

  const auto& gifts = _cash["daily"][0]["fbs.networking.socket.shop.daily_videos.GetDailyVideoRewardResponse"];
  // Starts a new period if the last one is over, and so has to come before any look at the claims.
  // A period begins when somebody asks, not on a fixed beat: were resets_in 60, one begun at 0 and
  // next asked for at 95 would start anew at 95.
  auto today = [&gifts, this](const Account& account) -> Customer& {
    auto& customer = Of(account);
    const auto now = Clock::Current().UtcNow();
    if (now >= customer.giftsSince + std::chrono::seconds(gifts["resets_in"].get<int>())) {
      customer.giftsSince = now;
      customer.claimedGifts.clear();
    }
    return customer;
  };
  _server.Answer([=, this, &gifts](Call& call, const videos::GetDailyVideoRewardRequest&) {
    const auto& customer = today(*call.account);
    auto told = gifts;
    told["resets_in"] = secondsTo(customer.giftsSince + std::chrono::seconds(gifts["resets_in"].get<int>()));
    // These indices are within the list, as a claim is checked against its size before it is
    // recorded.
    for (int index : customer.claimedGifts) told["rewards"][size_t(index)]["claimed"] = true;
    return Tell<videos::GetDailyVideoRewardResponse>(call, told);
  });
  _server.Answer([=, &gifts](Call& call, const videos::ClaimDailyVideoRewardRequest& request) {
    const size_t index = request.reward_index();
    // The range is tested first, so a wrong index is never recorded. insert then both records the
    // claim and tells, by false, that it was there already.
    if (index >= gifts["rewards"].size() || !today(*call.account).claimedGifts.insert(int(index)).second) {
      throw Refusal{"You have that already"};
    }
    Exchange(*call.account, "gift of the day", {.gets = {Goods(gifts["rewards"][index]["item"])}});
    return videos::CreateClaimDailyVideoRewardResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
