#pragma once
#include <stop_token>

#include "core/ProfilerCounter.h"

namespace Vaziza {

// How cancelled work ends. It is never reported as a failure.
class AsyncCancelException : public OperationCancelled {
 public:
  using OperationCancelled::OperationCancelled;
};

// One unit of asynchronous work with a cancellation of its own. Any code below the work reaches its context through
// Current, on whatever thread it goes on. Its errors never reach those who wait for it: they are reported, once, on
// the main thread.
class AsyncContext : public std::enable_shared_from_this<AsyncContext> {
 public:
  using Work = std::move_only_function<Task<>(Ref<AsyncContext>)>;

  static Ref<AsyncContext> Start(Scheduler& place, Work work);  // at the next pass of that place
  ~AsyncContext();

  static AsyncContext& Current();  // throws outside any context
  static Ref<AsyncContext> CurrentOrNone() { return Flow::Current().context; }

  int Id() const { return _id; }
  bool IsCancelled() const { return _cancellation.stop_requested(); }
  bool IsCompleted() const { return _ended.load(std::memory_order_acquire); }
  std::stop_token CancellationToken() const { return _cancellation.get_token(); }

  void Cancel();  // the work ends where it next waits or looks; nothing once it has ended
  static void Cancel(Ref<AsyncContext>& held) {  // and lets go of it; there may be none
    if (auto context = std::exchange(held, nullptr)) context->Cancel();
  }
  Task<> CancelAsync();    // and waits for that end
  Task<> WhenCompleted();  // never fails
  void ThrowIfCancelled() const;

  // All of these end early with AsyncCancelException when this context is cancelled.
  Task<> Yield();  // until the next pass: on the main thread, the next frame
  Task<> Delay(int milliseconds);
  template <class T>
  Task<T> Wait(Task<T> task);  // the task itself goes on
  static Task<> Wait(Ref<AsyncContext> other);  // a cancelled one cancels the waiting one too
  static Task<> WaitForRenderFrames(int frames);

  static void CancelAll();  // of the whole program, when it ends
  static bool AnyRunning();

 private:
  AsyncContext();
  static Task<> Run(Ref<AsyncContext> self, Scheduler* place, Work work);
  void End();

  const int _id;
  std::stop_source _cancellation;
  std::atomic<bool> _ended = false;
  bool _cancelled = false;
  std::mutex _lock;
  std::vector<TaskSource<>> _waiting;
};

// Fails a source when a context is cancelled, for as long as it lives.
template <class T>
class CancelsSource {
 public:
  CancelsSource(std::stop_token token, TaskSource<T> source) : _callback(std::move(token), Cancel{std::move(source)}) {}

 private:
  struct Cancel {
    TaskSource<T> source;
    void operator()() { source.FailLater(std::make_exception_ptr(AsyncCancelException())); }
  };
  std::stop_callback<Cancel> _callback;
};

template <class T>
Task<T> AsyncContext::Wait(Task<T> task) {
  auto self = shared_from_this();
  TaskSource<T> source;
  auto forward = [](Task<T> task, TaskSource<T> source) -> Task<> {
    try {
      if constexpr (std::is_void_v<T>) {
        co_await std::move(task);
        source.Finish();
      } else {
        source.Finish(co_await std::move(task));
      }
    } catch (...) {
      source.Fail(std::current_exception());
    }
  };
  (void)forward(std::move(task), source);
  CancelsSource<T> cancels(self->CancellationToken(), source);
  if constexpr (std::is_void_v<T>) {
    co_await source.GetTask();
    self->ThrowIfCancelled();
  } else {
    T result = co_await source.GetTask();
    self->ThrowIfCancelled();
    co_return result;
  }
}

}  // namespace Vaziza
