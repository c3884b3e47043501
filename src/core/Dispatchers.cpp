/*
 * Runs actions at once or through a Scheduler, depending on which one the caller is on. The worker
 * dispatcher queues them in a Gate: Pump posts while fewer than the limit run, and each finished
 * action pumps again, so no thread waits for a free place.
 */
#include "core/Dispatchers.h"

#include "core/AsyncContext.h"

namespace Vaziza {

void MainTaskDispatcher::Dispatch(std::function<void()> action) {
  Scheduler::Current() == &_main ? action() : _main.Post(std::move(action));
}

WorkerThreadTaskDispatcher::WorkerThreadTaskDispatcher(Scheduler& main, Scheduler& workers, int maxConcurrency)
    : _main(main), _gate(std::make_shared<Gate>(workers, maxConcurrency)) {}

void WorkerThreadTaskDispatcher::Dispatch(std::function<void()> action) {
  Scheduler::Current() == &_main ? Enqueue(std::move(action)) : action();
}

void WorkerThreadTaskDispatcher::Enqueue(std::function<void()> action) {
  {
    std::lock_guard guard(_gate->lock);
    _gate->waiting.push_back(std::move(action));
  }
  _gate->Pump();
}

void WorkerThreadTaskDispatcher::Gate::Pump() {
  std::unique_lock guard(lock);
  while (running < limit && !waiting.empty()) {
    ++running;
    auto action = std::move(waiting.front());
    waiting.pop_front();
    // Unlocked while posting, because the posted action takes the same lock.
    guard.unlock();
    workers.Post([self = shared_from_this(), action = std::move(action)]() mutable {
      Guarded(action);
      // Destroys what the action captured before its place is given up.
      action = nullptr;
      {
        std::lock_guard guard(self->lock);
        --self->running;
      }
      self->Pump();
    });
    guard.lock();
  }
}

}  // namespace Vaziza
