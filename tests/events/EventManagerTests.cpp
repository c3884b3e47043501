/*
 * Lets a loopback server begin a session with a timed event and checks how EventManager follows it
 * through pushes, answers and passing time. Events are written as JSON and turned into FlatBuffers
 * tables, so that a test can change single fields of Fair. The fixture notes each theme and wallet
 * signal as a text in heard; Until waits for such a text, and Heard hands over what has gathered
 * and empties it. Requests are answered by handlers that a test registers before it begins the
 * session. The last two tests need no session and check plain calculations.
 */
#include "events/EventManager.h"

#include "engine/scene/Scene.h"
#include "events/DonateResult.h"
#include "events/EventInfo.h"
#include "events/EventSignals.h"
#include "events/EventWallet.h"
#include "events/PrankResult.h"
#include "events/StyleChallenge.h"
#include "items/GameItem.h"
#include "items/InventoryManager.h"
#include "loopback/server/JsonTables.h"
#include "net/SessionFixture.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/PlainRoom.h"
#include "rooms/RoomAddress.h"
#include "shop/ShopSignals.h"
#include "support/LoadedModules.h"

namespace Vaziza::Events {

namespace {

namespace events = fbs::networking::socket::events;
using Loopback::Call;
using nlohmann::json;

json Collectible(const char* id, int owned) { return {{"id", id}, {"name", id}, {"owned_amount", owned}}; }

json WalletOf(int tokens, int energy) {
  return {{"lucky_tokens", tokens}, {"energy", {{"amount", energy}, {"max", 5}, {"seconds_per_increase", 0}}}};
}

// Two themes, one after the other, each with a boost of its own.
json Fair() {
  const json boost{{"current", 1.5}, {"increments", {0.5}}, {"max_increments", 4}, {"increment_cost", 10}};
  // Times count in seconds from now: hats runs from -10 to 100 and shoes from 100 to 200. The
  // event ends at 200 too, so there is no gap between the themes and nothing after the second.
  return {{"event_id", "fair"}, {"title", "Fair"}, {"room_codename", "fairground"}, {"world_id", "moon"},
          {"starts_in", -10}, {"ends_in", 200}, {"event_wallet", WalletOf(30, 2)},
          {"content_type", "prank_PrankEvent"}, {"content", {{"current_streak", 1}}},
          {"collectibles", json::array({Collectible("stage_tickets_helper", 2)})},
          {"themes",
           {{{"title", "hats"}, {"starts_in", -10}, {"ends_in", 100}, {"ltb", boost},
             {"item_boosts", {{{"item_id", "hat"}, {"boost", 0.25}}}}},
            {{"title", "shoes"}, {"starts_in", 100}, {"ends_in", 200}, {"ltb", boost},
             {"item_boosts", {{{"item_id", "shoe"}, {"boost", 0.5}}}}}}}};
}

// The room the player is in, for tests that fetch what is asked for there. It always counts as
// loaded, and unloading does nothing.
struct RoomOfFair final : ModuleOf<RoomOfFair, ICurrentRoom> {
  VirtualWorld::Room* Room() const override { return &room; }
  bool IsRoomLoaded() const override { return true; }
  void UnloadRoom(bool) override {}

