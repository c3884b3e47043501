/*
 * Drives the debouncer, repeating timer and throttler with frames of fixed length, so each
 * expected count follows from adding up the seconds. Two of the tests also destroy the timer from
 * its own callback, which must end it without touching it afterwards.
 */
#include "core/Timers.h"
#include "support/Frames.h"

namespace Vaziza {

TEST(CallsDebouncer, CallsOnceAfterABurst) {
  Frames frames;
  int calls = 0;
  auto debouncer = std::make_unique<CallsDebouncer>(1);
  debouncer->OnReady = [&] { ++calls; };
  debouncer->Stop();
  for (int i = 0; i < 3; ++i) {
    // Each Start begins the wait of one second anew. After the last one 0.5 s pass here and 0.4 s
    // below, which is still too short.
    debouncer->Start();
    frames.Run(5, 0.1);
  }
  frames.Run(4, 0.1);
  EXPECT_EQ(calls, 0);
  // The wait runs out during these 1.0 s, but the call is held back until the flag is cleared and
  // then comes with the next frame.
  debouncer->IsCallInProgress = true;
  frames.Run(10, 0.1);
  EXPECT_EQ(calls, 0);
  debouncer->IsCallInProgress = false;
  frames.Run();
  EXPECT_EQ(calls, 1);
  debouncer->OnReady = [&] { debouncer.reset(); };
  debouncer->Start();
  frames.Run(20, 0.1);
  EXPECT_FALSE(debouncer);
}

TEST(RepeatingTimer, TicksUntilItGoes) {
  Frames frames;
  int ticks = 0;
  auto timer = std::make_unique<RepeatingTimer>(2);
  auto listening = timer->OnTick.Add([&] {
    if (++ticks == 3) timer.reset();
  });
  timer->Start();
  frames.Run(20, 0.25);
  EXPECT_EQ(ticks, 2);
  // After 5 s the ticks at 2 and 4 are done, and the interval now running ends at 6.
  EXPECT_EQ(timer->TotalInterval(), 6);
  frames.Run(40, 0.25);
  EXPECT_EQ(ticks, 3);
}

TEST(Throttler, DropsCallsInBetween) {
  Frames frames;
  frames.Run();
  Throttler throttler(1);
  int calls = 0;
  throttler.ThrottledAction = [&] { ++calls; };
  std::vector<int> seen;
  for (int i = 0; i < 8; ++i) {  // every quarter of a second
    throttler.Invoke();
    seen.push_back(calls);
    frames.Run(1, 0.25);
  }
  // Invoke at 0 to 0.75 s leaves the count at 0, and it is 1 at 1.0 s. The calls after that fall
  // into the next second and add nothing.
  EXPECT_EQ(seen, (std::vector{0, 0, 0, 0, 1, 1, 1, 1}));
}

}  // namespace Vaziza
