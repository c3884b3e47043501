/*
 * Hands queued items to a fixed number of worker indexes, by priority and then in order of
 * arrival. EnqueueAsync stores an entry, lets Pump start what it can and waits on the entry's done
 * source. Run settles that source after the item, Remove or Close if the item never starts. One
 * lock guards the lists and the idle indexes, and it is released before an item is started or a
 * source settled.
 */
#include "core/AsyncQueue.h"

#include "core/Async.h"

namespace Vaziza {

WorkQueue::WorkQueue(int maxConcurrency, ProfilerCounter* waitCount, ProfilerCounter* runCount)
    : _maxConcurrency(maxConcurrency), _waitCount(waitCount), _runCount(runCount) {
  for (int i = 0; i < maxConcurrency; ++i) _idle.push_back(i);
}

Task<> WorkQueue::EnqueueAsync(Item item, AsyncPriority priority) {
  auto self = shared_from_this();
  auto context = AsyncContext::Current().shared_from_this();
  TaskSource<> done;
  int64_t id;
  {
    std::lock_guard guard(_lock);
    context->ThrowIfCancelled();
    if (_closed) throw AsyncCancelException();
    id = ++_lastId;
    _waiting[static_cast<int>(priority)].push_back({context, std::move(item), done, id});
    if (_waitCount) _waitCount->Increment();
  }
  self->Pump();
  // Registered without the lock, since a context that is already cancelled runs Remove right here,
  // and Remove takes that lock. Once Pump has started the item, Remove finds nothing and the item
  // ends through its context.
  std::stop_callback cancels(context->CancellationToken(), [self, id] { self->Remove(id); });
  co_await done.GetTask();
}

void WorkQueue::Remove(int64_t id) {
  std::optional<Waiting> removed;
  {
    std::lock_guard guard(_lock);
    for (auto& list : _waiting) {
      auto found = std::ranges::find(list, id, &Waiting::id);
      if (found == list.end()) continue;
      removed = std::move(*found);
      list.erase(found);
      if (_waitCount) _waitCount->Decrement();
    }
  }
  if (removed) removed->done.FailLater(std::make_exception_ptr(AsyncCancelException()));
}

void WorkQueue::Pump() {
  std::unique_lock guard(_lock);
  while (!_idle.empty()) {
    auto list = std::ranges::find_if(_waiting, [](auto& waiting) { return !waiting.empty(); });
    // Searched from High to Low. With two workers and three equal items, the first two get workers
    // 0 and 1, and the third waits until Run gives an index back.
    if (list == _waiting.end()) return;
    Waiting next = std::move(list->front());
    list->pop_front();
    int worker = _idle.front();
    _idle.pop_front();
    if (_waitCount) _waitCount->Decrement();
    if (_runCount) _runCount->Increment();
    guard.unlock();
    (void)Run(shared_from_this(), std::move(next), worker);
    guard.lock();
  }
}

Task<> WorkQueue::Run(std::shared_ptr<WorkQueue> self, Waiting waiting, int worker) {
  co_await PostedTo(Async::Workers());
  Flow::Current().context = waiting.context;
  std::exception_ptr error;
  try {
    waiting.context->ThrowIfCancelled();
    co_await waiting.item(worker);
    waiting.context->ThrowIfCancelled();
  } catch (const OperationCancelled&) {
    error = std::make_exception_ptr(AsyncCancelException());
  } catch (...) {
    error = std::current_exception();
  }
  // Lets go of what the item holds before its worker is offered again and its enqueuer resumes.
  waiting.item = nullptr;
  {
    std::lock_guard guard(self->_lock);
    self->_idle.push_back(worker);
  }
  if (self->_runCount) self->_runCount->Decrement();
  error ? waiting.done.Fail(error) : waiting.done.Finish();
  self->Pump();
}

void WorkQueue::Close() {
  std::array<std::deque<Waiting>, 3> dropped;
  {
    std::lock_guard guard(_lock);
    _closed = true;
    // Leaves nothing for a late Remove to find, so no entry is settled or counted down twice.
    dropped.swap(_waiting);
  }
  for (auto& list : dropped) {
    for (auto& waiting : list) {
      if (_waitCount) _waitCount->Decrement();
      waiting.done.Fail(std::make_exception_ptr(AsyncCancelException()));
    }
  }
}

std::string WorkQueue::DebugDump(const std::function<std::string(int)>& describe) {
  auto text = fmt::format("Wait Count: ({})\nRun Count: ({})\nWorkers:\n", _waitCount ? _waitCount->Value() : 0,
                          _runCount ? _runCount->Value() : 0);
  for (int i = 0; i < _maxConcurrency; ++i) {
    if (auto worker = describe(i); !worker.empty()) text += fmt::format("  - {}\n", worker);
  }
  return text;
}

}  // namespace Vaziza
