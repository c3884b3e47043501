#pragma once
#include "device/gestures/LeastSince.h"
#include "engine/window/Window.h"

namespace Vaziza::UI {

// Whoever double-clicks presses nothing that has come there since the first click: device/gestures/LastClick.h sees to
// that on all pages. These are for what it can't know.

// For a press that the next one would take back, as on a film: whoever double-clicks wants it to play. Whoever has pressed
// another of these in between, such as the tabs of the client, means each.
inline std::function<void()> OnceForTwoClicks(std::function<void()> press) {
  static int made = 0, latest = 0;
  return [press = std::move(press), own = ++made, pressedAt = -Engine::DoubleClickTime]() mutable {
    const double last = std::exchange(pressedAt, Clock::Current().Seconds());
    if (std::exchange(latest, own) != own || LeastSince(last) >= Engine::DoubleClickTime) press();
  };
}

// For what has changed or opened now, maybe after an answer: whoever presses it at once meant what was there before.
inline std::function<void()> OnceSeen(std::function<void()> press) {
  return [press = std::move(press), cameAt = Clock::Current().Seconds()] {
    if (LeastSince(cameAt) >= Engine::DoubleClickTime) press();
  };
}

}  // namespace Vaziza::UI
