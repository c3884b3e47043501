/*
 * Checks that the town has one place for each person and forgets it when their client is gone. The
 * first test walks through the rooms and compares who is met where. The others connect real
 * sockets, or leave a world unreached, and wait for the account's room to become empty. That
 * happens outside any answer, so they poll with a limit.
 */
#include <gtest/gtest.h>

#include "engine/net/WebSocketStream.h"
#include "loopback/town/Town.h"

namespace Vaziza::Loopback {

namespace room = fbs::networking::socket::room;
namespace world = fbs::networking::socket::world;
using flatbuffers::GetString;

// Also when one goes from room to room, and whatever lists and cards say.
TEST(Whereabouts, NobodyIsInTwoPlaces) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  std::map<std::string, std::string> met;  // in which room, by who
  std::string answer;
  // The result points into `answer`, which the next call replaces, so one room has to be finished
  // before another is entered.
  const auto enter = [&](const std::string& name) {
    answer = server.Do(ada, [&](Call& call) { return room::CreateConnectRoomRequest(call.out, call.Text(name)); });
    return flatbuffers::GetRoot<room::iso::ServerContent>(answer.data())->content_as_ConnectRoomResponse()->room();
  };
  for (const std::string name : {"housewarming", "vinyl-evening", "roof-at-dusk", "corner-cafe", "arcade-midnight"}) {
    const auto* entered = enter(name);
    EXPECT_GE(entered->remote_avatars()->size(), 6u) << name;
    // Ada counts too but isn't among the remote avatars, hence the 1.
    EXPECT_EQ(entered->info()->current_count(), entered->remote_avatars()->size() + 1);
    std::set<std::pair<std::string, int>> seats;
    for (auto* avatar : *entered->remote_avatars()) {
      // Null for those who aren't placed at an anchor, so they are left out. A seat is an entity
      // together with the index of its anchor: two people on one sofa are fine if their indexes
      // differ.
      if (const auto* seat = avatar->position_as_geometry_AnchorPosition()) {
        EXPECT_TRUE(seats.emplace(GetString(seat->entity_id()), seat->anchor_ix()).second) << "two on one seat in " << name;
      }
      // `emplace` keeps the first room under which a person was noted. If they turn up again,
      // `isNew` is false and `first` still names the earlier room.
      const auto [first, isNew] = met.emplace(GetString(avatar->user_id()), name);
      EXPECT_TRUE(isNew) << GetString(avatar->username()) << " was in " << first->second << " and is in " << name;
    }
    // Friends named on the card must be among the avatars just met. For anybody else `met` yields
    // an empty name, which fails the comparison.
    for (auto* friendHere : *entered->info()->top_friends()) EXPECT_EQ(met[GetString(friendHere->id())], name);
  }
  for (auto* avatar : *enter("housewarming")->remote_avatars()) {
    EXPECT_EQ(met[GetString(avatar->user_id())], "housewarming") << "who was there a moment ago still is";
  }
  town.BeginEvent("style");
  for (auto* avatar : *enter("arcade-midnight")->remote_avatars()) {
    EXPECT_NE(GetString(avatar->username()), "zoe_t_minus") << "who is voted on comes in for that";
  }
  server.StopAnswering();
}

// Whose client is killed says nothing, and it may start again at once.
TEST(Whereabouts, EndWithTheClient) {
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  // Waits up to 500 times 10 milliseconds, about 5 seconds, and stops as soon as the condition
  // holds. The condition is evaluated inside `Exclusively`, while the sleep stays outside and
  // doesn't hold up the server.
  const auto becomes = [&](const std::function<bool()>& isSo) {
    bool is = false;
    for (int i = 0; i < 500 && !is; ++i) {
      std::this_thread::sleep_for(std::chrono::milliseconds(10));
      server.Exclusively([&] { is = isSo(); });
    }
    return is;
  };
  const auto answer = server.Do(ada, [](Call& call) {
    const auto id = call.Text("harbour");
    return world::CreateConnectWorldRequest(call.out, fbs::room::CreateRoomAddress(call.out, id, fbs::room::RoomType::ThreeD));
  });
  const auto* entered = flatbuffers::GetRoot<world::ServerContent>(answer.data())->content_as_ConnectWorldResponse();
  EXPECT_FALSE(ada.room.empty()) << "another device that starts while the world loads would take her out of it";
  {
    // Lives just for this block. Its destruction ends the connection without any request to leave,
    // as when a client is killed.
    Engine::WebSocketStream client;
    const auto connected = client.Connect(GetString(entered->url()));
    ASSERT_TRUE(becomes([&] { return connected.IsDone(); }));
  }
  EXPECT_TRUE(becomes([&] { return ada.room.empty(); })) << "the next start would lead back into the world";

  // Cuts the four letters `http` from the address and puts `ws` in their place, as a socket needs.
  const auto session = fmt::format("ws{}?userId={}&udid={}", server.Address("/session").substr(4), ada.id, server.SignIn(ada));
  Engine::WebSocketStream killed, next;
  const auto begun = killed.Connect(session);
  ASSERT_TRUE(becomes([&] { return server.IsConnected(ada); }));
  // The room is entered after the first session is connected, so there is something for the second
  // session to clear.
  server.Do(ada, [](Call& call) { return room::CreateConnectRoomRequest(call.out, call.Text("housewarming")); });
  EXPECT_FALSE(town.RoomOf(ada).empty());
  // The first stream is still open here: the new session alone has to take ada out of the room
  // that the old one left behind.
  const auto begunAnew = next.Connect(session);
  EXPECT_TRUE(becomes([&] { return town.RoomOf(ada).empty(); })) << "the others would still see her";
  server.StopAnswering();
}

// Whoever turns back while a world loads, or can't load it, says nothing either.
TEST(Whereabouts, AreNoWorldThatNobodyHasReached) {
  ManualClock clock;  // outlives the town, which looks at it
  Server server;
  auto& ada = server.AddAccount("ada", "ada");
  Town town(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  Clock::SetCurrent(&clock);
  const Connection end([] { Clock::SetCurrent(nullptr); });
  // The world's URL is ignored and nothing connects to it, yet the account counts as being there
  // at first.
  server.Do(ada, [](Call& call) {
    const auto id = call.Text("harbour");
    return world::CreateConnectWorldRequest(call.out, fbs::room::CreateRoomAddress(call.out, id, fbs::room::RoomType::ThreeD));
  });
  EXPECT_FALSE(ada.room.empty());
  bool isNowhere = false;
  // Each round moves the manual clock by a second in about 10 real milliseconds. The town thus has
  // up to 500 seconds of its own time to give up on her, within about 5 real ones.
  for (int i = 0; i < 500 && !isNowhere; ++i) {
    clock.Advance(1);
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    server.Exclusively([&] { isNowhere = ada.room.empty(); });
  }
  EXPECT_TRUE(isNowhere);
  server.StopAnswering();
}

}  // namespace Vaziza::Loopback
