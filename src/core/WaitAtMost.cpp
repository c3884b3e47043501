/*
 * Looks at the work once per yield and returns when it is completed or the time is up, without
 * cancelling it.
 */
#include "core/WaitAtMost.h"

#include "core/Async.h"

namespace Vaziza {

Task<> WaitAtMost(double seconds, Ref<AsyncContext> work) {
  const double end = Clock::Current().Seconds() + seconds;
  while (!work->IsCompleted() && Clock::Current().Seconds() < end) co_await Async::Yield();
}

}  // namespace Vaziza
