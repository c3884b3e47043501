/*
 * Collects what is needed for one analytics event about a trade: the partner, the goods of both
 * sides and how far the local user got. Tracking begins with the first partner named, is updated
 * by calls and by TradeChanged, and ends when StopTradeTracking logs the event. Updates that come
 * while nothing is tracked are dropped.
 */
#include "social/inbox/TradeTracker.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/ShopEvents.h"
#include "items/GameItem.h"
#include "items/ItemDetails.h"
#include "social/inbox/Trades.h"

namespace Vaziza {

MODULE_CLASS(TradeTracker)

TradeTracker::EndState TradeTracker::StateOf(Trade::TraderState state) {
  switch (state) {
    case Trade::TraderState::Locked: return EndState::Locked;
    case Trade::TraderState::Accepted: return EndState::Accepted;
    case Trade::TraderState::Collected: return EndState::Collected;
    default: return EndState::None;
  }
}

// What the local user offers is told by MyItemsUpdated alone.
Task<> TradeTracker::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<TradeChanged>([this](auto& change) {
    // A change without a trade means that it is over. The partner's last known goods are kept
    // then, so the event can still count them.
    if (!change.Trade || !_trade || change.PartnerId != _trade->PartnerId) return;
    const auto& offers = change.Trade->SideOf(change.PartnerId).Offers;
    _trade->Partners = {offers.begin(), offers.end()};
  });
  co_return;
}

void TradeTracker::StartTradeTrackingIfNeeded(const std::string& partnerId) {
  // A trade already tracked is kept, even if another partner is named, until StopTradeTracking
  // clears it.
  if (!_trade) _trade = {partnerId};
}
void TradeTracker::UpdateEndState(EndState state) {
  if (_trade) _trade->End = state;
}
void TradeTracker::MyItemsUpdated(Items items) {
  if (_trade) _trade->Mine = std::move(items);
}

void TradeTracker::StopTradeTracking() {
  if (!_trade) return;
  // Emptied before the event is logged, so a second call does nothing.
  const auto trade = *std::exchange(_trade, std::nullopt);
  // Indexed by EndState, so both must keep the same order: Locked is 2 and gives "locked".
  const char* names[] = {"cancelled", "none", "locked", "accepted", "collected"};
  const GameItemRarityCount mine(trade.Mine), theirs(trade.Partners);
  auto othersOf = [](auto& count) { return int(count.UncommonCount + count.CommonCount + count.NoneCount); };
  Analytics::FinishedTradeSession event{
      .partner_id = trade.PartnerId,
      .end_state = std::nullopt,
      .gold_count_self = int(mine.GoldCount),
      .gold_count_partner = int(theirs.GoldCount),
      .legendary_count_self = int(mine.LegendaryCount),
      .legendary_count_partner = int(theirs.LegendaryCount),
      .epic_count_self = int(mine.EpicCount),
      .epic_count_partner = int(theirs.EpicCount),
      .rare_count_self = int(mine.RareCount),
      .rare_count_partner = int(theirs.RareCount),
      .other_count_self = othersOf(mine),
      .other_count_partner = othersOf(theirs),
  };
  // If no state was ever reported, the field stays empty, which differs from "none".
  if (trade.End) event.end_state = names[int(*trade.End)];
  Analytics::Log(event);
}

}  // namespace Vaziza
