#include "core/ParallelFor.h"

#include "core/Async.h"

namespace Vaziza {

void ParallelFor(size_t count, const std::function<void(size_t)>& work) {
  constexpr size_t Share = 8, MaxHelpers = 3;  // waking more threads takes longer than what they would do
  struct State {
    std::atomic<size_t> next = 0, done = 0;
  };
  const auto state = std::make_shared<State>();
  // Helpers that come too late find nothing to do: they never touch the work then.
  const auto help = [state, count, &work] {
    size_t i;
    while ((i = state->next++) < count) {
      Guarded([&] { work(i); });
      if (++state->done == count) state->done.notify_all();
    }
  };
  for (size_t i = 0; i < std::min(count / Share, MaxHelpers); ++i) Async::Workers().Post(help);
  help();
  for (size_t done; (done = state->done) < count;) state->done.wait(done);
}

}  // namespace Vaziza
