/*
 * Sends an event without pause from one thread while two others add and drop listeners, 20000
 * times each.
 */
#include <thread>

#include "base/Event.h"

namespace Vaziza {

TEST(Event, ListenersComeAndGoWhileOthersSend) {
  Event<int> event;
  std::atomic<int> heard = 0;
  std::atomic<bool> ends = false;
  auto staying = event.Add([&](int value) { heard += value; });
  std::jthread sending([&] {
    while (!ends) event.Send(1);
  });
  {
    std::vector<std::jthread> listening;
    for (int i = 0; i < 2; ++i) {
      listening.emplace_back([&] {
        for (int j = 0; j < 20000; ++j) auto coming = event.Add([&](int) { ++heard; });
      });
    }
  }
  // Set after the block above has joined both listening threads, so sending lasts as long as they
  // do.
  ends = true;
  sending.join();
  EXPECT_GT(heard, 0);
}

}  // namespace Vaziza
