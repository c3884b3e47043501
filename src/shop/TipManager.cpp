/*
 * Sends tips, and reads, empties and tidies tip jars. The hard part is a tip whose answer never
 * comes: it may have been given all the same, and sending it again would cost the user twice. So
 * each attempt is noted by its target before it is sent, and struck off once its fate is known.
 * Late answers, reactions in the room and the inventory's count serve as evidence, which
 * HasArrived weighs. Jar requests are simpler: each asks once, and those that change something go
 * through the same spending guard.
 */
#include "shop/TipManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/MessageEvents.h"
#include "base/Numbers.h"
#include "core/signals/AppSignals.h"
#include "items/AskServer.h"
#include "items/GameItemExtensions.h"
#include "items/InventoryManager.h"
#include "net/Session.h"
#include "net/WireRead.h"
#include "rooms/voice/IRoomChannelManager.h"
#include "rooms/voice/RoomChannel.h"
#include "shop/Rewards.h"
#include "social/User.h"

namespace Vaziza {

MODULE_CLASS(TipManager)

namespace room = fbs::networking::socket::room;
namespace tip_jar = fbs::networking::socket::room::tip_jar;

namespace {

// Offset 0 makes FlatBuffers leave the field out, so the server sees no text rather than an empty
// one.
flatbuffers::Offset<flatbuffers::String> Optional(WireBuilder& builder, const std::string& text) {
  return text.empty() ? 0 : builder.Text(text);
}

int64_t CountOwned(const GameItem& item) { return Module::Get<IInventoryManager>().GetItemCount(item.Key()); }

// Needs both Item and ReceivedValue, which it dereferences. The fee is the difference of their
// worth in gold: if 100 is given and 70 arrives, it logs 70 to the recipient and a fee of 30.
void Report(const ITipManager::Tip& tip) {
  auto text = [](const std::string& value) { return value.empty() ? std::nullopt : std::optional(value); };
  const int64_t received = GoldValueMultipliedByAmount(*tip.ReceivedValue);
  Analytics::TippingSentTip sent{
      .amount_to_recipient = Saturate<int>(double(received)),
      .fee_collected = Saturate<int>(double(GoldValueMultipliedByAmount(*tip.Item) - received)),
      .currency = std::string(AnalyticsName(*tip.Item)),
      .message = tip.Message,
      .sent_to_user_id = tip.Receiver ? text(tip.Receiver->Id) : std::nullopt,
      .sent_to_username = tip.Receiver ? text(tip.Receiver->Name) : std::nullopt,
      .sent_to_tip_jar_id = text(tip.TipJarId),
      .sent_in_vw_room_id = text(tip.RoomId),
      .sent_in_vw_room_name = text(tip.RoomName),
      .sent_in_vw_room_user_count = tip.RoomUserCount};
  // Outside a room, or without the channel module, the three voice fields keep their defaults.
  const auto* channels = tip.RoomId.empty() ? nullptr : Module::TryGet<IRoomChannelManager>();
  if (channels) {
    auto isVoice = [](const Ref<RoomChannel>& channel) { return channel && channel->IsVoiceChannel(); };
    sent.sent_in_vw_recipient_in_voice = tip.Receiver && isVoice(channels->GetUserChannel(tip.Receiver->Id));
    sent.sent_in_vw_sender_in_voice = isVoice(channels->JoinedChannel());
    sent.sent_in_vw_live_broadcast_enabled =
        std::ranges::any_of(channels->GetChannels(), [](auto& channel) { return channel->IsLiveBroadcast(); });
  }
  Analytics::Log(sent);
}

}  // namespace

Task<> TipManager::LoadAsync(Ref<AsyncContext>) {
  // Options belong to a session, so a new one asks again.
  ListenWhileLoaded<Signals::SessionBegin>([this](auto&) { _options.clear(); });
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    // A lost connection keeps the attempts, since a retry after it needs them. Only when the user
    // leaves are they dropped.
    if (end.UserLeft()) _unanswered.clear();
  });
  ListenWhileLoaded<ServerMessage<room::SendTipResponse>>([this](auto& message) {
    const auto* session = Session::Instance();
    // An awaited answer goes to the SendTipAsync that waits for it. Only one that nobody awaits
    // any more is dealt with here.
    if (!session || session->IsAwaited(message.Id)) return;
    // Too late for whoever asked, but the tip has been given.
    for (auto& [target, attempt] : _unanswered) {
      // One answer marks one attempt: exchange returns the old flag, so those already seen are
      // passed over and the first unseen one ends the loop.
      if (!std::exchange(attempt.IsSeen, true)) break;
    }
    if (auto* inventory = InventoryManager::Instance()) inventory->ReloadSoon();
  });
  ListenWhileLoaded<ServerMessage<room::TipReactionEvent>>([this](auto& message) {
    const auto& user = User::Local();
    // Others' tips cause this event too, and say nothing about an attempt of this user.
    if (!user || flatbuffers::GetString(message.Content->sender_id()) != user->Id) return;
    const auto attempt = _unanswered.find(flatbuffers::GetString(message.Content->receiver_id()));
    if (attempt != _unanswered.end()) attempt->second.IsSeen = true;
  });
  co_return;
}