  // Has to stand before room, whose initializer adds a node to this scene.
  Engine::Scene scene{"Fair"};
  PlainRoom& room = scene.AddNode("room").Add<PlainRoom>();
};

struct EventManagerTest : SessionFixture {
  EventManagerTest() {
    server.BeginWith([this](Call& call) {
      // An offset of 0 leaves the field out of a FlatBuffers table, which is how the server says
      // that there is no event.
      const auto table = event.is_null() ? 0 : call.Embed<fbs::events::Event>(tables.Write("fbs.events.Event", event));
      return fbs::events::CreateEventSessionMetadata(call.out, table);
    });
    _listening.push_back(Signal::AddListener<EventThemeUpdated>([this](auto& signal) {
      heard.push_back(signal.Theme ? signal.Theme->Title : "no theme");
    }));
    _listening.push_back(Signal::AddListener<Signals::EventWalletUpdated>([this](auto& signal) {
      heard.push_back(signal.Wallet ? fmt::format("{} tokens", signal.Wallet->LuckyTokens) : "no wallet");
    }));
  }
  // Throws away what was heard during the beginning, so that a later Until can't be satisfied by
  // the first "hats".
  void BeginEvent() {
    Begin();
    Heard();
  }
  void AnswerInfo() {
    server.Answer([this](Call& call, const events::GetEventInfoRequest&) {
      return call.Embed<events::GetEventInfoResponse>(tables.Write(
          "fbs.networking.socket.events.GetEventInfoResponse", {{"event_info", {{"title", "Fair"}}}}));
    });
  }
  // Replaces the whole event on the client, or takes it away if now is null.
  void Push(const json& now) {
    server.Push([&](Call& call) {
      const auto table = now.is_null() ? 0 : call.Embed<fbs::events::Event>(tables.Write("fbs.events.Event", now));
      return events::CreateEventUpdatedEvent(call.out, table);
    });
  }
  // Tells an item the backpack doesn't have, -1, from one that is there with a count of 0.
  static int Owned(const char* id) {
    const auto item = BackpackManager::Instance()->GetCollectibleItem(id);
    return item ? int(item->Count()) : -1;
  }
  EventManager& Manager() { return *EventManager::Instance(); }

  Loopback::JsonTables tables;
  json event = Fair();
  LoadedModules<BackpackManager, EventManager> modules{frames};

