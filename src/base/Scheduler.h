#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace Vaziza {

// A place where work runs: the main thread, or the worker threads.
class Scheduler {
 public:
  virtual ~Scheduler() = default;
  virtual void Post(std::function<void()> action) = 0;

  static Scheduler* Current();  // that of the calling thread; none on threads that belong to no scheduler

 protected:
  static void SetCurrent(Scheduler* scheduler);
};

// Runs what was posted when it is told to, in order; what is posted meanwhile waits for the next time. It belongs to
// the thread that made it.
class MainQueue final : public Scheduler {
 public:
  MainQueue() { SetCurrent(this); }
  ~MainQueue() override;
  void Post(std::function<void()> action) override;
  bool RunOnce();  // false if there was nothing to do

 private:
  std::mutex _lock;
  std::vector<std::function<void()>> _actions;
};

// A fixed number of threads that take actions in order.
class WorkerPool final : public Scheduler {
 public:
  explicit WorkerPool(int threads);
  ~WorkerPool() override { End(); }
  void Post(std::function<void()> action) override;
  void End();  // the threads finish what is queued; what comes later is never run

 private:
  void Run();

  std::mutex _lock;
  std::condition_variable _changed;
  std::deque<std::function<void()>> _actions;
  bool _ends = false;
  std::vector<std::jthread> _threads;
};

}  // namespace Vaziza
