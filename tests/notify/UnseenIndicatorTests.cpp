/*
 * Runs the counters of unseen things against a loopback server and checks that they follow its
 * answers, local signals and pushed events. The Badges fixture answers the fetch, begins a session
 * and gathers the updates that the manager sends, so a test that needs the starting counts first
 * waits for an update. After that the tests dispatch signals or call the manager, run frames and
 * read Unseen(). The daily reset is tested without a server, on a clock moved by hand.
 */
#include "core/signals/AppSignals.h"
#include "net/SessionFixture.h"
#include "notify/UnseenIndicatorsManager.h"
#include "social/inbox/InboxSignals.h"
#include "support/LoadedModules.h"

namespace Vaziza::Indicators {

namespace {

namespace user = fbs::networking::socket::user;
namespace shop = fbs::networking::socket::shop;
using Loopback::Call;

struct Badges : SessionFixture {
  Badges() {
    server.Answer([this](Call& call, const user::GetUnseenIndicatorsRequest&) {
      ++fetches;
      std::vector<flatbuffers::Offset<fbs::user::UnseenShopTab>> tabs;
      // The same tab is told twice with overlapping ids, {a, b} and {b, c}. Merged they are a, b
      // and c, so the tests expect 3, where adding up the lengths would give 4.
      for (auto ids : {std::vector<std::string>{"a", "b"}, {"b", "c"}}) {
        tabs.push_back(fbs::user::CreateUnseenShopTab(call.out, call.Text("gacha"), call.Text("new"),
                                                      call.out.CreateVectorOfStrings(ids)));
      }
      // The vector has to be finished before the response builder begins, because FlatBuffers
      // cannot build one object inside another.
      const auto shopTabs = call.out.CreateVector(tabs);
      user::GetUnseenIndicatorsResponseBuilder unseen(call.out);
      unseen.add_num_unread_conversations(2);
      unseen.add_unseen_shop_tabs(shopTabs);
      return unseen.Finish();
    });
    Begin();
  }