 private:
  // Declared after modules and therefore destroyed before them.
  std::vector<Connection> _listening;
};

}  // namespace

TEST_F(EventManagerTest, ChangesInOnePlace) {
  Begin();
  EXPECT_EQ(Manager().Wallet()->LuckyTokens, 30);
  EXPECT_EQ(Owned("stage_tickets_helper"), 2);
  // The event names the room "fairground" and the world "moon". Since it has a room, the world's
  // name doesn't count as one.
  EXPECT_TRUE(Manager().IsEventRoom({.Value = "fairground"}));
  EXPECT_FALSE(Manager().IsEventRoom({.Value = "moon"})) << "it has a room";
  EXPECT_TRUE(Manager().IsBoostItem("hat"));
  Heard();

  auto changed = Fair();
  changed["event_wallet"] = WalletOf(7, 1);
  // The new list lacks stage_tickets_helper, so that item has to leave the backpack altogether: -1
  // below, not 0.
  changed["collectibles"] = json::array({Collectible("magic_glasses", 1)});
  Push(changed);
  EXPECT_TRUE(Until("hats"));
  // One push gives each signal once, the wallet before the theme, and the theme is told again
  // although it is still hats.
  EXPECT_EQ(Heard(), (std::vector<std::string>{"7 tokens", "hats"}));
  EXPECT_EQ(Owned("stage_tickets_helper"), -1);
  EXPECT_EQ(Owned("magic_glasses"), 1);

  Push(nullptr);
  EXPECT_TRUE(Until("no theme"));
  EXPECT_FALSE(Manager().Wallet());
  EXPECT_FALSE(Manager().ActiveEventData());
}

TEST_F(EventManagerTest, ThemesFollowEachOther) {
  BeginEvent();
  // Nothing is pushed in this test; the themes change through time alone, to shoes at 100 seconds
  // and to none at 200.
  EXPECT_TRUE(Until("shoes", 1));
  EXPECT_FALSE(Manager().IsBoostItem("hat"));
  EXPECT_TRUE(Manager().IsBoostItem("shoe"));
  EXPECT_TRUE(Until("no theme", 1));
  EXPECT_EQ(Manager().ActiveEvent()->ThemeToShow()->Title, "shoes") << "there is still something to read";
  // The event is over but not gone: it stays available until the server replaces or removes it.
  EXPECT_FALSE(Manager().IsEventActive());
  EXPECT_TRUE(Manager().ActiveEvent());
}

TEST_F(EventManagerTest, BoostsAreBoughtOnceForTheirTheme) {
  std::atomic<int> bought = 0;
  server.Answer([&](Call& call, const events::IncrementLuckyTokenBoostRequest& request) {
    // Index 1 is shoes, which hasn't begun yet, so a boost can be bought ahead of its theme.
    EXPECT_EQ(request.theme_ix(), 1);
    ++bought;
    const auto boost = fbs::events::CreateLuckyTokenBoost(call.out, 2);
    // 30 tokens less the increment_cost of 10.
    const auto wallet = call.Embed<fbs::events::EventWallet>(tables.Write("fbs.events.EventWallet", WalletOf(20, 2)));
    return events::CreateIncrementLuckyTokenBoostResponse(call.out, boost, wallet);
  });
  BeginEvent();
  std::vector<Ref<AsyncContext>> taps;
  // Both taps start before a frame has run, so the second comes while the first is still waiting.
  // Both must complete, but only one request may reach the server.
  for (int i = 0; i < 2; ++i) {
    taps.push_back(Async::Run([&]() -> Task<> { co_await Manager().BuyBoostAsync("fair", 1, 1, false); }));
  }
  EXPECT_TRUE(frames.RunUntil([&] { return std::ranges::all_of(taps, &AsyncContext::IsCompleted); }));
  EXPECT_EQ(bought, 1);
  EXPECT_EQ(Manager().Wallet()->LuckyTokens, 20);
  EXPECT_EQ(Manager().ActiveEvent()->Themes[0]->Ltb->Current, 1.5f) << "runs, but its page was not the one";
  // The current 1.5 and the increment of 0.5 make the 2 that the server answers.
  EXPECT_EQ(Manager().ActiveEvent()->Themes[1]->Ltb->Current, 2);
}

TEST_F(EventManagerTest, PranksBookWhatTheyCost) {
  server.Answer([&](Call& call, const events::prank::PrankRequest&) {
    // The prank fails and is booked nevertheless: energy goes from 2 to 1, and the streak becomes
    // the 3 of the answer rather than the event's 1 counted up.
    return call.Embed<events::prank::PrankResponse>(tables.Write(
        "fbs.networking.socket.events.prank.PrankResponse",
        {{"success", false}, {"tickets", 40}, {"current_streak", 3}, {"event_wallet", WalletOf(30, 1)}}));
  });
  BeginEvent();
  std::string pranked;
  const auto listening = Signal::AddListener<PrankOccurring>([&](auto& prank) { pranked = prank.UserId; });
  std::optional<PrankResult> result;
  Async::Run([&]() -> Task<> {
    result = co_await Manager().PrankAsync("fair", "ben", EventManager::PrankHelper::SuccessHelper);
  });
  // The result is set only after PrankAsync has returned, so having a value means that everything
  // is booked.
  EXPECT_TRUE(frames.RunUntil([&] { return result.has_value(); }));
  EXPECT_EQ(pranked, "ben");
  EXPECT_EQ(result->Tickets, 40);
  EXPECT_EQ(Manager().ActiveEvent()->Streak->Current, 3);
  EXPECT_EQ(Manager().Wallet()->Energy.Amount(), 1);
}

TEST_F(EventManagerTest, AnswersOfTheLastEventChangeNothingInTheNext) {
  server.Answer([&](Call& call, const events::donate::ScavengeRequest&) {
    auto next = Fair();
    next["event_id"] = "market";
    next["event_wallet"] = WalletOf(30, 5);
    next["collectibles"] = json::array({Collectible("egg", 2)});
    // Pushed from inside the handler, so the client hears of "market" before the answer that
    // belongs to "fair".
    Push(next);
    return call.Embed<events::donate::ScavengeResponse>(tables.Write(
        "fbs.networking.socket.events.donate.ScavengeResponse",
        {{"rewards", {{{"id", "egg"}, {"type", "Collectible"}, {"amount", 2}}}}, {"event_wallet", WalletOf(30, 1)}}));
  });
  BeginEvent();
  bool isDone = false;
  Async::Run([&]() -> Task<> {
    co_await Manager().ScavengeAsync("fair", "ben");
    isDone = true;
  });
  EXPECT_TRUE(frames.RunUntil([&] { return isDone; }));
  EXPECT_EQ(Manager().ActiveEvent()->EventId, "market");
  // The late answer carries a wallet with an energy of 1, which must not overwrite the 5 of the
  // new event.
  EXPECT_EQ(Manager().Wallet()->Energy.Amount(), 5);
  // The new event already counts 2 eggs. Adding the reward of the old answer would make 4.
  EXPECT_EQ(Owned("egg"), 2);
}

// Then somebody else can ask for more.
TEST_F(EventManagerTest, BonusOrdersRunOut) {
  AnswerInfo();
  server.Answer([&](Call& call, const events::GetEventRoomInfoRequest&) {
    const json order{{"collectible_id", "tuna"}, {"amount", 2}, {"has_expiration", true}, {"expires_in", 30}};
    const json room{{"event_id", "fair"}, {"content_type", "donate_DonateEventRoomInfo"},
                    {"content", {{"bonus_bot", {{"user_id", "malik"}}}, {"bonus_bot_next_order", order}}}};
    return call.Embed<events::GetEventRoomInfoResponse>(
        tables.Write("fbs.networking.socket.events.GetEventRoomInfoResponse", {{"event_room_info", room}}));
  });
  BeginEvent();
  LoadedModules<RoomOfFair> here(frames);
  int expired = 0;
  const auto listening = Signal::AddListener<BonusOrderExpired>([&](auto&) { ++expired; });
  // "nobody asks" means that no donation room has been read yet, while an empty text means a stand
  // without a bot. The bonus bot is found at the last stand.
  const auto bot = [&] {
    const auto* room = std::get_if<DonateRoom>(&Manager().Room());
    return room ? room->Stands.back().BotId : "nobody asks";
  };
  Async::Run([&] { return Manager().FetchEventRoomDataAsync("fairground"); });
  EXPECT_TRUE(frames.RunUntil([&] { return bot() == "malik"; }));
  // The order expires after 30 seconds. 28 steps of one second stay short of that and 4 more go
  // past it, with two seconds to spare on either side.
  frames.Run(28, 1);
  EXPECT_EQ(expired, 0);
  frames.Run(4, 1);
  // A count instead of a flag, so that an expiry told twice would be noticed.
  EXPECT_EQ(expired, 1);
  EXPECT_EQ(bot(), "");
}

// Whoever asked for it has got it, and wants something else: the same again would take the wrong things.
TEST_F(EventManagerTest, WhatSomebodyWantsIsLookedAtAnewIfNoAnswerComes) {
  std::atomic<int> given = 0;
  AnswerInfo();
  server.Answer([&](Call& call, const events::GetEventRoomInfoRequest&) {
    // What is wanted depends on what the server has already been given: tuna before the first
    // donation, spoon from then on.
    const json order{{"collectible_id", given == 0 ? "tuna" : "spoon"}, {"amount", 2}};
    const json room{{"event_id", "fair"}, {"content_type", "donate_DonateEventRoomInfo"},
                    {"content", {{"track_a_bot", {{"user_id", "malik"}}}, {"track_a_next_order", order}}}};
    return call.Embed<events::GetEventRoomInfoResponse>(
        tables.Write("fbs.networking.socket.events.GetEventRoomInfoResponse", {{"event_room_info", room}}));
  });
  server.Answer([&](Call& call, const events::donate::DonateRequest&) {
    ++given;
    return events::donate::CreateDonateResponse(call.out);
  });
  BeginEvent();
  LoadedModules<RoomOfFair> here(frames);
  const auto wanted = [&] {
    const auto* room = std::get_if<DonateRoom>(&Manager().Room());
    // Gives an empty text both while no room is known and while the first stand has no order.
    return room && room->Stands[0].Order ? room->Stands[0].Order->CollectibleId : "";
  };
  Async::Run([&] { return Manager().FetchEventRoomDataAsync("fairground"); });
  EXPECT_TRUE(frames.RunUntil([&] { return wanted() == "tuna"; }));
  // The server counts the donation in given, but its answer doesn't arrive.
  LoseAnswer([&]() -> Task<> {
    co_await Manager().DonateAsync("fair", DonateTrack::A, EventManager::DonateHelper::NONE, std::make_shared<const GameItem>());
  }, given);
  // The test doesn't fetch the room again, so seeing "spoon" shows that the manager did so itself.
  EXPECT_TRUE(frames.RunUntil([&] { return wanted() == "spoon"; }));
}

TEST_F(EventManagerTest, WhatCountsIsDoneWhateverTheAnswerLacks) {
  server.Answer([&](Call& call, const events::prank::PrankRequest&) {
    // Says only that it succeeded, with no tickets, streak or wallet.
    return events::prank::CreatePrankResponse(call.out, true);
  });
  server.Answer([&](Call& call, const events::style::JudgeContestantsRequest&) {  // nobody else is left
    // FlatBuffers doesn't allow one table to be built inside another, so the wallet is finished
    // before the answer's builder starts. It has 12 tokens and no energy.
    const auto wallet = fbs::events::CreateEventWallet(call.out, 12);
    events::style::JudgeContestantsResponseBuilder answer(call.out);
    answer.add_tickets_won(7);
    answer.add_event_wallet(wallet);
    return answer.Finish();
  });
  BeginEvent();
  std::optional<PrankResult> prank;
  std::optional<StyleVote> vote;
  Async::Run([&]() -> Task<> {
    prank = co_await Manager().PrankAsync("fair", "ben", EventManager::PrankHelper::NONE);
    // Runs after the prank is done, so waiting for the vote alone covers both.
    vote = co_await Manager().VoteAsync("fair", 3, false);
  });
  EXPECT_TRUE(frames.RunUntil([&] { return vote.has_value(); }));
  EXPECT_TRUE(prank && prank->Success);
  EXPECT_EQ(vote->TicketsWon, 7);
  EXPECT_EQ(vote->Wallet->LuckyTokens, 30) << "as it was: the new one can't be read";
  // The one error comes from the wallet; what the prank's answer lacks must not add another.
  EXPECT_EQ(frames.TakeErrors().size(), 1u);
}

TEST(EventTexts, TicketsAreShort) {
  // From a thousand on there are three significant digits: 1234 gives 1.23K and 12345 gives 12.3K.
  // The unit is chosen before rounding, so 999.6 becomes 1000 without a K and 999999 becomes
  // 1000K. B is the largest unit, hence 5000B, and a minus sign isn't shown.
  const std::pair<double, const char*> cases[] = {
      {0, "0"}, {999.4, "999"}, {999.6, "1000"}, {1000, "1.00K"}, {1234, "1.23K"}, {12'345, "12.3K"},
      {123'456, "123K"}, {999'999, "1000K"}, {1'500'000, "1.50M"}, {5e12, "5000B"}, {-1500, "1.50K"}};
  for (auto& [tickets, text] : cases) EXPECT_EQ(FormatTickets(tickets), text);
}

TEST(LuckyTokenBoosts, EndWhereTheyEnd) {
  struct Case {
    std::vector<float> increments;
    int32_t max;
    float current, step;
    bool canUpgrade;
  };
  // With one increment of 0.1 and at most 20 of them, 2.9 can still rise and 3 can't, which fits 1
  // + 20 * 0.1. These sums aren't exact in floats, so the limit has to bear small rounding errors.
  // A maximum of INT32_MAX must still give an answer, and without increments there is nothing to
  // buy.
  const Case cases[] = {{{0.1f, 0.2f}, 4, 1.5f, 0.2f, true},   {{0.1f, 0.2f}, 4, 1.6f, 0.2f, false},
                        {{0.1f}, 20, 2.9f, 0.1f, true},        {{0.1f}, 20, 3, 0.1f, false},
                        {{0.1f}, INT32_MAX, 100, 0.1f, true},  {{}, 5, 1, 0.1f, false}};
  for (auto& [increments, max, current, step, canUpgrade] : cases) {
    // The inner parentheses keep the macro from splitting its arguments at the commas between the
    // braces.
    EXPECT_EQ((LuckyTokenBoost{.Current = current, .MaxIncrements = max, .Increments = increments}.CanUpgrade(step)),
              canUpgrade) << current;
  }
}

}  // namespace Vaziza::Events
