#pragma once
#include <source_location>

#include "core/AsyncQueue.h"
#include "core/Dispatchers.h"
#include "engine/Routine.h"

namespace Vaziza {

// Runs the functions of the shared queue, and remembers where each was queued, for DebugDump.
class FunctionWorker {
 public:
  struct Function {
    std::function<Task<>()> call;
    std::source_location place;
  };
  Task<> DoWork(Function function);
  std::string ToString() const;

 private:
  std::atomic<const char*> _file = nullptr;
  std::atomic<int> _line = 0;
};

// The way into the asynchronous layer. The application owns one AsyncRuntime; these functions act on it.
//
//   Async::Run([this]() -> Task<> {
//     auto page = co_await LoadPage();
//     Show(page);
//   });
class Async {
 public:
  static bool IsMainThread();
  static Scheduler& Main();
  static Scheduler& Workers();

  // In a context of its own, from the next pass on the main thread on, or on a worker. The function takes the context
  // or nothing.
  template <class F>
  static Ref<AsyncContext> Run(F function) {
    return AsyncContext::Start(Main(), ToWork(std::move(function)));
  }
  template <class F>
  static Ref<AsyncContext> RunInThread(F function) {
    return AsyncContext::Start(Workers(), ToWork(std::move(function)));
  }

  // At once if this is the main thread, or if the asynchronous layer is not there: objects may go after it.
  static void RunOnMainThread(std::function<void()> action);
  static void RunNextFrameOnMainThread(std::function<void()> action);  // always later; never without that layer
  static Ref<AsyncContext> RunNextRenderFrame(std::function<void()> action, int frames = 1);

  // On a worker, in the context of the caller, with few others at once.
  static Task<> RunQueuedAsync(std::function<Task<>()> function, AsyncPriority priority = AsyncPriority::Default,
                               std::source_location place = std::source_location::current());
  static int QueueConcurrency();
  static std::string DebugDump();

  static Connection StartRoutine(Engine::Routine routine) { return Engine::RunRoutine(std::move(routine)); }

  // Of the current context.
  static Task<> Delay(int milliseconds) { return AsyncContext::Current().Delay(milliseconds); }
  static Task<> Yield() { return AsyncContext::Current().Yield(); }
  template <class T>
  static Task<T> Wait(Task<T> task) {
    return AsyncContext::Current().Wait(std::move(task));
  }
  static void ThrowIfCancelled() { AsyncContext::Current().ThrowIfCancelled(); }
  static SwitchTo SwitchToMainThread() { return SwitchTo(Main()); }
  static SwitchTo SwitchToWorkerThread() { return SwitchTo(Workers()); }

 private:
  template <class F>
  static AsyncContext::Work ToWork(F function) {
    // The function stays in the work while its coroutine runs: the coroutine uses its captures.
    return [function = std::move(function)](Ref<AsyncContext> context) mutable -> Task<> {
      if constexpr (std::is_invocable_v<F&, Ref<AsyncContext>>) {
        co_await function(std::move(context));
      } else {
        co_await function();
      }
    };
  }
};

// The dispatchers of the observable tasks.
class AsyncTaskManager {
 public:
  static Ref<IAsyncTaskDispatcher> MainDispatcher();
  static Ref<IAsyncTaskDispatcher> ImmediateDispatcher();
  static Ref<IAsyncTaskDispatcher> WorkerThreadDispatcher();
  static void ToggleHighConcurrency(bool highConcurrency);  // while the program starts, and while rooms load
  static int MaxConcurrency(int processors);
};

// Everything asynchronous runs between its making and its end, which cancels what still runs and waits for it. Made on
// the main thread, whose frame loop it uses.
class AsyncRuntime {
 public:
  explicit AsyncRuntime(int processors = static_cast<int>(std::thread::hardware_concurrency()));
  ~AsyncRuntime();
  AsyncRuntime(const AsyncRuntime&) = delete;

 private:
  friend class Async;
  friend class AsyncTaskManager;
  static AsyncRuntime& Current();

  MainQueue& _main;
  std::unique_ptr<WorkerPool> _workers;
  AsyncQueue<FunctionWorker, FunctionWorker::Function> _functions;
  Ref<IAsyncTaskDispatcher> _mainDispatcher, _immediateDispatcher, _workerDispatcher, _highConcurrencyDispatcher;
  std::atomic<bool> _highConcurrency = false;
};

}  // namespace Vaziza
