#include "base/Task.h"

namespace Vaziza {

Waiter TaskPromise::s_done, TaskPromise::s_detached;

// Never inlined: a coroutine may change threads between two uses, which the compiler does not know.
[[gnu::noinline]] Flow& Flow::Current() {
  static thread_local Flow flow;
  return flow;
}

std::coroutine_handle<> Waiter::Continue(Flow caller) {
  _promise->_caller = std::move(caller);
  Flow::Current() = std::move(_flow);
  return _coroutine;
}

void Waiter::Resume() {
  auto resume = [this] { Continue(std::move(Flow::Current())).resume(); };
  // Once it is posted, the coroutine may go on and end: `this` lives in its frame.
  _place && _place != Scheduler::Current() ? _place->Post(resume) : resume();
}

void Waiter::ResumeLater() {
  _place ? _place->Post([this] { Resume(); }) : Resume();
}

bool NextPass::Start(Waiter& waiter) {
  if (!Scheduler::Current()) return false;
  waiter.ResumeLater();
  return true;
}

void TaskPromise::Suspend(Waiter& waiter, std::coroutine_handle<> coroutine) {
  waiter._promise = this;
  waiter._coroutine = coroutine;
  waiter._place = Scheduler::Current();
  waiter._flow = std::exchange(Flow::Current(), std::move(_caller));
}

void TaskPromise::Unsuspend(Waiter& waiter) { waiter.Continue(std::move(Flow::Current())); }

bool TaskPromise::Await(Waiter& waiter) {
  Waiter* none = nullptr;
  return _waiter.compare_exchange_strong(none, &waiter, std::memory_order_acq_rel);
}

bool TaskPromise::LetGo() {
  Waiter* none = nullptr;
  if (_waiter.compare_exchange_strong(none, &s_detached, std::memory_order_acq_rel)) return false;
  if (_error) ReportUnlessCancelled(_error);  // nobody asked for the result
  return true;
}

// The result is there and all locals are gone. Once the exchange has told so, the frame may be destroyed by the thread
// that holds the task. Whoever waits on this same thread goes on in place of this coroutine, not on top of it: long
// chains would fill the stack.
std::coroutine_handle<> TaskPromise::Finish(std::coroutine_handle<> coroutine) noexcept {
  Flow caller = std::move(_caller);
  auto* waiter = _waiter.exchange(&s_done, std::memory_order_acq_rel);
  if (waiter && waiter != &s_detached) {
    if (!waiter->_place || waiter->_place == Scheduler::Current()) return waiter->Continue(std::move(caller));
    waiter->Resume();
  } else if (waiter == &s_detached) {
    auto error = _error;
    coroutine.destroy();
    if (error) ReportUnlessCancelled(error);
  }
  Flow::Current() = std::move(caller);
  return std::noop_coroutine();
}

}  // namespace Vaziza
