/*
 * Puts the session through each fault that Loopback::FaultNames lists, through seeded nonsense and
 * through connections cut after a set number of bytes, and checks that requests still end.
 * AskAndRecover carries the first and the last of these: it signs in, causes the fault, asks, and
 * reconnects or signs in again until three outcomes are heard. Then it lifts filter and cut, so
 * that the next round starts on a working line.
 */
#include "net/SessionFixture.h"

#include <fmt/ranges.h>

#include "loopback/server/Nonsense.h"

namespace Vaziza {

namespace {

struct FaultTest : SessionFixture {
  FaultTest() {
    _restoring = Signal::AddListener<Signals::SessionConnectionLost>([this](auto&) { isLost = true; });
  }

  // Asks three times. However the peer behaves, each of them must end, and the next session must work.
  void AskAndRecover(const std::function<void()>& fault) {
    SignIn();
    frames.RunUntil([&] { return !heard.empty(); });
    fault();
    for (int i = 0; i < 3; ++i) AskForToken("asked:");
    auto count = [&] { return std::ranges::count_if(heard, [](auto& line) { return line.starts_with("asked:"); }); };
    // 400 rounds with 0.2 s each make 80 s on the test clock, so that a request without an answer
    // can run out of time.
    for (int i = 0; i < 400 && count() < 3; ++i) {
      frames.RunUntil([] { return false; }, 2);
      frames.Run(1, 0.2);
      // The flag is cleared as it is read, so one loss leads to one Reconnect.
      if (std::exchange(isLost, false)) session->Reconnect();
      else if (session->State() == SessionState::Disconnected) SignIn();  // it ended before anything was asked
    }
    EXPECT_EQ(count(), 3) << fmt::format("{}", fmt::join(heard, ", "));
    server.SetFilter(nullptr);
    relay.CutAfter(SIZE_MAX);
    session->Disconnect();
    Heard();
  }

  bool isLost = false;

 private:
  Connection _restoring;
};

}  // namespace

TEST_F(FaultTest, NoRequestIsLostWhateverTheServerDoes) {
  for (auto fault : Loopback::FaultNames()) {
    SCOPED_TRACE(fault);
    AskAndRecover([&] { Loopback::Inject(server, fault); });
    frames.TakeErrors();
  }
  Begin();
  AskForToken();
  EXPECT_TRUE(Until("token answered"));
}

TEST_F(FaultTest, NonsenseCanBeRead) {  // or those who ask would wait in vain, and nothing be tried
  using namespace fbs::networking::socket::user;
  Begin();
  for (unsigned seed = 0; seed < 10; ++seed) {
    Loopback::Talk(server, {.missing = 3, .odd = 3, .endless = 1, .seed = seed});
    Ask<GetUserProfileResponse, GetUserProfileRequest>(
        [](WireBuilder& builder) { return CreateGetUserProfileRequest(builder, 0, builder.Text("ben")); }, "profile");
    EXPECT_TRUE(Until("profile answered")) << seed;
  }
}

TEST_F(FaultTest, TheConnectionMayEndAtAnyByte) {
  // The last cut comes after 39 * 23 = 897 bytes, which makes 40 rounds.
  for (size_t bytes = 0; bytes < 900; bytes += 23) {
    SCOPED_TRACE(bytes);
    relay.CutAfter(bytes);
    AskAndRecover([] {});
  }
  Begin();
}

}  // namespace Vaziza
