/*
 * Checks how quests, missions and daily offers advance with what users do and with time. Progress
 * is read back through the same requests that a client sends, after acting through chat, likes,
 * purchases or dances. Some tests set the date by hand and others move a manual clock in small
 * steps while the town runs. Where the town acts by itself, the tests wait in real time or poll.
 */
#include <gtest/gtest.h>

#include "loopback/server/Memory.h"
#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace events = fbs::networking::socket::events;
namespace feed = fbs::networking::socket::feed;
namespace room = fbs::networking::socket::room;
namespace season = fbs::networking::socket::user::season;
namespace shop = fbs::networking::socket::shop;
namespace user = fbs::networking::socket::user;

TEST(Steps, AreWhatUsersDoWhereTheyWereAsked) {
  Server server;
  auto &ada = server.AddAccount("ada", "ada"), &newcomer = server.AddAccount("newcomer", "");
  // Set before the town is constructed. The singing quest then stands at 0 for the newcomer, while
  // ada's is at 1 from the start.
  newcomer.isNew = true;
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto progress = [&](Account& who, std::string_view quest) {
    const auto answer = server.Do(who, [&](Call& call) { return season::CreateGetSeasonQuestRequest(call.out, call.Text(quest)); });
    return flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_season_GetSeasonQuestResponse()->quest()->progress_at();
  };
  // Enters the place and then says something in the room where the town has ada now, so the
  // message and her whereabouts agree.
  const auto sayAt = [&](std::string_view place) {
    server.Do(ada, [&](Call& call) {
      const auto name = call.Text(place);
      room::ConnectRoomRequestBuilder request(call.out);
      request.add_room_id(name);
      return request.Finish();
    });
    server.Do(ada, [&](Call& call) {
      const auto words = call.Text("la"), here = call.Text(town.RoomOf(ada));
      return room::CreateVWChatEvent(call.out, words, here, call.Text(ada.id));
    });
  };
  constexpr auto singing = "story-2", hello = "daily-1", likes = "daily-5", purchase = "daily-7";
  EXPECT_EQ(progress(ada, singing), 1);
  EXPECT_EQ(progress(newcomer, singing), 0);
  // The singing quest is bound to its place: the same words in the cafe leave it at 1.
  sayAt("corner-cafe");
  EXPECT_EQ(progress(ada, singing), 1);
  // Four more on the roof would make 1 + 4 = 5, but the quest stops at its goal of 3. The greeting
  // quest doesn't mind the place and reaches 5, from one message in the cafe and four on the roof.
  for (int i = 0; i < 4; ++i) sayAt("roof-at-dusk");
  EXPECT_EQ(progress(ada, singing), 3) << "three are enough";
  EXPECT_EQ(progress(ada, hello), 5);

  // Likes the newest post, takes that back and likes it again. Two likes of one post must add 1,
  // not 2.
  for (const bool liked : {true, false, true}) {
    server.Do(ada, [&](Call& call) { return feed::CreateLikePostRequest(call.out, call.Text(town.NewestPost()), liked); });
  }
  EXPECT_EQ(progress(ada, likes), 1) << "the same post counts once";

  EXPECT_EQ(progress(ada, purchase), 0);
  server.Do(ada, [](Call& call) {
    const auto hat = fbs::item::CreateGameItem(call.out, call.Text("hat-crown"), fbs::item::GameItemType::Clothing, 1);
    return shop::CreateBuyItemRequest(call.out, hat);
  });
  EXPECT_EQ(progress(ada, purchase), 1);
  server.StopAnswering();
}

// A newcomer may take any emote for a dance. Who is there joins in, and each of them counts once.
TEST(Steps, WhoeverDancesIsNotAlone) {
  ManualClock clock;  // outlives the town, which looks at it
  Server server;
  auto& newcomer = server.AddAccount("newcomer", "");
  newcomer.isNew = true;
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  // Sets the emote that goes on until the next one is set, in the room where the town has the
  // newcomer now.
  const auto dance = [&](std::string_view emote) {
    server.Do(newcomer, [&](Call& call) {
      const auto here = call.Text(town.RoomOf(newcomer));
      return room::CreateSetIdleAnimationRequest(call.out, here, call.Text(emote));
    });
  };
  const auto partners = [&] {
    const auto answer = server.Do(newcomer, [](Call& call) { return season::CreateGetSeasonQuestRequest(call.out, call.Text("daily-3")); });
    return flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_season_GetSeasonQuestResponse()->quest()->progress_at();
  };
  server.Do(newcomer, [](Call& call) { return room::CreateConnectRoomRequest(call.out, call.Text("housewarming")); });
  // The manual clock takes over after the room was entered. `end` is declared last and so
  // destroyed first, which takes the clock away again while the clock, the server and the town
  // still exist.
  Clock::SetCurrent(&clock);
  const Connection end([] { Clock::SetCurrent(nullptr); });
  const auto pass = [&](int seconds) {  // the town looks at the clock five times a second
    // One second of the manual clock passes per 250 real milliseconds. That is longer than the 200
    // between two looks of the town, so no step is skipped. `pass(5)` takes about 1.25 seconds,
    // `pass(11)` about 2.75.
    for (int i = 0; i < seconds; ++i) clock.Advance(1), std::this_thread::sleep_for(std::chrono::milliseconds(250));
  };
  // Five seconds of cheering bring 2 partners, and standing idle for as long adds none. Eleven
  // seconds of disco bring 3 more, which makes 5.
  dance("cheer");
  pass(5);
  EXPECT_EQ(partners(), 2);
  dance("idle");
  pass(5);
  EXPECT_EQ(partners(), 2) << "nobody dances with those who stand";
  dance("dance-disco");
  pass(11);
  EXPECT_EQ(partners(), 5);
  server.StopAnswering();
}

