/*
 * Carries out the gift requests of the inbox: listing, redeeming, exchanging and processing queued
 * rewards. Each method builds a request, awaits the session's answer and converts it. Those that
 * bring items also update the inventory before they return, and redeeming then sends a signal, so
 * its listeners find the inventory already told. Redeeming and exchanging run through _spending
 * under a key that names what is spent.
 */
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "net/WireRead.h"
#include "social/inbox/InboxManager.h"
#include "social/inbox/InboxSignals.h"

namespace Vaziza::Inbox {

namespace inbox = fbs::networking::socket::inbox;
using flatbuffers::GetString;

namespace {

// Refs to const items need a vector of their own. It belongs to the caller, so that it lives for
// as long as the result is used.
InventoryManager::GameItems ToConst(const IGifts::Items& items, std::vector<Ref<const GameItem>>& storage) {
  storage.assign(items.begin(), items.end());
  return storage;
}

void AddToInventory(const IGifts::Items& items) {
  std::vector<Ref<const GameItem>> added;
  TakeIn(ToConst(items, added));
}

flatbuffers::Offset<flatbuffers::Vector<flatbuffers::Offset<fbs::item::GameItem>>> Write(
    const IGifts::Items& items, WireBuilder& builder) {
  std::vector<Ref<const GameItem>> written;
  return GameItem::Serialize(ToConst(items, written), builder);
}

}  // namespace

// --- Gifts

Task<IGifts::GiftsResponse> InboxManager::GetGiftsAsync(std::string lastGiftId, bool showUnopened) {
  WireBuilder builder;
  // An offset of 0 leaves the field out of the request, which asks for the first page.
  const auto last = lastGiftId.empty() ? 0 : builder.Text(lastGiftId);
  auto request = inbox::CreateGetGiftsRequestV2(builder, last, showUnopened);
  const auto answer = co_await _session->Send<inbox::GetGiftsResponse>(std::move(builder), request);
  co_return GiftsResponse{ReadAll<const Gift>(answer->gifts()), answer->is_end()};
}

Task<IGifts::Items> InboxManager::RedeemGiftAsync(std::string giftId) {
  // This method is no coroutine, so its parameter is gone once the task is returned; the lambda
  // needs its own copy. That copy lives in the lambda, which must outlast the task.
  return _spending.Once("gift " + giftId, [this, giftId]() -> Task<Items> {
    WireBuilder builder;
    auto request = inbox::CreateRedeemGiftRequest(builder, builder.Text(giftId));
    const auto answer = co_await _session->Send<inbox::RedeemGiftResponse>(std::move(builder), request);
    auto rewards = GameItem::Read(answer->rewards());
    AddToInventory(rewards);
    if (rewards.empty()) ReloadInventory();  // servers need not say what was in it
    Signal::Dispatch(Indicators::UnopenedGiftClaimed{giftId});
    co_return rewards;
  });
}

Task<RedeemAllGiftsResult> InboxManager::RedeemAllGiftsAsync() {
  return _spending.Once("all gifts", [this]() -> Task<RedeemAllGiftsResult> {
    WireBuilder builder;
    auto request = inbox::CreateRedeemUnclaimedGiftsRequest(builder);
    const auto answer = co_await _session->Send<inbox::RedeemUnclaimedGiftsResponse>(std::move(builder), request);
    RedeemAllGiftsResult result;
    std::vector<std::string> ids;
    // Gathers the rewards of all gifts, so that the inventory is told once and not for each gift.
    std::vector<Ref<const GameItem>> all;
    for (auto* gift : Entries(answer->gifts())) {
      auto id = GetString(gift->id());
      auto rewards = GameItem::Read(gift->rewards());
      all.insert(all.end(), rewards.begin(), rewards.end());
      auto& wrapped = result.GiftablesMap;
      // A wrapped gift that is listed twice enters GiftablesMap once, with its first rewards. Ids
      // a, b, a give two entries there, but three in RedeemedGifts and in the signal.
      if (gift->was_wrapped() && std::ranges::find(wrapped, id, &Giftables::value_type::first) == wrapped.end()) {
        wrapped.emplace_back(id, rewards);
      }
      ids.push_back(id);
      result.RedeemedGifts.push_back({std::move(id), std::move(rewards), gift->was_wrapped()});
    }
    TakeIn(all);
    Signal::Dispatch(Indicators::UnopenedGiftsClaimed{std::move(ids)});
    co_return result;
  });
}

Task<IGifts::Items> InboxManager::ExchangeGiftsAsync(Giftables giftables) {
  std::string key = "exchange";
  // Gifts a and b give the key "exchange a b". The order counts: b and a give another key.
  for (auto& each : giftables) key += " " + each.first;
  return _spending.Once(std::move(key), [this, giftables = std::move(giftables)]() -> Task<Items> {
    WireBuilder builder;
    std::vector<flatbuffers::Offset<inbox::GiftToExchange>> gifts;
    std::vector<Ref<const GameItem>> given;
    for (auto& [id, items] : giftables) {
      // FlatBuffers does not allow a string or vector to be built inside an open table, so the id
      // and the items are written before the gift that refers to them.
      const auto text = builder.Text(id);
      gifts.push_back(inbox::CreateGiftToExchange(builder, text, Write(items, builder)));
      given.insert(given.end(), items.begin(), items.end());
    }
    auto request = inbox::CreateExchangeGiftRequest(builder, builder->CreateVector(gifts));
    const auto answer = co_await _session->Send<inbox::ExchangeGiftResponse>(std::move(builder), request);
    auto rewards = GameItem::Read(answer->rewards());
    // What was given and what came back go to the inventory in one call, and only after the
    // answer. If the request throws, the inventory keeps the given items.
    TakeIn(std::vector<Ref<const GameItem>>(rewards.begin(), rewards.end()), given);
    co_return rewards;
  });
}

Task<> InboxManager::ProcessQueuedRewardsAsync() {
  WireBuilder builder;
  auto request = inbox::CreateProcessQueuedRewardsRequest(builder);
  // The answer holds nothing that is used here; awaiting it lets a failure reach the caller.
  co_await _session->Send<inbox::ProcessQueuedRewardsResponse>(std::move(builder), request);
}

}  // namespace Vaziza::Inbox
