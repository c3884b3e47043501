/*
 * Checks the pace of ScriptRequests: a burst goes through at once, the others follow steadily, and
 * urgent ones pass them.
 */
#include "support/AsyncFrames.h"
#include "world3d/ScriptRequests.h"

namespace Vaziza {

TEST(ScriptRequests, SomeHundredComeQuicklyAndTheOthersInTime) {
  AsyncFrames frames;
  ScriptRequests requests;
  int known = 0, asked = 0;
  const auto ask = [&]() -> Task<> {
    co_await Async::Yield();
    ++asked;
  };
  for (int i = 0; i < 1'000; ++i) {
    // These end without waiting for anything and don't use up the allowance.
    requests.Ask([&]() -> Task<> {
      ++known;
      co_return;
    });
  }
  for (int i = 0; i < 500; ++i) requests.Ask(ask);
  frames.Run(120);
  EXPECT_EQ(known, 1'000);
  EXPECT_NEAR(asked, 310, 15);
  // Ten seconds bring about 50 more, so 5 a second; the last 140 need some 28 of the 40 seconds
  // below.
  frames.Run(100, 0.1);
  EXPECT_NEAR(asked, 360, 15);
  bool isAnswered = false;
  requests.Ask(
      [&]() -> Task<> {
        isAnswered = true;
        co_return;
      },
      true);
  frames.Run(5, 0.1);
  EXPECT_TRUE(isAnswered) << "the user waits";
  frames.Run(400, 0.1);
  EXPECT_EQ(asked, 500);
}

}  // namespace Vaziza
