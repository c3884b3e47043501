/*
 * Runs a piece of work as a context that can be cancelled, waited for and found from inside the
 * work. Start posts Run to a scheduler, Run makes the context current and calls the work, and End
 * marks it as over and wakes those in WhenCompleted. Cancelling only sets a flag and requests a
 * stop; the work ends when a check throws. A global set lists the contexts that have not ended,
 * for CancelAll and AnyRunning.
 */
#include "core/AsyncContext.h"

#include "core/Async.h"
#include "engine/FrameLoop.h"

namespace Vaziza {

namespace {

std::atomic<int> s_lastId = 0;

struct Running {
  std::mutex lock;
  std::set<AsyncContext*> contexts;
};

Running& AllRunning() {
  static auto* running = new Running;  // work may end after static variables are gone
  return *running;
}

}  // namespace

void AsyncStats::Reset() {
  for (auto* counter : {&QueueWaitCount, &QueueRunCount, &CancelCount, &ContextCount}) counter->SetValue(0);
}

AsyncContext::AsyncContext() : _id(++s_lastId) {
  AsyncStats::ContextCount.Increment();
  std::lock_guard guard(AllRunning().lock);
  AllRunning().contexts.insert(this);
}
AsyncContext::~AsyncContext() { End(); }

AsyncContext& AsyncContext::Current() {
  auto* context = Flow::Current().context.get();
  if (!context) throw Error("there is no current asynchronous context");
  return *context;
}

Ref<AsyncContext> AsyncContext::Start(Scheduler& place, Work work) {
  Ref<AsyncContext> self(new AsyncContext);
  (void)Run(self, &place, std::move(work));
  return self;
}

// The work lives in this frame: a lambda's captures must outlast the coroutine that it is.
Task<> AsyncContext::Run(Ref<AsyncContext> self, Scheduler* place, Work work) {
  co_await PostedTo(*place);
  // Set after the switch to the scheduler and before the work, which relies on Current.
  Flow::Current().context = self;
  try {
    self->ThrowIfCancelled();
    co_await work(self);
    self->ThrowIfCancelled();
  } catch (const OperationCancelled&) {
  } catch (...) {
    Async::RunOnMainThread([error = std::current_exception()] { ReportError(error); });
  }
  self->End();
}

void AsyncContext::End() {
  std::vector<TaskSource<>> waiting;
  {
    std::lock_guard guard(_lock);
    // Run and the destructor both come here; the exchange lets only the first through, so the
    // counters drop once.
    if (_ended.exchange(true, std::memory_order_acq_rel)) return;
    waiting.swap(_waiting);
    if (_cancelled) AsyncStats::CancelCount.Decrement();
  }
  {
    std::lock_guard guard(AllRunning().lock);
    AllRunning().contexts.erase(this);
  }
  AsyncStats::ContextCount.Decrement();
  // Finished outside the lock, so a waiter that goes on at once can call this context without a
  // deadlock.
  for (auto& source : waiting) source.Finish();
}

void AsyncContext::Cancel() {
  {
    std::lock_guard guard(_lock);
    // Cancelling twice or after the end changes nothing, which keeps CancelCount at the contexts
    // that are cancelled but not yet ended.
    if (_ended || std::exchange(_cancelled, true)) return;
    AsyncStats::CancelCount.Increment();
  }
  // Stop callbacks run inside this call, so the lock must be free by now.
  _cancellation.request_stop();
}

void AsyncContext::CancelAll() {
  std::vector<Ref<AsyncContext>> contexts;
  {
    std::lock_guard guard(AllRunning().lock);
    for (auto* context : AllRunning().contexts) {
      // A context whose last reference is gone may still be in the set while its destructor waits
      // for the lock; it gives no reference and is skipped.
      if (auto alive = context->weak_from_this().lock()) contexts.push_back(alive);
    }
  }
  // Cancelled after the lock is released: a callback, or the drop of a last reference, may reach
  // End, which takes that lock.
  for (auto& context : contexts) context->Cancel();
}

bool AsyncContext::AnyRunning() {
  std::lock_guard guard(AllRunning().lock);
  return !AllRunning().contexts.empty();
}

Task<> AsyncContext::CancelAsync() {
  auto self = shared_from_this();
  self->Cancel();
  // Work that cancels its own context must not wait here, since its end would depend on itself.
  if (CurrentOrNone() != self) co_await self->WhenCompleted();
}

Task<> AsyncContext::WhenCompleted() {
  TaskSource<> source;
  {
    std::lock_guard guard(_lock);
    // Checked under the lock that End takes: a source is either in the list End empties or is not
    // needed.
    if (_ended) co_return;
    _waiting.push_back(source);
  }
  co_await source.GetTask();
}

void AsyncContext::ThrowIfCancelled() const {
  if (IsCancelled()) throw AsyncCancelException();
}

Task<> AsyncContext::Yield() {
  auto self = shared_from_this();
  co_await NextPass();
  self->ThrowIfCancelled();
}

Task<> AsyncContext::Delay(int milliseconds) {
  auto self = shared_from_this();
  self->ThrowIfCancelled();
  TaskSource<> source;
  // Cancellation settles the source before the timer does, and the check after the wait then
  // throws.
  CancelsSource<void> cancels(self->CancellationToken(), source);
  auto timer = Clock::Current().After(milliseconds / 1000.0, [source]() mutable { source.Finish(); });
  co_await source.GetTask();
  self->ThrowIfCancelled();
}

Task<> AsyncContext::Wait(Ref<AsyncContext> other) {
  auto self = Current().shared_from_this();
  if (!other || other->IsCompleted()) co_return;
  if (other == self) throw Error("Cannot wait on self");
  // Cancellation passes on to the waiting context, without a throw here: its next check ends it.
  if (other->IsCancelled()) {
    self->Cancel();
    co_return;
  }
  co_await self->Wait(other->WhenCompleted());
}

Task<> AsyncContext::WaitForRenderFrames(int frames) {
  auto& time = Engine::FrameLoop::Current().Time();
  // Counts rendered frames, not passes: from 100 with 3 frames it yields until 103, however many
  // passes that takes.
  for (int end = time.renderedFrames + frames; time.renderedFrames < end;) co_await Current().Yield();
}

}  // namespace Vaziza
