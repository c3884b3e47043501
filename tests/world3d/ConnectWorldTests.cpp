/*
 * Checks what ConnectWorld makes of a server's answer: first with worlds that are served, then
 * with a response that has no fields set. Connect runs the coroutine by running frames until it
 * has ended, and turns an error into an empty result and a message in heard.
 */
#include "world3d/ConnectWorld.h"

#include "loopback/town/Worlds.h"
#include "net/SessionFixture.h"

namespace Vaziza {

namespace world = fbs::networking::socket::world;

namespace {

struct ConnectWorlds : SessionFixture {
  std::optional<WorldConnectResult> Connect(RoomEntry entry) {
    std::optional<WorldConnectResult> result;
    bool hasEnded = false;
    // The entry is copied into the coroutine, while the result and the flag are shared with the
    // frame loop below.
    Async::Run([&, entry]() -> Task<> {
      try {
        result = co_await ConnectWorld(entry);
      } catch (const Error& error) {
        heard.push_back(error.Message());
      }
      // Reached after an error too, so that the wait ends either way.
      hasEnded = true;
    });
    EXPECT_TRUE(frames.RunUntil([&] { return hasEnded; }));
    return result;
  }
  const RoomAddress harbour{.Value = "harbour", .RoomType = fbs::room::RoomType::ThreeD, .Name = "Harbour"};
};

}  // namespace

TEST_F(ConnectWorlds, TellWhereTheWorldIs) {
  Loopback::Worlds worlds(server, std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content");
  Begin();
  const auto result = Connect({.Address = harbour});
  ASSERT_TRUE(result);
  EXPECT_EQ(result->ManifestUrl, worlds.ManifestOf("harbour"));
  EXPECT_TRUE(result->RealmUrl.starts_with(worlds.SocketOf("harbour")));
  EXPECT_EQ(result->Address.InstanceId, "harbour-1");
  EXPECT_EQ(result->PlayerLimit, 30);
  EXPECT_FALSE(result->OwnedRoomId);
  Heard();
  EXPECT_FALSE(Connect({.Address = {.Value = "nowhere", .RoomType = fbs::room::RoomType::ThreeD}}));
  EXPECT_EQ(Heard().size(), 1u);
}

TEST_F(ConnectWorlds, DoWithoutWhatTheServerLeavesOut) {
  server.Answer([](Loopback::Call& call, const world::ConnectWorldRequest& request) {
    EXPECT_FALSE(request.deeplink() || request.password());
    return world::CreateConnectWorldResponse(call.out);
  });
  Begin();
  const auto result = Connect({.Address = harbour});
  ASSERT_TRUE(result);
  // What the response lacks is filled in: the address is the one that was asked for, the limit of
  // players becomes 100, and there is no instance.
  EXPECT_EQ(result->Address, harbour);
  EXPECT_EQ(result->PlayerLimit, 100);
  EXPECT_FALSE(result->Instance);
}

}  // namespace Vaziza
