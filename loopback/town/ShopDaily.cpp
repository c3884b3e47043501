/*
 * Runs the wheel and the gifts of the day. Both read their rewards from _cash and keep what was
 * taken in the customer's record as times of the last use, which are compared with DayBegan, so no
 * timer has to reset them. A wheel day allows a free spin and then one for a film; each gift can
 * be claimed once a day.
 */
#include "engine/Random.h"
#include "loopback/town/Shop.h"

// What there is every day.
namespace Vaziza::Loopback {

namespace wheel = fbs::networking::socket::shop::lucky_wheel;
namespace videos = fbs::networking::socket::shop::daily_videos;
using fbs::shop::LuckyWheelSpinType;

// The shift moves the border of the day away from midnight. With hour 6, at 03:00 this gives 06:00
// of the day before, and at 07:00 it gives 06:00 of the same day.
Clock::Utc Shop::DayBegan(int hour) {
  const auto shift = std::chrono::hours(hour);
  return std::chrono::floor<std::chrono::days>(Clock::Current().UtcNow() - shift) + shift;
}

void Shop::AnswerDaily() {
  auto secondsTo = [](Clock::Utc time) {
    // Rounded up, so that 0.2 seconds left are told as 1 and 0 means that the time has really
    // come.
    const auto left = std::chrono::ceil<std::chrono::seconds>(time - Clock::Current().UtcNow()).count();
    return uint32_t(std::max<int64_t>(left, 0));
  };
  // Once for nothing and once for a film.
  struct Spin {
    bool isFree;
    Clock::Utc from;
  };
  // Free first; then the film, from 20 seconds after the free spin; then the free one of the next
  // wheel day. After a free spin at 08:00:00 the film can be used from 08:00:20.
  auto nextSpin = [this](const Account& account) -> Spin {
    const auto& customer = Of(account);
    const auto today = DayBegan(WheelHour);
    if (customer.freeSpinAt < today) return {true, today};
    if (customer.filmSpinAt < today) return {false, customer.freeSpinAt + std::chrono::seconds(20)};
    return {true, today + std::chrono::days(1)};
  };
  const auto& rewards = _cash["wheel"][0]["fbs.networking.socket.shop.lucky_wheel.GetLuckyWheelResponse"];
  _server.Answer([=, this, &rewards](Call& call, const wheel::GetLuckyWheelRequest&) {
    auto told = rewards;
    const auto next = nextSpin(*call.account);
    told["next_lucky_wheel_spin_in"] = secondsTo(next.from);
    told["next_lucky_wheel_spin_type"] = next.isFree ? "FreeSpin" : "AdSpin";
    return Tell<wheel::GetLuckyWheelResponse>(call, told);
  });
  _server.Answer([=, this, &rewards](Call& call, const wheel::SpinLuckyWheelRequest&) {
    const auto spin = nextSpin(*call.account);
    if (secondsTo(spin.from) > 0) throw Refusal{"The wheel still turns"};
    const size_t won = size_t(Engine::RandomIndex(rewards["rewards"].size()));
    const auto& item = rewards["rewards"][won];
    // The spin is marked as used only after the exchange, so one that throws doesn't cost it.
    // nextSpin is asked again after the mark, to tell what follows.
    Exchange(*call.account, "was on the wheel", {.gets = {Goods(item)}});
    auto& customer = Of(*call.account);
    (spin.isFree ? customer.freeSpinAt : customer.filmSpinAt) = Clock::Current().UtcNow();
    const auto next = nextSpin(*call.account);
    const auto table = call.Embed<fbs::item::GameItem>(_tables.Write("fbs.item.GameItem", item));
    return wheel::CreateSpinLuckyWheelResponse(call.out, table, uint8_t(won), secondsTo(next.from),
                                               next.isFree ? LuckyWheelSpinType::FreeSpin : LuckyWheelSpinType::AdSpin);
  });

  const auto& gifts = _cash["daily"][0]["fbs.networking.socket.shop.daily_videos.GetDailyVideoRewardResponse"];
  // Yesterday's claims are cleared here and nowhere else in these answers, so both go through this
  // before they look at claimedGifts.
  auto today = [this](const Account& account) -> Customer& {
    auto& customer = Of(account);
    if (customer.giftsAt < DayBegan(GiftsHour)) customer.claimedGifts.clear();
    return customer;
  };
  _server.Answer([=, this, &gifts](Call& call, const videos::GetDailyVideoRewardRequest&) {
    const auto& customer = today(*call.account);
    auto told = gifts;
    told["resets_in"] = secondsTo(DayBegan(GiftsHour) + std::chrono::days(1));
    for (int index : customer.claimedGifts) told["rewards"][size_t(index)]["claimed"] = true;
    return Tell<videos::GetDailyVideoRewardResponse>(call, told);
  });
  _server.Answer([=, &gifts](Call& call, const videos::ClaimDailyVideoRewardRequest& request) {
    const size_t index = request.reward_index();
    auto& customer = today(*call.account);
    // The range is checked before the insert, so claimedGifts holds valid indices only, and the
    // page can use them without a check. insert gives false for a gift that was claimed already.
    if (index >= gifts["rewards"].size() || !customer.claimedGifts.insert(int(index)).second) {
      throw Refusal{"You have that already"};
    }
    // Without this time the next look would take the claim for one of an earlier day and clear it.
    customer.giftsAt = Clock::Current().UtcNow();
    Exchange(*call.account, "gift of the day", {.gets = {Goods(gifts["rewards"][index]["item"])}});
    return videos::CreateClaimDailyVideoRewardResponse(call.out);
  });
}

}  // namespace Vaziza::Loopback
