#pragma once
#include "core/Async.h"

namespace Vaziza {

// Until that time has passed, by the clock: a single delay wouldn't count how long the computer slept.
inline Task<> DelayUntil(Clock::Utc time) {
  for (auto now = Clock::Current().UtcNow(); now <= time; now = Clock::Current().UtcNow()) {
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(time - now).count() + 1;
    co_await Async::Delay(int(std::min<int64_t>(left, 60'000)));
  }
}

}  // namespace Vaziza