// Whoever did it before it counts would wait for nothing.
TEST(Steps, AreAskedForWhenTheyBegin) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  const auto answer = server.Do(ada, [](Call& call) {
    return season::CreateGetSeasonQuestsRequest(call.out, call.Text("missing-piano"));
  });
  const auto* story = flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_season_GetSeasonQuestsResponse()->story();
  // The story lists its five quests, and `resets_in` counts the seconds until the next one: above
  // 0, so it hasn't begun yet, and at most 60.
  EXPECT_EQ(story->quests()->size(), 5u);
  EXPECT_GT(story->resets_in(), 0) << "the next one begins within a minute";
  EXPECT_LE(story->resets_in(), 60);
  server.StopAnswering();
}

// What ada had begun when the town was new is over one day, also if nobody was there since.
TEST(Missions, CanBeBegunAnewOnceTheyAreOver) {
  PastClock clock;
  // One fixed start for both calls below. Only the day on which the town is opened differs between
  // them.
  const auto beginning = clock.now = std::chrono::sys_days(std::chrono::year(2026) / 5 / 17);
  JsonTables::BeginAt(beginning);
  // Opens a new server and town on the given day and tries to start the mission there. The clock
  // is set before they are made, so the town finds the days already gone by.
  const auto begin = [&](int days) {
    clock.now = beginning + std::chrono::days(days);
    Server server;
    auto& ada = server.AddAccount("ada", "ada");
    Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
    const auto answer = server.Do(ada, [](Call& call) {
      const auto mission = call.Text("who-to-become");
      return user::CreateActivateCampaignRequest(call.out, mission, call.Text("night-queen"));
    });
    // Server and town end with each call, so answering has to stop in here. Whether the request
    // was accepted is read from `answer` afterwards.
    server.StopAnswering();
    return !answer.empty();
  };
  // The mission that ada begins with lasts 14 days. After 13 it still blocks a new one; at exactly
  // 14 it is over.
  EXPECT_FALSE(begin(13)) << "it still runs";
  EXPECT_TRUE(begin(14));
}

// What was done a year ahead keeps nobody waiting for that year once the clock is right.
TEST(Days, ComeAlsoAfterAClockThatWasAhead) {
  PastClock clock;
  const auto today = clock.now = std::chrono::sys_days(std::chrono::year(2026) / 5 / 17) + std::chrono::hours(12);
  JsonTables::BeginAt(today);
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  server.Exclusively([&] { town.LetEventsTakeTurns(); });
  // The clock goes to today, then a year ahead, then back to tomorrow. The last step is the point
  // of the test: claims made on day 365 lie 364 days in the future by then and must not block
  // those of day 1.
  for (auto [days, event] : {std::pair(0, "space-disco"), std::pair(365, "hide-the-lamp"), std::pair(1, "soup-or-sauce")}) {
    // The clock is moved inside `Exclusively`, since the town that reads it is running.
    server.Exclusively([&] { clock.now = today + std::chrono::days(days); });
    server.Do(ada, [](Call& call) { return shop::CreateGetIAPSalesRequest(call.out); });  // as sessions begin
    const auto answer = server.Do(ada, [](Call& call) { return season::CreateGetSeasonRequest(call.out); });
    const auto* running = flatbuffers::GetRoot<user::ServerContent>(answer.data())->content_as_season_GetSeasonResponse()->season();
    EXPECT_EQ(running->starts_in(), 0) << days;
    const auto xp = server.Do(ada, [&](Call& call) {
      return season::CreateClaimFreeXpRequest(call.out, call.Text(running->id()->string_view()));
    });
    // Free experience, the wheel and the video gift are each claimed on all three days. A rule
    // that waits for the day after the last claim would refuse them on the third.
    EXPECT_FALSE(xp.empty()) << days;
    EXPECT_FALSE(server.Do(ada, [](Call& call) { return shop::lucky_wheel::CreateSpinLuckyWheelRequest(call.out); }).empty()) << days;
    EXPECT_FALSE(server.Do(ada, [](Call& call) { return shop::daily_videos::CreateClaimDailyVideoRewardRequest(call.out, 0); }).empty()) << days;
    // `event` is a structured binding, so the lambda gets its own copy of it by name.
    const auto isOn = [&, event = event] {
      return !server.Do(ada, [&](Call& call) { return events::CreateGetEventInfoRequest(call.out, call.Text(event)); }).empty();
    };
    // The turn of events isn't part of an answer, so it is awaited: up to 50 tries with 100
    // milliseconds between them, about 5 seconds.
    for (int i = 0; i < 50 && !isOn(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_TRUE(isOn()) << event;
  }
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
