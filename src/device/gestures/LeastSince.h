#pragma once
#include "engine/FrameLoop.h"

namespace Vaziza {

// How many seconds ago something was, at least, when the user does something now: that may be as old as the last frame,
// and frames may be slow.
inline double LeastSince(double time) {
  const auto& frame = Engine::FrameLoop::Current().Time();
  return frame.realNow - frame.realDelta - time;
}

}  // namespace Vaziza
