/*
 * Carries out the inbox's requests for gifts and for trades between two users. Each method writes
 * a request, awaits the answer and only then touches local state: the inventory, the signals for
 * claimed gifts and the TradeTracker. What changes something on the servers mostly goes through
 * _changes, under a key for the gift, the exchange or the trade partner. Trades are returned as
 * the servers describe them, not as the caller asked for them.
 */
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "net/WireRead.h"
#include "social/inbox/InboxManager.h"
#include "social/inbox/InboxSignals.h"
#include "social/inbox/TradeTracker.h"

namespace Vaziza::Inbox {

namespace inbox = fbs::networking::socket::inbox;
using flatbuffers::GetString;

namespace {

InventoryManager::GameItems ToConst(const IGiftsAndTrades::Items& items, std::vector<Ref<const GameItem>>& storage) {
  storage.assign(items.begin(), items.end());
  return storage;
}

// The converted refs need to last only for the call to TakeIn, so a local vector will do.
void AddToInventory(const IGiftsAndTrades::Items& items) {
  std::vector<Ref<const GameItem>> added;
  TakeIn(ToConst(items, added));
}

flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>> Write(
    const IGiftsAndTrades::Items& items, WireBuilder& builder) {
  std::vector<Ref<const GameItem>> written;
  return GameItem::Serialize(ToConst(items, written), builder);
}

}  // namespace

// --- Gifts

Task<IGiftsAndTrades::GiftsResponse> InboxManager::GetGiftsAsync(std::string lastGiftId, bool showUnopened) {
  WireBuilder builder;
  // Without a last id the field is left out of the request, and the list starts from its
  // beginning.
  const auto last = lastGiftId.empty() ? 0 : builder.Text(lastGiftId);
  auto request = inbox::CreateGetGiftsRequestV2(builder, last, showUnopened);
  const auto answer = co_await _session->Send<inbox::GetGiftsResponse>(std::move(builder), request);
  co_return GiftsResponse{ReadAll<const Gift>(answer->gifts()), answer->is_end()};
}

Task<IGiftsAndTrades::Items> InboxManager::RedeemGiftAsync(std::string giftId) {
  // The key holds the id, so that two different gifts do not share one. The lambda copies giftId
  // because the parameter does not outlive this call, while the task does.
  return _changes.Once("gift " + giftId, [this, giftId]() -> Task<Items> {
    WireBuilder builder;
    auto request = inbox::CreateRedeemGiftRequest(builder, builder.Text(giftId));
    const auto answer = co_await _session->Send<inbox::RedeemGiftResponse>(std::move(builder), request);
    auto rewards = GameItem::Read(answer->rewards());
    // Before the signal, so that whoever hears of the claimed gift finds the inventory already
    // told of its rewards.
    AddToInventory(rewards);
    Signal::Dispatch(Indicators::UnopenedGiftClaimed{giftId});
    co_return rewards;
  });
}

Task<RedeemAllGiftsResult> InboxManager::RedeemAllGiftsAsync() {
  return _changes.Once("all gifts", [this]() -> Task<RedeemAllGiftsResult> {
    WireBuilder builder;
    auto request = inbox::CreateRedeemUnclaimedGiftsRequest(builder);
    const auto answer = co_await _session->Send<inbox::RedeemUnclaimedGiftsResponse>(std::move(builder), request);
    RedeemAllGiftsResult result;
    std::vector<std::string> ids;
    for (auto* gift : Entries(answer->gifts())) {
      auto id = GetString(gift->id());
      auto rewards = GameItem::Read(gift->rewards());
      // Has to come before the rewards are moved into the result further down.
      AddToInventory(rewards);
      auto& wrapped = result.GiftablesMap;
      // Looks the id up first, because a vector of pairs would accept it twice. Only wrapped gifts
      // get in, in the order of the answer; RedeemedGifts takes the others as well.
      if (gift->was_wrapped() && std::ranges::find(wrapped, id, &Giftables::value_type::first) == wrapped.end()) {
        wrapped.emplace_back(id, rewards);
      }
      // Copies the id, since the next statement moves it away.
      ids.push_back(id);
      result.RedeemedGifts.push_back({std::move(id), std::move(rewards), gift->was_wrapped()});
    }
    Signal::Dispatch(Indicators::UnopenedGiftsClaimed{std::move(ids)});
    co_return result;
  });
}

Task<IGiftsAndTrades::Items> InboxManager::ExchangeGiftsAsync(Giftables giftables) {
  // One key for all exchanges, whichever gifts they name. The gifts are moved into the lambda,
  // which must live until the task is done.
  return _changes.InTurn("exchange", [this, giftables = std::move(giftables)]() -> Task<Items> {
    WireBuilder builder;
    std::vector<flatbuffers::Offset<inbox::GiftToExchange>> gifts;
    std::vector<Ref<const GameItem>> given;
    for (auto& [id, items] : giftables) {
      const auto text = builder.Text(id);
      gifts.push_back(inbox::CreateGiftToExchange(builder, text, Write(items, builder)));
      // Remembers every item handed over, across all the gifts, to take them out of the inventory
      // after the answer.
      given.insert(given.end(), items.begin(), items.end());
    }
    auto request = inbox::CreateExchangeGiftRequest(builder, builder->CreateVector(gifts));
    const auto answer = co_await _session->Send<inbox::ExchangeGiftResponse>(std::move(builder), request);
    auto rewards = GameItem::Read(answer->rewards());
    // First what was given goes out, then the rewards come in. Both wait for the answer, so a
    // request that throws leaves the inventory as it was.
    TakeIn({}, given);
    AddToInventory(rewards);
    co_return rewards;
  });
}

Task<> InboxManager::ProcessQueuedRewardsAsync() {
  WireBuilder builder;
  auto request = inbox::CreateProcessQueuedRewardsRequest(builder);
  co_await _session->Send<inbox::ProcessQueuedRewardsResponse>(std::move(builder), request);
}

// --- Trades

Task<Ref<const Trade>> InboxManager::FetchTradeAsync(std::string partnerId) {
  WireBuilder builder;
  auto request = inbox::CreateGetTradeRequest(builder, builder.Text(partnerId));
  const auto answer = co_await _session->Send<inbox::GetTradeResponse>(std::move(builder), request);
  // No trade with this partner is an ordinary outcome: the caller gets null and no tracking
  // starts.
  if (!answer->trade()) co_return nullptr;
  // A trade found here need not have been started through StartTradeAsync, so tracking has to be
  // able to begin here too.
  TradeTracker::Instance()->StartTradeTrackingIfNeeded(partnerId);
  co_return std::make_shared<const Trade>(*answer->trade());
}

Task<Ref<const Trade>> InboxManager::StartTradeAsync(std::string partnerId) {
  // Starting, cancelling, changing the state and changing the offer share this key for the same
  // partner. Partners a and b have the keys "trade a" and "trade b", so their trades do not share
  // one.
  return _changes.InTurn("trade " + partnerId, [this, partnerId]() -> Task<Ref<const Trade>> {
    WireBuilder builder;
    auto request = inbox::CreateStartTradeRequest(builder, builder.Text(partnerId));
    const auto answer = co_await _session->Send<inbox::StartTradeResponse>(std::move(builder), request);
    TradeTracker::Instance()->StartTradeTrackingIfNeeded(partnerId);
    // Trade is built from a reference, which Needed gets from the pointer. Unlike FetchTradeAsync,
    // this has no branch that returns null.
    co_return std::make_shared<const Trade>(Needed(answer->trade()));
  });
}

Task<> InboxManager::CancelTradeAsync(std::string partnerId) {
  return _changes.InTurn("trade " + partnerId, [this, partnerId]() -> Task<> {
    WireBuilder builder;
    auto request = inbox::CreateCancelTradeRequest(builder, builder.Text(partnerId));
    co_await _session->Send<inbox::CancelTradeResponse>(std::move(builder), request);
    // Noted only after the answer: if the request throws, the tracker does not take the trade for
    // cancelled.
    TradeTracker::Instance()->UpdateEndState(TradeTracker::EndState::Cancelled);
  });
}

Task<Ref<const Trade>> InboxManager::UpdateTraderStateAsync(std::string partnerId, Trade::TraderState state) {
  return _changes.InTurn("trade " + partnerId, [this, partnerId, state]() -> Task<Ref<const Trade>> {
    WireBuilder builder;
    auto request = inbox::CreateSetTraderStateRequest(builder, builder.Text(partnerId), state);
    const auto answer = co_await _session->Send<inbox::SetTraderStateResponse>(std::move(builder), request);
    TradeTracker::Instance()->UpdateEndState(TradeTracker::StateOf(state));
    const auto trade = std::make_shared<const Trade>(Needed(answer->trade()));
    // Goes by the state in the answer, not by the one asked for. With partner b as TraderTwo,
    // LocalSide is TraderOne; if that side is Collected, the offers of TraderTwo go into the
    // inventory.
    const bool hasCollected = trade->LocalSide(partnerId).State == Trade::TraderState::Collected;
    if (hasCollected) AddToInventory(trade->SideOf(partnerId).Offers);
    co_return trade;
  });
}

Task<Ref<const Trade>> InboxManager::UpdateTradeOfferAsync(std::string partnerId, Items offer) {
  return _changes.InTurn("trade " + partnerId, [this, partnerId, offer = std::move(offer)]() -> Task<Ref<const Trade>> {
    WireBuilder builder;
    // Written in a statement of its own, which fixes the order: first the partner's id, then the
    // items, and last the request that refers to both.
    const auto partner = builder.Text(partnerId);
    auto request = inbox::CreateSetTradeOfferRequest(builder, partner, Write(offer, builder));
    const auto answer = co_await _session->Send<inbox::SetTradeOfferResponse>(std::move(builder), request);
    // The lambda still holds the offer after the wait, as Write only read it. The tracker hears of
    // it once the servers have answered.
    TradeTracker::Instance()->MyItemsUpdated({offer.begin(), offer.end()});
    co_return std::make_shared<const Trade>(Needed(answer->trade()));
  });
}

}  // namespace Vaziza::Inbox
