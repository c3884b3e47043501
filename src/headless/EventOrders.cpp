/*
 * Carries out the orders about the season, missions and the running event. Each takes its words
 * apart, compares them with what the managers know and throws an Error with a reason before
 * anything is spent or claimed; only then does it call the manager. Prank, donate and scavenge
 * belong to a room: they also make sure that the right kind of event room is there, and await the
 * approach given to the constructor before they act. The two "know" orders answer "null" when
 * there is no season or event.
 */
#include "headless/EventOrders.h"

#include <nlohmann/json.hpp>

#include "core/Async.h"
#include "events/CrewChestCycle.h"
#include "events/DonateResult.h"
#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventWallet.h"
#include "events/PrankResult.h"
#include "events/missions/MissionsManager.h"
#include "events/season/Season.h"
#include "events/season/SeasonPassManager.h"
#include "events/season/SeasonQuest.h"
#include "headless/GoodsOrders.h"
#include "items/BackpackManager.h"
#include "items/GameItem.h"
#include "rooms/RoomInfo.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza {

namespace {

SeasonPassManager& Seasons() { return *SeasonPassManager::Instance(); }

// Right after signing in it is on its way.
Task<Ref<const Season>> FindSeason() {
  // Waiting ends when the season is no longer awaited, which may also mean that there is none. So
  // the result can be null: KnowSeason tells that, while CurrentSeason makes an Error of it.
  co_await WaitFor([] { return !Seasons().IsAwaited(); });
  co_return Seasons().CurrentSeason();
}

Task<Ref<const Season>> CurrentSeason() {
  auto season = co_await FindSeason();
  if (!season) throw Error("there is no season now");
  co_return season;
}

// --- The season

Task<> BuyTier(size_t place) {
  const auto season = co_await CurrentSeason();
  const auto tiers = season->Tiers();
  if (place >= tiers.size()) throw Error("there is no such tier");
  // Places count from 0 and tier numbers from 1. Buying place 4 with tier 2 reached takes 4 + 1 -
  // 2 = 3 tiers; place 1 would give 0 and is refused below. A negative number, before the first
  // tier, counts as 0.
  const int32_t reached = std::max(season->CurrentTier().Number, 0), more = static_cast<int32_t>(place) + 1 - reached;
  if (more < 1) throw Error("that tier is reached already");
  if (!season->TierPurchaseCost) throw Error("no tiers are for sale");
  // The cost is that of one tier, so it is multiplied by all tiers on the way. The manager gets
  // the place of the last one, not how many there are.
  MustPay(season->TierPurchaseCost->MultipliedBy(more));
  co_await Seasons().PurchaseTierAsync(static_cast<int32_t>(place));
}

// Enough xp is needed, and at least one reward not yet collected. The premium one counts only for
// those who have premium: with the basic one collected and no premium, nothing is left.
bool IsUnclaimed(const Season& season, const SeasonSectionTier& tier) {
  return season.CollectedXp >= tier.MinXp && (!tier.BasicCollected || (season.HasPremium && !tier.PremiumCollected));
}

Task<> ClaimTier(size_t section, size_t place) {
  const auto season = co_await CurrentSeason();
  // Here the place counts within its section, unlike in BuyTier, where it counts through all
  // tiers.
  const auto tier = season->TierAt(static_cast<int32_t>(section), static_cast<int32_t>(place));
  if (!tier) throw Error("there is no such tier");
  if (!IsUnclaimed(*season, *tier)) throw Error("it has nothing to claim");
  co_await Seasons().ClaimSeasonTierAsync(tier);
}

Task<> ClaimTiers() {
  const auto season = co_await CurrentSeason();
  const auto tiers = season->Tiers();
  // Servers need not tell beforehand what there is to win.
  const bool isTold = std::ranges::any_of(tiers, [](auto& tier) { return !tier->BasicRewards.empty(); });
  // When no tier lists a basic reward, the season's own check has nothing to go by, so xp and the
  // collected flags decide.
  const bool isThere = isTold ? season->HasUnclaimedStoryRewards()
                              : std::ranges::any_of(tiers, [&](auto& tier) { return IsUnclaimed(*season, *tier); });
  if (!isThere) throw Error("there is nothing to claim");
  co_await Seasons().ClaimAllTiersAsync();
}

// Looks among the story quests first, then the daily ones. The first quest with the id settles it:
// if that can't be claimed, the search doesn't go on.
Task<> ClaimQuest(std::string id) {
  const auto requests = co_await Seasons().GetSeasonRequestsAsync((co_await CurrentSeason())->Id);
  for (auto& [group, type] : {std::pair(requests.StoryQuests, SeasonQuestType::Story), std::pair(requests.DailyQuests, SeasonQuestType::Daily)}) {
    if (!group) continue;
    const auto quest = std::ranges::find(group->Quests, id, [](auto& each) { return each->QuestId; });
    if (quest == group->Quests.end()) continue;
    if (!(*quest)->IsClaimable()) throw Error("that has nothing to claim");
    // A repeatable quest is claimed as such, whichever group it was found in.
    co_return co_await Seasons().ClaimSeasonQuestAsync(*quest, (*quest)->IsRepeatable ? SeasonQuestType::Repeat : type);
  }
  throw Error("there is no such request");
}

Task<> ClaimXp() {
  const auto before = co_await CurrentSeason();
  if (!before->CanClaimFreeXp()) throw Error("there is none to claim now");
  co_await Seasons().ClaimFreeXpAsync(SeasonPassManager::FreeXpClaimSource::App);
  const auto after = co_await FindSeason();
  // Fails only if the xp has not grown and the free xp can still be claimed. With 120 before and
  // after, it passes as long as the claim is used up; a season that has ended meanwhile is no
  // failure either.
  const bool isUnchanged = after && after->CollectedXp <= before->CollectedXp && after->CanClaimFreeXp();
  if (isUnchanged) throw Error("the servers gave none");
}

Task<std::string> KnowSeason() {
  const auto season = co_await FindSeason();
  if (!season) co_return "null";
  auto tiers = OrderedJson::array();
  // Tiers are told in the order by which "buy tier" counts its places. "claimed" speaks of the
  // basic reward only.
  for (auto& tier : season->Tiers()) tiers.push_back({{"xp", tier->MinXp}, {"claimed", tier->BasicCollected}});
  co_return TellInOrder({{"id", season->Id}, {"xp", season->CollectedXp}, {"tiers", tiers}});
}

// --- Missions: those on which the user is

Task<> ClaimMission(size_t chapterPlace, size_t questPlace) {
  auto& missions = *MissionsManager::Instance();
  std::string reason = "the user is on no such mission";
  // The places are tried in each campaign, and the first one with a completed quest there is
  // claimed. The reason changes once some campaign has such a quest, so the Error can tell "no
  // such mission" from "nothing to claim".
  for (auto& campaign : missions.Campaigns()) {
    if (chapterPlace >= campaign->Chapters.size()) continue;
    const auto& chapter = campaign->Chapters[chapterPlace];
    if (questPlace >= chapter.Quests.size()) continue;
    const auto& quest = chapter.Quests[questPlace];
    reason = "that has nothing to claim";
    if (chapter.IsLocked() || quest.State() != QuestV2State::Completed) continue;
    // The servers are given the indexes stored in the chapter and the quest, not the places in the
    // lists.
    co_return co_await missions.ClaimQuestAsync(campaign->UserCampaignId, chapter.Index, quest.Index);
  }
  throw Error(reason);
}

// --- The event

using Events::EventManager;

// Whoever has this reference may use ActiveEvent() without a test, so event orders call it before
// anything else.
EventManager& RunningEvent() {
  auto* events = EventManager::Instance();
  if (!events || !events->IsEventActive()) throw Error("there is no event now");
  return *events;
}

void MustHaveEnergy(const EventManager& events) {
  if (!events.HasEnergy()) throw Error("the user has no energy left");
}

Task<> ClaimChest(size_t tier) {
  auto& events = RunningEvent();
  const auto info = co_await events.GetInfoAsync();
  // Without info there is no chest either, and one check below covers both.
  const auto chest = info ? info->CrewChestCycle : nullptr;
  if (!chest || tier >= chest->Tiers.size()) throw Error("there is no such chest");
  if (chest->Tiers[tier].State != fbs::events::CrewChestTierState::ReadyToClaim) throw Error("that can't be claimed");
  co_await events.ClaimCrewChestTierAsync(events.ActiveEvent()->EventId, chest->CrewChestId, static_cast<int>(tier));
}

Task<> BuyBoost(int32_t steps) {
  auto& events = RunningEvent();
  const auto theme = events.CurrentTheme();
  if (!theme || !theme->Ltb) throw Error("there is no boost now");
  const auto& boost = *theme->Ltb;
  // With at most 10 steps and 7 taken, 3 more pass and 4 don't.
  if (steps > boost.MaxIncrements - boost.NumIncrements) throw Error("the boost can't go that high");
  // Multiplied as double, so that a large number of steps can't overflow before Saturate brings
  // the cost into range. A wrapped product could look cheap.
  MustPay({CurrencyCost::CurrencyType::LuckyTokens, Saturate<int32_t>(double(steps) * boost.IncrementCost)});
  // Reads the wallet at each call, so the same lambda gives the tokens before and after buying. No
  // wallet counts as 0.
  const auto tokens = [&events] { return events.Wallet() ? events.Wallet()->LuckyTokens : 0; };
  const auto before = tokens();
  const auto after = co_await events.BuyBoostAsync(events.ActiveEvent()->EventId, theme->Index, steps, false);
  if (!after && tokens() == before) throw Error("the boost has not changed");  // answers may only tell what it cost
}

Task<> Vote(size_t place) {
  auto& events = RunningEvent();
  const bool isStyle = events.ActiveEvent()->Type == fbs::events::AnyEvent::style_StyleEvent;
  // Contestants come in pairs, so only places 0 and 1 exist.
  if (!isStyle || place > 1) throw Error("there is nobody to vote for");
  // Checked before contestants are fetched, so that a user without energy doesn't ask for a pair
  // in vain.
  MustHaveEnergy(events);
  const auto id = events.ActiveEvent()->EventId;
  const auto pair = co_await events.GetContestantsAsync(id);
  co_await events.VoteAsync(id, pair[place].EntryId, false);
}

Task<> Refill(std::string itemId) {
  auto& events = RunningEvent();
  const auto item = Module::Get<BackpackManager>().GetCollectibleItem(itemId);
  if (!item || item->Count() < 1) throw Error(fmt::format("the user has no {}", itemId));
  co_await events.RefillEnergyAsync(events.ActiveEvent()->EventId, itemId);
}

// --- In its room, where one acts by the signs over people

using Events::DonateRoom;
using Events::PrankRoom;

// What goes on there may have begun a moment ago.
template <class Kind>
Task<const Kind*> RoomOf(EventManager& events) {
  const auto* room = VirtualWorld::Room::Current();
  const auto info = room ? room->Info() : nullptr;
  // Fetches only in an event room of which nothing is known yet. If the room is known to be of
  // another kind, asking again wouldn't help and the order fails below.
  if (info && events.IsEventRoom(info->Address) && std::holds_alternative<std::monostate>(events.Room())) {
    co_await events.FetchEventRoomDataAsync(info->Address.Value);
  }
  // Points into the manager's own room data, so it holds only until that changes. Callers should
  // take what they need before they wait again.
  const auto* kind = std::get_if<Kind>(&events.Room());
  if (!kind) throw Error("the user is not in the room where that is done");
  co_return kind;
}

// Bots and the user don't count, so nobody can choose themselves. Outside a room the list is empty
// and this throws as well.
void MustBeThere(const std::string& userId) {
  auto* room = VirtualWorld::Room::Current();
  const auto players = room ? room->Players() : std::vector<VirtualWorld::IPlayer*>();
  const bool isThere = std::ranges::any_of(players, [&](auto* player) {
    return !player->IsNPC() && !player->IsLocal() && player->User() && player->User()->Id == userId;
  });
  if (!isThere) throw Error("nobody like that is in this room");
}

void MustOwn(const std::string& collectibleId, int32_t amount) {
  const auto item = BackpackManager::Instance()->GetCollectibleItem(collectibleId);
  if (!item || item->Count() < amount) throw Error(fmt::format("the user has too few of {}", collectibleId));
}

// The helper is optional: an empty id finds the first entry, NONE, while an unknown one is refused
// before anything else happens. All checks come before the approach, so nobody is approached for a
// prank that can't be done.
Task<> Prank(EventOrders::Approach approach, std::string userId, std::string helperId) {
  using enum EventManager::PrankHelper;
  constexpr std::pair<std::string_view, EventManager::PrankHelper> helpers[] = {
      {"", NONE}, {"stage_tickets_helper", TicketHelper}, {"stage_success_helper", SuccessHelper}};
  const auto* helper = std::ranges::find(helpers, helperId, &std::pair<std::string_view, EventManager::PrankHelper>::first);
  if (helper == std::end(helpers)) throw Error(fmt::format("{} doesn't help with pranks", helperId));
  auto& events = RunningEvent();
  // Kept from before the waits, so the prank goes to the event in which it was ordered.
  const auto eventId = events.ActiveEvent()->EventId;
  co_await RoomOf<PrankRoom>(events);
  MustBeThere(userId);
  MustHaveEnergy(events);
  if (!helperId.empty()) MustOwn(helperId, 1);
  co_await approach(userId);
  co_await events.PrankAsync(eventId, userId, helper->second);
}

Task<> Donate(EventOrders::Approach approach, size_t track) {
  auto& events = RunningEvent();
  const auto eventId = events.ActiveEvent()->EventId;
  const auto* room = co_await RoomOf<DonateRoom>(events);
  // A stand may be there without an order; that is refused like a track that doesn't exist.
  if (track >= room->Stands.size() || !room->Stands[track].Order) throw Error("nobody there asks for anything");
  // Copies of both, because the approach below waits and the room's data may change meanwhile.
  const auto [botId, order] = room->Stands[track];
  MustOwn(order->CollectibleId, order->Amount);
  co_await approach(botId);
  const auto given = std::make_shared<const GameItem>(GameItem{
      .Id = order->CollectibleId, .Type = fbs::item::GameItemType::Collectible, .Amount = order->Amount});
  // The place of the stand becomes the track by a plain cast, so the stands must be in the order
  // of DonateTrack.
  co_await events.DonateAsync(eventId, Events::DonateTrack(track), EventManager::DonateHelper::NONE, given);
}

// Done in the donation room, but with another player instead of a stand, and it takes energy
// instead of a collectible.
Task<> Scavenge(EventOrders::Approach approach, std::string userId) {
  auto& events = RunningEvent();
  const auto eventId = events.ActiveEvent()->EventId;
  co_await RoomOf<DonateRoom>(events);
  MustBeThere(userId);
  MustHaveEnergy(events);
  co_await approach(userId);
  co_await events.ScavengeAsync(eventId, userId);
}

std::string KnowEvent() {
  const auto* events = EventManager::Instance();
  if (!events || !events->IsEventActive()) return "null";
  const auto wallet = events->Wallet();
  // An event whose wallet has not come yet is told with energy 0.
  return TellInOrder({{"id", events->ActiveEvent()->EventId}, {"energy", wallet ? wallet->Energy.Amount() : 0}});
}

}  // namespace

