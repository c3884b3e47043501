/*
 * Sends what the user asks or does in an event to the servers and carries the answers back into
 * the client's state. The plain reads build a request, wait and return what they parsed, though
 * GetInfoAsync also keeps its result. Deeds run under a key in _spending, and votes, pranks and
 * donations go through Act, which can read the room again. Once an answer is there, items are
 * booked first, then the wallet is applied, then room, streak or theme follow, and signals come
 * last. The event can change during any wait, so IsStill is asked before the state of the running
 * one is touched.
 */
#include "analytics/EventTracker.h"
#include "analytics/IAnalyticsManager.h"
#include "avatar/ClothingDescriptor.h"
#include "avatar/Outfit.h"
#include "core/Log.h"
#include "events/DonateResult.h"
#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventRanks.h"
#include "events/EventSignals.h"
#include "events/EventWallet.h"
#include "events/PrankResult.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "net/LookAnew.h"
#include "net/WireRead.h"
#include "social/Crew.h"
#include "social/User.h"

// What is asked of the event service.
namespace Vaziza::Events {

namespace events = fbs::networking::socket::events;

namespace {

// Stands for one piece of the collectible, in the form that Book takes for used items. An empty id
// gives an empty list, so nothing is booked as used.
std::vector<Ref<const GameItem>> Collectible(std::string_view id) {
  if (id.empty()) return {};
  return {std::make_shared<GameItem>(
      GameItem{.Id = std::string(id), .Type = fbs::item::GameItemType::Collectible, .Amount = 1})};
}

// Without a tracker the call does nothing. Tickets may be none, as for scavenging, which is still
// tracked as an action.
void Track(int64_t ticketsWon, std::optional<int64_t> tickets, bool isDoubled = false, bool isHelped = false) {
  if (auto* tracker = EventTracker::Instance()) tracker->EventActionExecuted(ticketsWon, tickets, isDoubled, isHelped);
}

}  // namespace

// An event that has begun meanwhile came with all that the user has for it.
void EventManager::Book(const std::string& eventId, const Rewards& rewards, std::vector<Ref<const GameItem>> used) {
  // If another event runs by now, won collectibles and all used items are dropped, but other
  // rewards are still taken in. Say 50 coins and a collectible were won and a helper was used:
  // only the coins are booked.
  std::vector<Ref<const GameItem>> won(rewards.begin(), rewards.end());
  if (!IsStill(eventId)) {
    std::erase_if(won, [](auto& item) { return item->Type == fbs::item::GameItemType::Collectible; });
    used.clear();
  }
  TakeIn(std::move(won), std::move(used));
}

// It may count without an answer: then somebody wants something else by now, or one is at another stage.
template <class F>
std::invoke_result_t<F&> EventManager::Act(std::string key, F work) {
  // The work is a lambda whose captures live in the lambda itself and not in its coroutine's
  // frame, so it must be kept alive until its task has ended. That is why it is moved along and
  // not passed by reference.
  return OrLookAnew(_spending, _spending.Once(std::move(key), std::move(work)), [this]() -> Task<> {
    // Index 0 is the empty room, for which there is nothing to read again. _room and _roomId are
    // looked at when this runs, not when the deed began, so a user who has left causes no request.
    if (_room.index() > 0) co_await FetchEventRoomDataAsync(_roomId);
  });
}

// --- To read

Task<Ref<const EventInfo>> EventManager::GetInfoAsync() {
  if (!_event) co_return nullptr;
  // Copied before the wait, since _event may be another one when the answer comes.
  const auto eventId = _event->EventId;
  WireBuilder builder;
  const auto request = events::CreateGetEventInfoRequest(builder, builder.Text(eventId));
  const auto answer = co_await AskServer<events::GetEventInfoResponse>(std::move(builder), request);
  auto info = EventInfo::Read(Needed(answer->event_info()));
  // A late answer must not overwrite what is known of a newer event. The caller still gets it, but
  // it is neither kept nor announced.
  if (IsStill(eventId)) {
    _info = info;
    Signal::Announce(EventInfoUpdated{});
  }
  co_return info;
}

Task<EventLeaderboard> EventManager::GetLeaderboardAsync(std::string eventId, int theme,
                                                         fbs::events::LeaderboardType type, int page) {
  // Strings have to be in the buffer before the table that refers to them is begun, as FlatBuffers
  // cannot nest them. Theme and page are narrowed to the 8 and 16 bits they have on the wire.
  WireBuilder builder;
  const auto request = events::CreateGetLeaderboardRequestV2(builder, builder.Text(eventId), Saturate<uint8_t>(theme),
                                                             Saturate<uint16_t>(page), type);
  // The answer is a temporary that lives to the end of this statement, so Read must copy what it
  // needs and keep no pointer into it.
  co_return EventLeaderboard::Read(
      *co_await AskServer<events::GetLeaderboardResponseV2>(std::move(builder), request));
}

Task<LocalEventRanks> EventManager::GetLocalRanksAsync(std::string eventId, int theme) {
  WireBuilder builder;
  const auto request = events::CreateGetLocalRanksRequest(builder, builder.Text(eventId), Saturate<uint8_t>(theme));
  co_return LocalEventRanks::Read(*co_await AskServer<events::GetLocalRanksResponse>(std::move(builder), request));
}

Task<TierRank> EventManager::GetTierRewardsAsync(std::string eventId, int theme, fbs::events::TierType type) {
  WireBuilder builder;
  const auto request =
      events::CreateGetTierRewardsRequestV2(builder, builder.Text(eventId), Saturate<uint8_t>(theme), type);
  co_return TierRank::Read(*co_await AskServer<events::GetTierRewardsResponseV2>(std::move(builder), request));
}

Task<StylePair> EventManager::GetContestantsAsync(std::string eventId) {
  WireBuilder builder;
  const auto request = events::style::CreateGetContestantsRequest(builder, builder.Text(eventId));
  const auto answer = co_await AskServer<events::style::GetContestantsResponse>(std::move(builder), request);
  StylePair pair{StyleContestant::Read(answer->contestant_a()), StyleContestant::Read(answer->contestant_b())};
  // A set, so that a piece worn by both contestants is asked for once. With pieces a and b on one
  // and b and c on the other, a, b and c are loaded.
  std::set<std::string> ids;
  for (auto& contestant : pair) {
    for (auto& piece : contestant.Outfit->Clothing()) ids.insert(piece.DescriptorId);
  }
  co_await LoadDescriptors<ClothingDescriptor>({ids.begin(), ids.end()});
  for (auto& contestant : pair) {  // an aura would hide the look
    // Each contestant gets a new outfit and the one read before is left as it was. The auras'
    // descriptors have been loaded too, since the ids were gathered earlier.
    contestant.Outfit = std::make_shared<Outfit>(contestant.Outfit->WithoutType(fbs::clothing::ClothingType::Aura));
  }
  co_return pair;
}

// --- To do

Task<EventManager::Rewards> EventManager::ClaimCrewChestTierAsync(std::string eventId, std::string cycleId, int tier) {
  // Tier and cycle are both in the key, so tier 2 of cycle c7 runs as "claim 2 of c7" and is told
  // apart from tier 3 or from another cycle.
  return _spending.Once(fmt::format("claim {} of {}", tier, cycleId), [=, this]() -> Task<Rewards> {
    WireBuilder builder;
    const auto event = builder.Text(eventId), cycle = builder.Text(cycleId);
    const auto request = events::CreateClaimCrewChestCycleTierRequest(builder, event, cycle, Saturate<uint8_t>(tier));
    const auto answer = co_await AskServer<events::ClaimCrewChestCycleTierResponse>(std::move(builder), request);
    auto rewards = GameItem::Read(answer->rewards());
    Book(eventId, rewards);
    const auto& user = User::Local();
    const auto type = _event ? AnalyticsName(_event->Type) : std::nullopt;
    // A user without a crew, or no user at all, is logged with an empty crew id, and an event type
    // without a name for analytics with an empty type.
    Analytics::Log(Analytics::ClaimedCrewBonusReward{.event_id = eventId,
                                                     .crew_id = user && user->Crew ? user->Crew->Id : "",
                                                     .event_type = type.value_or(""),
                                                     .index = tier,
                                                     .id = cycleId});
    co_return rewards;
  });
}

Task<Ref<const LuckyTokenBoost>> EventManager::BuyBoostAsync(std::string eventId, int theme, int steps,
                                                             bool isForEntry) {
  using Boost = Ref<const Events::LuckyTokenBoost>;
  // Two keys keep the user's own boost and that of the look apart. Event, theme and steps are not
  // part of them, so a purchase of 1 step and one of 5 share a key.
  return _spending.Once(isForEntry ? "boost of the look" : "boost", [=, this]() -> Task<Boost> {
    WireBuilder builder;
    const auto event = builder.Text(eventId);
    const auto index = Saturate<uint8_t>(theme), count = Saturate<uint8_t>(steps);
    // Generic because the two requests have answers of different types with the same fields. It
    // captures by reference, which holds as it is called only while this coroutine's frame exists.
    const auto take = [&](const auto& answer) {
      auto boost = Events::LuckyTokenBoost::Read(answer->ltb());
      const auto page = FindTheme(eventId, theme);
      // No boost in the answer leaves the theme as it was, and so does a theme that is not found.
      // The wallet is applied in either case, and before the announcement, so that listeners find
      // both up to date.
      if (boost && page && !isForEntry) page->Ltb = boost;
      if (boost && page && isForEntry && page->Style) page->Style->EntryLtb = boost;
      ApplyWallet(eventId, answer->event_wallet());
      if (boost) AnnounceTheme();
      return boost;
    };
    if (isForEntry) {
      const auto request = events::style::CreateIncrementEntryLuckyTokenBoostRequest(builder, event, index, count);
      co_return take(
          co_await AskServer<events::style::IncrementEntryLuckyTokenBoostResponse>(std::move(builder), request));
    }
    const auto request = events::CreateIncrementLuckyTokenBoostRequest(builder, event, index, count);
    co_return take(co_await AskServer<events::IncrementLuckyTokenBoostResponse>(std::move(builder), request));
  });
}

Task<> EventManager::SubmitOutfitAsync(std::string eventId, int theme, Ref<const Outfit> outfit) {
  // The outfit must not be null, since its id is read for the key before any request is built.
  return _spending.Once("submit " + outfit->Id().ToString(), [=, this]() -> Task<> {
    WireBuilder builder;
    const auto event = builder.Text(eventId);
    // Each piece is written into the buffer first and only its offset is collected; the vector of
    // offsets follows, and last the table that points to it.
    std::vector<flatbuffers::Offset<fbs::clothing::ClothingEntity>> clothing;
    for (auto& piece : outfit->Clothing()) clothing.push_back(piece.Serialize(builder));
    const auto request = events::style::CreateSubmitOutfitRequest(builder, event, Saturate<uint8_t>(theme),
                                                                  builder->CreateVector(clothing));
    // Nothing in the answer is used, but the wait matters: if it throws, the outfit is not noted
    // as submitted and no theme is announced.
    co_await AskServer<events::style::SubmitOutfitResponse>(std::move(builder), request);
    const auto page = FindTheme(eventId, theme);
    if (page && page->Style) page->Style->Submission = outfit;
    AnnounceTheme();
  });
}

Task<StyleVote> EventManager::VoteAsync(std::string eventId, uint32_t entryId, bool useMagicGlasses) {
  // The entry is not in the key, so a vote for one contestant and a vote for the other count as
  // the same deed.
  return Act("vote", [=, this]() -> Task<StyleVote> {
    WireBuilder builder;
    const auto request =
        events::style::CreateJudgeContestantsRequest(builder, builder.Text(eventId), entryId, useMagicGlasses);
    const auto answer = co_await AskServer<events::style::JudgeContestantsResponse>(std::move(builder), request);
    Book(eventId, GameItem::Read(answer->action_rewards()), Collectible(useMagicGlasses ? "magic_glasses" : ""));
    ApplyWallet(eventId, answer->event_wallet());
    Track(answer->tickets_won(), answer->tickets(), false, useMagicGlasses);
    // The user may have left or another event may have begun during the wait. Then get_if gives
    // null, or is not asked at all, and no room is changed.
    if (auto* room = IsStill(eventId) ? std::get_if<StyleRoom>(&_room) : nullptr) {
      room->BaseTickets = answer->current_base_tickets();
      room->Combo = answer->combo();
    }
    auto vote = StyleVote::Read(*answer);
    // Taken after ApplyWallet, so the vote shows the wallet as it is after this answer and not
    // before.
    vote.Wallet = _wallet;
    co_return vote;
  });
}

Task<PrankResult> EventManager::PrankAsync(std::string eventId, std::string userId, PrankHelper helper) {
  return Act("prank " + userId, [=, this]() -> Task<PrankResult> {
    WireBuilder builder;
    const auto event = builder.Text(eventId), user = builder.Text(userId);
    const auto request = events::prank::CreatePrankRequest(builder, event, user, helper);
    const auto answer = co_await AskServer<events::prank::PrankResponse>(std::move(builder), request);
    const auto used = helper == PrankHelper::SuccessHelper  ? "stage_success_helper"
                      : helper == PrankHelper::TicketHelper ? "stage_tickets_helper"
                                                            : "";
    // Rewards count only for a prank that succeeded, but the helper is used up either way. A
    // failed prank with the ticket helper books no rewards and one stage_tickets_helper as used.
    Book(eventId, answer->success() ? GameItem::Read(answer->action_rewards()) : Rewards(), Collectible(used));
    ApplyWallet(eventId, answer->event_wallet());
    Track(answer->tickets_won(), answer->tickets(), helper == PrankHelper::TicketHelper,
          helper == PrankHelper::SuccessHelper);
    // Only an event that already has a streak gets the new numbers; one without it does not gain
    // one here.
    if (IsStill(eventId) && _event->Streak) {
      _event->Streak = {answer->current_streak(), answer->current_streak_bonus()};
    }
    auto result = PrankResult::Read(*answer);
    result.Wallet = _wallet;
    if (auto* room = IsStill(eventId) ? std::get_if<PrankRoom>(&_room) : nullptr) {
      // BaseTickets and SignUrl of the room go by StageIndex, so both change with it. The signal
      // comes after this, for listeners that look at the room.
      room->StageIndex = result.StageIndex;
      room->NextPrankChance = result.NextPrankChance;
    }
    Signal::Announce(PrankOccurring{userId});
    co_return result;
  });
}

Task<DonateResult> EventManager::DonateAsync(std::string eventId, DonateTrack track, DonateHelper helper,
                                             Ref<const GameItem> given) {
  // The key holds the number of the track alone, so donations to different tracks are told apart,
  // but not those with another helper or item.
  return Act(fmt::format("donate {}", int(track)), [=, this]() -> Task<DonateResult> {
    WireBuilder builder;
    // The client's track is cast to that of the wire, so both enums must keep the same numbers.
    // The given item is not sent; it only matters for the booking below.
    const auto request = events::donate::CreateDonateRequest(builder, builder.Text(eventId),
                                                             events::donate::DonateTrack(track), helper);
    const auto answer = co_await AskServer<events::donate::DonateResponse>(std::move(builder), request);
    Book(eventId, GameItem::Read(answer->action_rewards()), {given});
    ApplyWallet(eventId, answer->event_wallet());
    Track(answer->tickets_won(), answer->tickets(), helper == DonateHelper::TicketHelper,
          helper == DonateHelper::SuccessHelper);
    auto result = DonateResult::Read(*answer);
    if (IsStill(eventId)) TakeDonation(track, result);
    Signal::Announce(DonateOccurring{track});
    co_return result;
  });
}

Task<ScavengeResult> EventManager::ScavengeAsync(std::string eventId, std::string userId) {
  // Goes to _spending directly and not through Act, so the room is not read again if this fails.
  return _spending.Once("scavenge " + userId, [=, this]() -> Task<ScavengeResult> {
    WireBuilder builder;
    const auto event = builder.Text(eventId), user = builder.Text(userId);
    const auto request = events::donate::CreateScavengeRequest(builder, event, user);
    const auto answer = co_await AskServer<events::donate::ScavengeResponse>(std::move(builder), request);
    auto result = ScavengeResult::Read(*answer);
    Book(eventId, result.Rewards);
    ApplyWallet(eventId, answer->event_wallet());
    Track(0, std::nullopt);
    Signal::Announce(ScavengeOccurring{userId, {}, {result.Rewards.begin(), result.Rewards.end()}});
    co_return result;
  });
}

// The boost itself begins when the servers say so, for all who are there.
Task<bool> EventManager::StartSuperBoostAsync(std::string eventId, std::string collectibleId) {
  // An Error on the way becomes false and a warning in the log, while other exceptions pass
  // through. The collectible is booked after the answer, so a refused start does not use it up.
  try {
    co_await _spending.Once("super boost", [=, this]() -> Task<> {
      WireBuilder builder;
      const auto event = builder.Text(eventId), collectible = builder.Text(collectibleId);
      const auto request = events::CreateStartPartyTimeRequest(builder, event, collectible);
      co_await AskServer<events::StartPartyTimeResponse>(std::move(builder), request);
      Book(eventId, {}, Collectible(collectibleId));
    });
  } catch (const Error& error) {
    Log::Warning("Super boost: {}", error.Message());
    co_return false;
  }
  co_return true;
}

Task<> EventManager::RefillEnergyAsync(std::string eventId, std::string collectibleId) {
  return _spending.Once("refill energy", [=, this]() -> Task<> {
    WireBuilder builder;
    const auto event = builder.Text(eventId), collectible = builder.Text(collectibleId);
    const auto request = events::CreateRefillEnergyRequest(builder, event, collectible);
    const auto answer = co_await AskServer<events::RefillEnergyResponse>(std::move(builder), request);
    Book(eventId, {}, Collectible(collectibleId));
    if (answer->energy() && _wallet && IsStill(eventId)) {
      // The wallet is shared with whoever asked for it, such as the result of an earlier vote. A
      // copy with only the energy replaced leaves theirs unchanged and gives UpdateWallet a new
      // one.
      auto wallet = std::make_shared<EventWallet>(*_wallet);
      wallet->Energy = Energy(*answer->energy());
      UpdateWallet(std::move(wallet));
    }
    if (auto* tracker = EventTracker::Instance()) {
      // Any id but the small refill is tracked as a full one, so a new size would need a case of
      // its own.
      if (collectibleId == "energy_refill_small") tracker->HalfEnergyUsed();
      else tracker->MaxEnergyUsed();
    }
  });
}

}  // namespace Vaziza::Events
