#pragma once
#include "engine/FrameLoop.h"

namespace Vaziza::Lua {

// What a world's scripts have destroyed. It stays until all of them have had their frame, or for as long as they say:
// whoever has just destroyed something may still ask where it was.
class Doomed {
 public:
  void Add(float seconds, std::function<void()> destroy) {
    _all.emplace_back(Now() + std::max(0.0f, seconds), std::move(destroy));
  }
  void Step() {
    for (auto& [when, destroy] : std::exchange(_all, {})) {  // the last calls into one may add others
      if (when <= Now()) Guarded(destroy);
      else _all.emplace_back(when, std::move(destroy));
    }
  }

 private:
  static double Now() { return Engine::FrameLoop::Current().Time().now; }

  std::vector<std::pair<double, std::function<void()>>> _all;
};

}  // namespace Vaziza::Lua