Task<std::vector<Ref<const GameItem>>> TipManager::GetTipOptions() {
  // An empty list isn't taken for a cached one: if no option was left, the next call asks again.
  if (!_options.empty()) co_return _options;
  WireBuilder builder;
  const auto request = tip_jar::CreateGetTipOptionsRequest(builder);
  const auto answer = co_await AskServer<tip_jar::GetTipOptionsResponse>(std::move(builder), request);
  auto options = Shop::ReadRewards(answer->options());
  // Drops what has no worth in gold. The stable sort then puts the cheapest first and keeps the
  // server's order among equals.
  std::erase_if(options, [](auto& option) { return GoldValueMultipliedByAmount(*option) <= 0; });
  std::ranges::stable_sort(options, {}, [](auto& option) { return GoldValueMultipliedByAmount(*option); });
  co_return _options = std::move(options);
}

// Runs in this order: check what became of the last attempt at this target, note the new one,
// send, settle, report. Throws if the tip is refused or if its fate stays unknown.
Task<> TipManager::SendTipAsync(Tip tip) {
  const auto target = tip.Type() == TipType::TipJar ? tip.TipJarId : tip.Receiver ? tip.Receiver->Id : "";
  if (target.empty()) throw Error("Nobody is there to receive the tip");
  // Two taps tip once. Something else is another tip, and begins when it is known what has become of the one before.
  auto key = fmt::format("tip {} {} for {}: {}", tip.Item->Amount, tip.Item->Key().ToString(), target, tip.Message);
  auto send = [this, tip = std::move(tip), target]() -> Task<> {
    // An attempt is still noted here only if its fate was left open. If it was the same item and
    // amount and turns out to have arrived, this call counts as that tip: it is reported, and
    // nothing is sent.
    if (const auto last = _unanswered.find(target); last != _unanswered.end()) {
      const auto& item = *last->second.Item;
      const bool isSame = item.Key() == tip.Item->Key() && item.Amount == tip.Item->Amount;
      if (isSame && co_await HasArrived(target)) co_return Report(tip);
    }
    WireBuilder builder;
    const auto receiver = builder.Text(target), roomId = Optional(builder, tip.RoomId),
               message = Optional(builder, tip.Message), instance = Optional(builder, tip.InstanceId);
    const auto item = tip.Item->Serialize(builder);
    const auto request = room::CreateSendTipRequest(builder, receiver, item, roomId, message, tip.IsAnonymous,
                                                    tip.Type(), instance);
    // Noted before sending, while the count is still the old one. Whoever owns 10 and gives 3 gets
    // Left = 7, and a later count of 7 shows that the tip went through.
    _unanswered[target] = {tip.Item, CountOwned(*tip.Item) - tip.Item->Amount};
    bool isAnswered = true;
    try {
      co_await AskServer<room::SendTipResponse>(std::move(builder), request);
    } catch (const NoAnswerException&) {
      // Only a flag, because C++ allows no co_await inside a catch block and HasArrived has to
      // wait.
      isAnswered = false;
    } catch (const ServerErrorException&) {
      // The server has refused, so there is nothing to find out later, and a retry may send at
      // once.
      _unanswered.erase(target);
      throw;
    }
    if (isAnswered) {
      _unanswered.erase(target);
      TakeIn({}, std::span(&tip.Item, 1));
    } else if (!co_await HasArrived(target)) {
      // The attempt stays noted, so the next try at this target begins by checking it.
      throw NoAnswerException();
    }
    Report(tip);
  };
  // Two guards with different keys: the outer one joins calls for the very same tip, the inner one
  // lines up different tips to one target. The line matters because _unanswered has room for one
  // attempt per target.
  return _spending.Once(std::move(key), [this, target, send = std::move(send)]() -> Task<> {
    return _spending.InTurn("tips for " + target, send);
  });
}

// The room tells everybody who is there, and what the user has left tells, too.
Task<bool> TipManager::HasArrived(std::string target) {
  auto* inventory = InventoryManager::Instance();
  if (inventory) {
    inventory->Reload();
    co_await inventory->WhenLoaded();
  }
  // Looked up only after the wait: the user may have left meanwhile, which clears the map and
  // would make an earlier iterator invalid.
  const auto attempt = _unanswered.find(target);
  if (attempt == _unanswered.end()) co_return false;
  // Either sign will do. The count must match exactly: with Left = 7, a count of 10 or 8 doesn't
  // prove the tip.
  const bool hasArrived = attempt->second.IsSeen || CountOwned(*attempt->second.Item) == attempt->second.Left;
  if (hasArrived) _unanswered.erase(attempt);
  else if (inventory && !inventory->IsSure()) throw NoAnswerException();  // whoever tries again would perhaps give it twice
  co_return hasArrived;
}

