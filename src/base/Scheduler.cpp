/*
 * Runs posted actions on one thread that asks for them or on several workers, with a thread-local
 * pointer to tell which scheduler a thread belongs to. Posting appends under a lock, and actions
 * run with it released, so they may post more themselves.
 */
#include "base/Scheduler.h"

#include "base/Error.h"

namespace Vaziza {

namespace {

thread_local Scheduler* t_current = nullptr;

void RunAndForget(std::function<void()>& action) {
  Guarded(action);
  // Destroys the captures right after the run, while no lock is held, since their destructors may
  // post too.
  action = nullptr;
}

}  // namespace

// Never inlined: a coroutine that asks twice may have changed threads in between, which the compiler does not know.
[[gnu::noinline]] Scheduler* Scheduler::Current() { return t_current; }
[[gnu::noinline]] void Scheduler::SetCurrent(Scheduler* scheduler) { t_current = scheduler; }

MainQueue::~MainQueue() {
  if (Current() == this) SetCurrent(nullptr);
}

void MainQueue::Post(std::function<void()> action) {
  std::lock_guard guard(_lock);
  _actions.push_back(std::move(action));
}

bool MainQueue::RunOnce() {
  std::vector<std::function<void()>> actions;
  {
    std::lock_guard guard(_lock);
    actions.swap(_actions);
  }
  for (auto& action : actions) RunAndForget(action);
  if (actions.empty()) return false;
  actions.clear();
  std::lock_guard guard(_lock);
  // If something was posted meanwhile, swapping would throw it away.
  if (_actions.empty()) _actions.swap(actions);  // keeps its room, so that a steady flow allocates nothing
  return true;
}

WorkerPool::WorkerPool(int threads) {
  for (int i = 0; i < std::max(threads, 1); ++i) _threads.emplace_back([this] { Run(); });
}

void WorkerPool::End() {
  {
    std::lock_guard guard(_lock);
    _ends = true;
  }
  _changed.notify_all();
  // Destroying a jthread joins it, so a worker must not call this.
  _threads.clear();
}

void WorkerPool::Post(std::function<void()> action) {
  {
    std::lock_guard guard(_lock);
    _actions.push_back(std::move(action));
  }
  _changed.notify_one();
}

void WorkerPool::Run() {
  SetCurrent(this);
  std::unique_lock guard(_lock);
  while (true) {
    _changed.wait(guard, [this] { return _ends || !_actions.empty(); });
    // Empty here means that the pool ends, and what was queued has been taken first.
    if (_actions.empty()) return;
    auto action = std::move(_actions.front());
    _actions.pop_front();
    guard.unlock();
    RunAndForget(action);
    guard.lock();
  }
}

}  // namespace Vaziza
