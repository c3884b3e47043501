#pragma once

namespace Vaziza {

// Where the observable tasks run their jobs and continuations.
class IAsyncTaskDispatcher {
 public:
  virtual ~IAsyncTaskDispatcher() = default;
  virtual void Dispatch(std::function<void()> action) = 0;  // at once if the caller is already there
  virtual void Enqueue(std::function<void()> action) { Dispatch(std::move(action)); }  // always later
};

class ImmediateTaskDispatcher final : public IAsyncTaskDispatcher {
 public:
  void Dispatch(std::function<void()> action) override { action(); }
};

class MainTaskDispatcher final : public IAsyncTaskDispatcher {
 public:
  explicit MainTaskDispatcher(Scheduler& main) : _main(main) {}
  void Dispatch(std::function<void()> action) override;
  void Enqueue(std::function<void()> action) override { _main.Post(std::move(action)); }

 private:
  Scheduler& _main;
};

// Starts actions on the workers in the order in which they came, at most so many at once. Off the main thread Dispatch
// runs them on the spot, outside that limit.
class WorkerThreadTaskDispatcher final : public IAsyncTaskDispatcher {
 public:
  WorkerThreadTaskDispatcher(Scheduler& main, Scheduler& workers, int maxConcurrency);
  void Dispatch(std::function<void()> action) override;
  void Enqueue(std::function<void()> action) override;

 private:
  // Outlives the dispatcher while actions run.
  struct Gate : std::enable_shared_from_this<Gate> {
    Gate(Scheduler& workers, int limit) : workers(workers), limit(limit) {}
    void Pump();

    Scheduler& workers;
    const int limit;
    std::mutex lock;
    int running = 0;
    std::deque<std::function<void()>> waiting;
  };

  Scheduler& _main;
  std::shared_ptr<Gate> _gate;
};

}  // namespace Vaziza