// --- Jars

Task<Ref<TipJar>> TipManager::GetTipJarAsync(Jar jar) {
  WireBuilder builder;
  const auto id = builder.Text(jar.Id), roomId = builder.Text(jar.RoomId), instance = Optional(builder, jar.InstanceId);
  const auto request = tip_jar::CreateGetTipJarRequest(builder, id, roomId, instance);
  const auto answer = co_await AskServer<tip_jar::GetTipJarResponse>(std::move(builder), request);
  co_return TipJar::Read(Needed(answer->tip_jar()));
}

Task<TipJarRecentTipsResult> TipManager::GetTipJarRecentTipsAsync(Jar jar, int page) {
  WireBuilder builder;
  const auto roomId = builder.Text(jar.RoomId), instance = Optional(builder, jar.InstanceId);
  const auto request = tip_jar::CreateGetRecentTipsRequest(builder, roomId, Saturate<uint32_t>(page), instance);
  const auto answer = co_await AskServer<tip_jar::GetRecentTipsResponse>(std::move(builder), request);
  auto tips = ReadAll(answer->recent_tips(), TipJarRecentTip::Read);
  std::vector<CurrencyCost> currencies;
  for (auto& tip : tips) currencies.push_back(tip->Item);
  // The tips are handed out only when this is done, so whoever shows them needn't wait again.
  co_await LoadCurrencies(std::move(currencies));  // as what they are shown
  co_return {std::move(tips), answer->has_more()};
}

Task<TipJarTopTippersResult> TipManager::GetTopTippersAsync(Jar jar, int page) {
  WireBuilder builder;
  const auto roomId = builder.Text(jar.RoomId), instance = Optional(builder, jar.InstanceId);
  const auto request = tip_jar::CreateGetTopTippersRequest(builder, roomId, Saturate<uint32_t>(page), instance);
  const auto answer = co_await AskServer<tip_jar::GetTopTippersResponse>(std::move(builder), request);
  co_return {ReadAll(answer->top_tippers(), [](const fbs::room::TipJarTopTipper& table) {
    return TipJarTopTipper{User::Get(table.user()), CurrencyCost::Read(table.total_tipped())};
  }), answer->has_more()};
}

// Keyed by the jar, so that a second tap doesn't claim it twice. The lambda copies jar and
// roomName because it runs on after this call has returned.
Task<std::optional<CurrencyCost>> TipManager::ClaimTipJarAsync(Jar jar, std::string roomName) {
  return _spending.Once("claim " + jar.Id, [=]() -> Task<std::optional<CurrencyCost>> {
    WireBuilder builder;
    const auto id = builder.Text(jar.Id), roomId = builder.Text(jar.RoomId),
               instance = Optional(builder, jar.InstanceId);
    const auto request = tip_jar::CreateClaimTipJarRequest(builder, id, roomId, instance);
    const auto answer = co_await AskServer<tip_jar::ClaimTipJarResponse>(std::move(builder), request);
    // An empty jar is no error: the inventory and the analytics stay untouched.
    if (!answer->claimed_item()) co_return std::nullopt;
    const auto claimed = CurrencyCost::Read(answer->claimed_item());
    // Adds what was claimed to the local count without a reload. If there is no inventory, the
    // claim is still logged and returned.
    if (auto* inventory = InventoryManager::Instance()) inventory->AddAmount(claimed);
    Analytics::Log(
        Analytics::TippingClaimedTipJar{.amount_collected = claimed.Amount,
                                        .currency_collected = std::string(AnalyticsName(ToGameItemType(claimed.Type))),
                                        .room_name = roomName,
                                        .room_id = jar.RoomId,
                                        .tip_jar_id = jar.Id});
    co_return claimed;
  });
}

Task<> TipManager::DeleteTipAsync(std::string tipId, Jar jar) {
  return _spending.Once("delete " + tipId, [=]() -> Task<> {
    WireBuilder builder;
    const auto id = builder.Text(tipId), roomId = builder.Text(jar.RoomId), instance = Optional(builder, jar.InstanceId);
    const auto request = tip_jar::CreateDeleteRecentTipMessageRequest(builder, id, roomId, instance);
    co_await AskServer<tip_jar::DeleteRecentTipMessageResponse>(std::move(builder), request);
  });
}

}  // namespace Vaziza
