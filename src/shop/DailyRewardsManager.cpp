/*
 * Fetches the wheel and the daily rewards, and spins or claims for the user. Reading just sends a
 * request and converts the answer; spinning and claiming go through the shared _spending first and
 * afterwards hand the won item to TakeIn. A failed spin reaches the caller as an exception, a
 * failed claim as false.
 */
#include "shop/DailyRewardsManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ShopEvents.h"
#include "base/Numbers.h"
#include "items/AskServer.h"
#include "items/InventoryManager.h"
#include "shop/DailyRewards.h"

namespace Vaziza {

MODULE_CLASS(DailyRewardsManager)

namespace wheel = fbs::networking::socket::shop::lucky_wheel;
namespace videos = fbs::networking::socket::shop::daily_videos;

namespace {

// The span points at the caller's own reference, which has to stay alive during the call.
void TakeInOne(const Ref<const GameItem>& item) { TakeIn(std::span(&item, 1)); }

}  // namespace

Task<Ref<Shop::LuckyWheel>> DailyRewardsManager::GetLuckyWheel() {
  WireBuilder builder;
  const auto request = wheel::CreateGetLuckyWheelRequest(builder);
  co_return Shop::LuckyWheel::Read(*co_await AskServer<wheel::GetLuckyWheelResponse>(std::move(builder), request));
}

Task<Shop::LuckyWheelSpinResult> DailyRewardsManager::SpinLuckyWheel(fbs::shop::LuckyWheelSpinType type) {
  // Spins share one key whatever their type, while claims have a key for each index.
  return _spending.Once("spin", [type]() -> Task<Shop::LuckyWheelSpinResult> {
    WireBuilder builder;
    const auto request = wheel::CreateSpinLuckyWheelRequest(builder);  // the servers know which spin is due
    const auto answer = co_await AskServer<wheel::SpinLuckyWheelResponse>(std::move(builder), request);
    const auto result = Shop::LuckyWheelSpinResult::Read(*answer);
    TakeInOne(result.WonReward);
    // The type isn't sent; it serves the analytics alone.
    const bool isFree = type != fbs::shop::LuckyWheelSpinType::AdSpin;
    Analytics::Log(Analytics::SpunLuckyWheel{.reward_type = std::string(AnalyticsName(result.WonReward->Type)),
                                             .reward_amount = result.WonReward->Amount,
                                             .spin_type = isFree ? "Free" : "VideoAd"});
    co_return result;
  });
}

Task<Ref<Shop::DailyVideoRewardList>> DailyRewardsManager::GetDailyVideoRewardList() {
  WireBuilder builder;
  const auto request = videos::CreateGetDailyVideoRewardRequest(builder);
  co_return Shop::DailyVideoRewardList::Read(
      *co_await AskServer<videos::GetDailyVideoRewardResponse>(std::move(builder), request));
}

Task<bool> DailyRewardsManager::ClaimDailyVideoReward(Ref<Shop::DailyVideoReward> reward) {
  try {
    co_await _spending.Once(fmt::format("claim {}", reward->Index), [reward]() -> Task<> {
      WireBuilder builder;
      const auto request = videos::CreateClaimDailyVideoRewardRequest(builder, Saturate<uint8_t>(reward->Index));
      co_await AskServer<videos::ClaimDailyVideoRewardResponse>(std::move(builder), request);
      // Set after the servers have answered, so a claim that fails leaves the reward open. The
      // object is shared, so a list that holds it shows the change without being fetched again.
      reward->IsClaimed = true;
      TakeInOne(reward->Item);
    });
    co_return true;
  } catch (const AsyncCancelException&) {
    // Cancelling isn't a refusal and goes on to the caller. This handler stands first so that the
    // one for Error can't turn it into false.
    throw;
  } catch (const Error&) {
    ReportError(std::current_exception());  // perhaps they have watched a film for it
    co_return false;
  }
}

}  // namespace Vaziza