  std::atomic<int> fetches = 0;
  std::vector<UnseenIndicatorsUpdated> updates;
  // Stands after updates, which its listener fills, and before modules, so it already listens when
  // they load.
  Connection listening =
      Signal::AddListener<UnseenIndicatorsUpdated>([this](auto& update) { updates.push_back(update); });
  LoadedModules<UnseenIndicatorsManager> modules{frames};
  // Has to stay below modules, which bring the instance to life.
  UnseenIndicatorsManager& manager = *UnseenIndicatorsManager::Instance();
};

}  // namespace

TEST_F(Badges, KeepCountFromWhatTheServersSay) {
  ASSERT_TRUE(frames.RunUntil([&] { return !updates.empty(); }));
  EXPECT_EQ(updates[0].Properties, UnseenIndicatorsProperty::All);
  EXPECT_EQ(manager.Unseen().UnreadConversations, 2);
  EXPECT_EQ(manager.Unseen().CountNewItems({"gacha", "new"}), 3) << "a tab may be told twice";

  // Both signals end up in one update. The answer told of no gifts, so claiming one leaves that
  // count at 0 and only Conversations is flagged.
  updates.clear();
  Signal::Dispatch(UnreadConversationViewed{"1", false});
  Signal::Dispatch(UnopenedGiftClaimed{"1"});
  frames.Run(2);
  ASSERT_EQ(updates.size(), 1);
  EXPECT_EQ(updates[0].Properties, UnseenIndicatorsProperty::Conversations);
  EXPECT_EQ(manager.Unseen().UnopenedGifts, 0) << "nobody can have less than none";

  server.Push([](Call& call) { return fbs::networking::socket::notification::CreateMarketplaceItemSoldEvent(call.out); });
  EXPECT_TRUE(frames.RunUntil([&] { return manager.Unseen().UnseenMyMarketplaceListings == 1; }));

  session->Disconnect();
  frames.Run(3);
  EXPECT_EQ(manager.Unseen(), UnseenIndicators());
}

TEST_F(Badges, AreAskedForUntilTheServersTell) {
  std::atomic<int> asked = 0;
  server.Answer([&](Call& call, const user::GetUnseenIndicatorsRequest&) {
    // The first request is refused and the second is answered with 7. The test signals once, so
    // the second has to come from the manager itself, and asked ends at 2.
    if (++asked == 1) throw Loopback::Refusal{"Later"};
    user::GetUnseenIndicatorsResponseBuilder unseen(call.out);
    unseen.add_num_unread_conversations(7);
    return unseen.Finish();
  });
  Signal::Dispatch(Signals::SessionBegin{});
  EXPECT_TRUE(frames.RunUntil([&] { return manager.Unseen().UnreadConversations == 7; }));
  EXPECT_EQ(asked, 2);
}

TEST_F(Badges, StayAwayForTheDayOnceTheGiftsWereSeen) {
  ASSERT_TRUE(frames.RunUntil([&] { return !updates.empty(); }));
  EXPECT_TRUE(manager.Unseen().NewDailyGifts && manager.Unseen().NewLuckyWheel);
  manager.DailyGiftsViewed();
  manager.LuckyWheelViewed();
  // The server answers as it did before, so the flags stay down only because the two views were
  // remembered.
  modules.Do([&] { return manager.FetchUnseenIndicatorsAsync(); });  // as in the next session
  EXPECT_FALSE(manager.Unseen().NewDailyGifts || manager.Unseen().NewLuckyWheel);
}

TEST_F(Badges, TellTheServersWhatWasSeen) {
  ASSERT_TRUE(frames.RunUntil([&] { return !updates.empty(); }));
  std::string sent;
  server.Answer([&](Call& call, const shop::SetSeenItemsRequest& request) {
    // Joins the ids in the order they arrive, so that "ca" proves both what was sent and in which
    // order.
    for (auto* id : *request.descriptor_ids()) sent += id->str();
    return shop::CreateSetSeenItemsResponse(call.out);
  });
  manager.SeeShopItem({"gacha", "new"}, "c");
  frames.Run(240);
  manager.SeeShopItem({"gacha", "new"}, "a");
  manager.SeeShopItem({"gacha", "new"}, "unknown");
  frames.Run(240);
  // After 480 frames the count still stands at 3. Then "c" and "a" are taken off together with
  // what is sent, leaving "b"; "unknown" is neither counted nor sent.
  EXPECT_EQ(manager.Unseen().CountNewItems({"gacha", "new"}), 3);
  frames.Run(70);
  ASSERT_TRUE(frames.RunUntil([&] { return manager.Unseen().CountNewItems({"gacha", "new"}) == 1; }));
  EXPECT_EQ(sent, "ca");
}

TEST(DailyReset, IsAtItsHour) {
  ManualClock clock;
  Clock::SetCurrent(&clock);
  // Moves the clock to 9:30 UTC of the following day, from which the cases count back.
  const auto midnight = std::chrono::floor<std::chrono::days>(clock.UtcNow()) + std::chrono::days(1);
  const auto wait = midnight + std::chrono::minutes(9 * 60 + 30) - clock.UtcNow();
  clock.Advance(std::chrono::duration<double>(wait).count());
  const auto now = clock.UtcNow();
  auto ago = [&](int minutes) { return now - std::chrono::minutes(minutes); };
  // At 9:30 the last reset for hour 10 was yesterday at 10:00. So 23:25 hours ago is 10:05, after
  // it, and 23:35 hours ago is 9:55, before it. An hour of 77 is not wrapped round to 5: nine
  // hours ago is 0:30, and a reset at 5:00 would have made that true.
  const std::tuple<int, int, bool> cases[] = {{10, 23 * 60 + 25, false}, {10, 23 * 60 + 35, true}, {9, 29, false},
                                              {9, 31, true},             {77, 9 * 60, false},      {0, 10 * 60, true}};
  for (auto [hour, minutes, isNew] : cases) {
    EXPECT_EQ(HadDailyReset(ago(minutes), hour), isNew) << hour << " " << minutes;
  }
  // The clock is a local variable, so it must be taken out before the test returns and its address
  // dies.
  Clock::SetCurrent(nullptr);
}

}  // namespace Vaziza::Indicators
