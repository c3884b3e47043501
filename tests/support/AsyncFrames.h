#pragma once
#include "core/Async.h"
#include "support/Frames.h"

namespace Vaziza {

// Frames with the asynchronous layer on top.
class AsyncFrames : public Frames {
 public:
  AsyncRuntime runtime{4};
};

}  // namespace Vaziza