// The base gets the turns, and each room order keeps its own copy of approach, as it runs long
// after the constructor is done.
EventOrders::EventOrders(Changes& turns, Approach approach) : OrdersInTurn(turns) {
  AddSeason();
  AddEvent();
  // The second word, the helper, is read with At and not with Given, since it may be left out.
  Do("prank", [approach](auto words) { return Prank(approach, words.Given(0), words.At(1)); }, OrderScope::InRoom);
  Do("donate", [approach](auto words) { return Donate(approach, words.Place(0)); }, OrderScope::InRoom);
  Do("scavenge", [approach](auto words) { return Scavenge(approach, words.Given(0)); }, OrderScope::InRoom);
}

void EventOrders::AddSeason() {
  Do("buy tier", [](auto words) { return BuyTier(words.Place(0)); });
  Do("claim tier", [](auto words) { return ClaimTier(words.Place(0), words.Place(1)); });
  Do("claim tiers", [](auto) { return ClaimTiers(); });
  Do("claim quest", [](auto words) { return ClaimQuest(words.Given(0)); });
  Do("claim xp", [](auto) { return ClaimXp(); });
  Do("claim mission", [](auto words) { return ClaimMission(words.Place(0), words.Place(1)); });
  // Needs no session, because having no season is an answer too.
  Answer("know season", {.scope = OrderScope::Account, .needsSession = false}, [](std::string) { return KnowSeason(); });
}

void EventOrders::AddEvent() {
  Do("buy boost", [](auto words) { return BuyBoost(words.Amount(0)); });
  Do("claim chest", [](auto words) { return ClaimChest(words.Place(0)); });
  Do("vote", [](auto words) { return Vote(words.Place(0)); });
  Do("refill", [](auto words) { return Refill(words.Given(0)); });
  // KnowEvent waits for nothing and returns plain text; the lambda is a coroutine only to make the
  // Task that Answer expects.
  Answer("know event", {.scope = OrderScope::Account, .needsSession = false}, [](std::string) -> Task<std::string> { co_return KnowEvent(); });
}

}  // namespace Vaziza
