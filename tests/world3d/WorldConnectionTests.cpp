/*
 * Checks a WorldConnection against a small socket server in the same program. The server sends its
 * greeting when a client connects, then either closes or keeps what it receives. Connect opens the
 * connection, and its Update has to be called again and again for messages, removal and errors to
 * reach the test. What the server receives is written on its side and read by the tests, hence the
 * lock.
 */
#include "world3d/WorldConnection.h"

#include "engine/net/Server.h"
#include "net/NetworkExceptions.h"
#include "support/AsyncFrames.h"
#include "support/LogLines.h"

namespace Vaziza {

namespace {

using Engine::WebSocketMessage;
using Engine::WebSocketStream;

// Four bytes of count, then the type with its low byte first, then the message: type 1 becomes 7 0
// 0 0 1 0. The length is given because the text contains zeros.
std::string Frame(uint16_t type, std::string_view message = {}) {
  return std::string("\7\0\0\0", 4) + char(type) + char(type >> 8) + std::string(message);
}

// A world's server: sends what it is given, and remembers what comes.
class WorldConnections : public testing::Test {
 protected:
  WorldConnections() {
    server.RouteSocket("/", [this](WebSocketStream stream, auto) -> Task<> {
      for (auto& frame : greeting) co_await stream.Send(frame);
      // Both settings are read when a client arrives, so a test sets them before Connect. On this
      // way out hasEnded stays false.
      if (leavesAtOnce) co_return stream.Close();
      while (true) {
        auto message = co_await stream.Receive();
        if (message.type == WebSocketMessage::Type::Close) break;
        std::lock_guard guard(lock);
        received.push_back(std::move(message.bytes));
      }
      hasEnded = true;
    });
  }

  void Connect() {
    connection.emplace(server.Address("/", "ws"));
    // The callbacks are set before connecting, so that the first message already finds them.
    connection->OnMessage = [this](auto message) { heard.emplace_back(message.begin(), message.end()); };
    connection->OnRemoved = [this] { ++removals; };
    frames.Await([&] { return connection->ConnectAsync(); }, [&](auto& condition) { return frames.RunUntil(condition); });
  }
  bool UpdateUntil(const std::function<bool()>& condition) {
    return frames.RunUntil([&] {
      connection->Update();
      return condition();
    });
  }
  size_t Received() {
    std::lock_guard guard(lock);
    return received.size();
  }

  std::vector<std::string> greeting;
  bool leavesAtOnce = false;
  std::mutex lock;
  std::vector<std::string> received;
  std::atomic<bool> hasEnded = false;
  std::vector<std::string> heard;
  int removals = 0;
  AsyncFrames frames;
  Engine::Server server;
  // Comes last so that it is destroyed first, while the server and the lists its callbacks fill
  // still exist.
  std::optional<WorldConnection> connection;
};

}  // namespace

TEST_F(WorldConnections, CountTheirFramesAndSayGoodbye) {
  Connect();
  const std::array<uint8_t, 3> message{'a', 'b', 'c'};
  connection->Send(message);
  ASSERT_TRUE(frames.RunUntil([&] { return Received() == 1; }));
  connection.reset();
  ASSERT_TRUE(frames.RunUntil([&] { return hasEnded.load(); }));
  // Read without the lock: hasEnded is set after the receiving loop, so nothing is added any more.
  ASSERT_EQ(received.size(), 2u);
  EXPECT_EQ(received[0], std::string("\1\0\0\0\1\0abc", 9) + std::string(16, '\0'));
  // The goodbye goes on counting with 2 and has type 2 with no message.
  EXPECT_EQ(received[1], std::string("\2\0\0\0\2\0", 6));
}

TEST_F(WorldConnections, HandOverWhatTheGameSaysUntilTheUserIsSentAway) {
  // The unknown type is logged and the one that is too short for its head is passed over. Type 2
  // sends the user away, so what follows it isn't heard.
  greeting = {Frame(1, "one"), Frame(3, "?"), "abc", Frame(1, "two"), Frame(2), Frame(1, "late")};
  leavesAtOnce = true;
  const LogLines log;
  Connect();
  EXPECT_TRUE(UpdateUntil([&] { return removals > 0; }));
  // The server has closed as well, which throws in the next test, but must not after a removal.
  for (int i = 0; i < 20; ++i) {
    frames.Run();
    EXPECT_NO_THROW(connection->Update());
  }
  EXPECT_EQ(heard, (std::vector<std::string>{"one", "two"}));
  EXPECT_EQ(removals, 1);
  EXPECT_TRUE(log.Contain("Unknown message type: 3"));
}

TEST_F(WorldConnections, TellOfTheirEnd) {
  greeting = {Frame(1, "one")};
  leavesAtOnce = true;
  Connect();
  EXPECT_THROW(UpdateUntil([] { return false; }), WebSocketException);
  EXPECT_EQ(heard.size(), 1u) << "what came before is heard";
}

TEST_F(WorldConnections, EndWhenTheServerFallsSilent) {
  Connect();
  // Time goes in half seconds with an Update each, because one great leap counts as a pause and
  // not as silence.
  auto wait = [&](double seconds) {
    for (double past = 0; past < seconds; past += 0.5) {
      frames.clock.Advance(0.5);
      connection->Update();
    }
  };
  EXPECT_NO_THROW(wait(60)) << "it has not begun yet";
  connection.reset();

  greeting = {Frame(1, "one")};
  Connect();
  ASSERT_TRUE(UpdateUntil([&] { return !heard.empty(); }));
  frames.clock.Advance(3600);
  EXPECT_NO_THROW(connection->Update()) << "the program was paused";
  // After the last message 18 seconds of silence are borne, and 3 more are too many.
  EXPECT_NO_THROW(wait(18));
  EXPECT_THROW(wait(3), WebSocketKeepAliveTimeoutException);
}

}  // namespace Vaziza
