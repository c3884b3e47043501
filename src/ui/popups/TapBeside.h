#pragma once

namespace Vaziza::UI {

// For what closes with a tap beside it: whoever opened it with two clicks doesn't close it with the second one.
inline std::function<void()> UnlessJustOpened(std::function<void()> close) {
  return [close = std::move(close), openedAt = Clock::Current().Seconds()] {
    if (Clock::Current().Seconds() - openedAt > 0.4) close();
  };
}

}  // namespace Vaziza::UI
