#pragma once
#include <functional>

#include "base/Clock.h"

namespace Vaziza::UI {

// For a press that the next one would take back, as on a film: whoever double-clicks wants it to play.
inline std::function<void()> OnceForTwoClicks(std::function<void()> press) {
  constexpr double twoClicks = 0.5;  // seconds that they take
  return [press = std::move(press), pressedAt = -twoClicks]() mutable {
    const double now = Clock::Current().Seconds();
    if (now - pressedAt < twoClicks) return;
    pressedAt = now;
    press();
  };
}

}  // namespace Vaziza::UI
