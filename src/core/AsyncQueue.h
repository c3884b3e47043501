#pragma once
#include "core/AsyncContext.h"

namespace Vaziza {

enum class AsyncPriority { High, Default, Low };

// Decides which waiting item runs next, and on which worker. What the items are is AsyncQueue's business.
class WorkQueue : public std::enable_shared_from_this<WorkQueue> {
 public:
  using Item = std::function<Task<>(int worker)>;

  WorkQueue(int maxConcurrency, ProfilerCounter* waitCount, ProfilerCounter* runCount);
  Task<> EnqueueAsync(Item item, AsyncPriority priority);
  void Close();  // what waits, and what comes later, ends cancelled; what runs goes on
  int MaxConcurrency() const { return _maxConcurrency; }
  std::string DebugDump(const std::function<std::string(int worker)>& describe);

 private:
  struct Waiting {
    Ref<AsyncContext> context;
    Item item;
    TaskSource<> done;
    int64_t id;
  };
  void Remove(int64_t id);
  void Pump();
  static Task<> Run(std::shared_ptr<WorkQueue> self, Waiting waiting, int worker);

  const int _maxConcurrency;
  ProfilerCounter* const _waitCount;
  ProfilerCounter* const _runCount;
  std::mutex _lock;
  std::array<std::deque<Waiting>, 3> _waiting;
  std::deque<int> _idle;
  int64_t _lastId = 0;
  bool _closed = false;
};

// Runs items on a fixed set of worker objects, each one item at a time, by priority and then in order. An item runs in
// the context of its enqueuer: cancelling that takes a waiting item out. Must be used inside a context.
//
//   struct Worker { Task<> DoWork(W work); std::string ToString(); };  // the text is empty while it is idle
template <class TWorker, class TWork>
class AsyncQueue {
 public:
  explicit AsyncQueue(int maxConcurrency, ProfilerCounter* waitCount = nullptr, ProfilerCounter* runCount = nullptr)
      : _workers(std::make_shared<std::vector<TWorker>>(maxConcurrency)),
        _queue(std::make_shared<WorkQueue>(maxConcurrency, waitCount, runCount)) {}
  ~AsyncQueue() { _queue->Close(); }

  Task<> EnqueueAsync(TWork work, AsyncPriority priority = AsyncPriority::Default) {
    auto item = [workers = _workers, work = std::make_shared<TWork>(std::move(work))](int worker) {
      return (*workers)[worker].DoWork(std::move(*work));
    };
    return _queue->EnqueueAsync(std::move(item), priority);
  }
  int MaxConcurrency() const { return _queue->MaxConcurrency(); }
  std::string DebugDump() {
    return _queue->DebugDump([this](int worker) { return (*_workers)[worker].ToString(); });
  }

 private:
  std::shared_ptr<std::vector<TWorker>> _workers;
  std::shared_ptr<WorkQueue> _queue;
};

}  // namespace Vaziza
