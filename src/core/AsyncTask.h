#pragma once
#include "core/Async.h"

// The observable task: work that ends once, with a result, an error or a cancellation, and tells all who watch it.
// Loaders hand it out where several parties share one load; everything else is simpler as a Task.
//
//   AsyncTask<Ref<Skeleton>> skeleton = LoadSkeleton(id);
//   skeleton.ThenReturnOnWorkerThread([](auto skeleton) { return Measure(*skeleton); })
//       .ThenOnMain([this](Bounds bounds) { Show(bounds); });
//   ...
//   skeleton.CancelChain();  // stops whichever step is running
namespace Vaziza {

class AsyncTaskCancelledException : public OperationCancelled {
 public:
  AsyncTaskCancelledException() : OperationCancelled("Async task was cancelled.") {}
};

class VoidResult {};

// What a task is apart from the type of its result.
class AsyncTaskState : public std::enable_shared_from_this<AsyncTaskState> {
 public:
  virtual ~AsyncTaskState() = default;
  bool Cancel();
  bool Fail(std::exception_ptr error);  // a cancellation error cancels
  bool IsCompleted() const;
  bool IsCancelled() const;
  std::exception_ptr Error() const;  // with the cancellation error of a cancelled task

  // Called once the task is final and its job has reported; at once if that is so already.
  Connection Observe(std::function<void()> observer);
  // Like an observer, but there is one at most: another one takes its place, and the first is told that.
  void Chain(std::function<void()> observer, std::function<void()> displaced);

  bool BeginJob();  // false if there is nothing left to do
  void EndJob();

 protected:
  bool Complete(const std::function<void()>& store);  // store runs under the lock
  mutable std::mutex _lock;

 private:
  void Notify();

  bool _completed = false, _cancelled = false, _jobInProgress = false;
  std::exception_ptr _error;
  std::vector<std::pair<int, std::function<void()>>> _observers;
  int _lastObserver = 0;
  std::function<void()> _chain, _displaced;
};

// Shared by all tasks of a chain, so that one call stops it wherever it is.
class AsyncChainCancellationToken {
 public:
  void SetActiveTask(const Ref<AsyncTaskState>& task);
  void SetOnCancelled(std::function<void()> action);
  void Cancel();
  bool IsCancelled() const;

 private:
  mutable std::mutex _lock;
  Weak<AsyncTaskState> _activeTask;
  std::function<void()> _onCancelled;
  bool _cancelled = false;
};

std::exception_ptr TaskCancelled();

template <class T>
class AsyncTask {
  struct State : AsyncTaskState {
    Ref<AsyncChainCancellationToken> token;
    std::optional<T> result;

    bool Succeed(T value) {
      return Complete([&] { result = std::move(value); });
    }
    std::optional<T> Result() const {
      std::lock_guard guard(_lock);
      return result;
    }
    std::optional<T> TakeResult() {
      std::lock_guard guard(_lock);
      return std::exchange(result, std::nullopt);
    }
  };
  using Dispatcher = Ref<IAsyncTaskDispatcher>;
  using Token = Ref<AsyncChainCancellationToken>;

 public:
  using ResultType = T;

  // How a job reports, once, from any thread. If the last copy goes without a report, the job counts as cancelled: its
  // work may never have begun.
  class Job {
   public:
    void Complete(T value) const {
      _state->Succeed(std::move(value));  // a result that comes too late is dropped
      _state->EndJob();
    }
    void Reject(std::exception_ptr error) const {
      _state->Fail(std::move(error));
      _state->EndJob();
    }
    bool IsCancelled() const { return _state->IsCancelled(); }

   private:
    friend class AsyncTask;
    explicit Job(Ref<State> state)
        : _state(state.get(), [state](State*) {
            state->Cancel();
            state->EndJob();
          }) {}
    Ref<State> _state;
  };
  using RunTask = std::function<void(Job)>;

  AsyncTask() = default;  // none

  static AsyncTask Pending(Token token = nullptr) {
    AsyncTask task;
    task._state = std::make_shared<State>();
    task._state->token = token ? token : std::make_shared<AsyncChainCancellationToken>();
    if (!token) task._state->token->SetActiveTask(task._state);
    return task;
  }
  static AsyncTask Start(RunTask run, Dispatcher dispatcher, Token token = nullptr) {
    auto task = Pending(std::move(token));
    dispatcher->Dispatch([state = task._state, run = std::move(run)] {
      if (!state->BeginJob()) return;
      state->token->SetActiveTask(state);
      Job job(state);
      try {
        run(job);
      } catch (...) {
        job.Reject(std::current_exception());
      }
    });
    return task;
  }
  static AsyncTask Completed(T value = {}) {
    auto task = Pending();
    task.SetResult(std::move(value));
    return task;
  }
  static AsyncTask Failed(std::exception_ptr error) {
    auto task = Pending();
    task.SetException(std::move(error));
    return task;
  }

  // From a function that returns the value, or another task whose outcome this one takes.
  template <class F>
  static AsyncTask Create(F function) {
    return CreateOn(AsyncTaskManager::ImmediateDispatcher(), std::move(function));
  }
  template <class F>
  static AsyncTask CreateOnMainThread(F function) {
    return CreateOn(AsyncTaskManager::MainDispatcher(), std::move(function));
  }
  template <class F>
  static AsyncTask CreateOnWorkerThread(F function) {
    return CreateOn(AsyncTaskManager::WorkerThreadDispatcher(), std::move(function));
  }
  // From a coroutine, in a context of its own that ends with this task.
  static AsyncTask CreateFromSystemTaskOnMain(std::function<Task<T>()> function) {
    return CreateFromSystemTask(std::move(function), [](auto work) { return Async::Run(std::move(work)); });
  }
  static AsyncTask CreateFromSystemTask(std::function<Task<T>()> function,
                                        std::function<Ref<AsyncContext>(std::function<Task<>()>)> runner) {
    auto context = std::make_shared<Ref<AsyncContext>>();
    auto task = Start(
        [&](Job job) {
          *context = runner([job, function = std::move(function)]() -> Task<> {
            try {
              job.Complete(co_await function());
            } catch (const AsyncCancelException&) {
              job.Reject(TaskCancelled());
            } catch (...) {
              job.Reject(std::current_exception());
            }
          });
        },
        AsyncTaskManager::ImmediateDispatcher());
    task._state->token->SetOnCancelled([context] { (*context)->Cancel(); });
    return task;
  }
  static AsyncTask CreateFromRoutine(std::function<Engine::Routine(Job)> function) {
    return Start([function = std::move(function)](Job job) { Async::StartRoutine(function(job)).Keep(); },
                 AsyncTaskManager::MainDispatcher());
  }

  bool SetResult(T value) const { return _state->Succeed(std::move(value)); }
  bool SetException(std::exception_ptr error) const { return _state->Fail(std::move(error)); }
  bool Cancel() const { return _state->Cancel(); }  // this task alone, not the work before it
  void CancelChain() const {
    if (!IsCompleted() && !IsCancelled()) _state->token->Cancel();
  }

  explicit operator bool() const { return _state != nullptr; }
  friend bool operator==(const AsyncTask&, const AsyncTask&) = default;
  bool IsCompleted() const { return _state->IsCompleted(); }
  bool IsCancelled() const { return _state->IsCancelled(); }
  bool IsSuccess() const { return IsCompleted() && !_state->Error(); }
  bool IsFaulted() const { return IsCompleted() && _state->Error(); }
  T Result() const { return _state->Result().value_or(T()); }
  std::exception_ptr Error() const { return IsCancelled() ? nullptr : _state->Error(); }
  void DisposeResult() const { _state->TakeResult(); }

  // Called on the thread that finishes the task, or at once. Closing the connection takes the observer out.
  Connection Observe(std::function<void(const T&)> success, std::function<void(std::exception_ptr)> error) const {
    return _state->Observe([state = _state.get(), success = std::move(success), error = std::move(error)] {
      Deliver(*state, success, error);  // the state itself makes this call
    });
  }

  // Each returns the next task of the chain. The dispatcher says where the function runs.
  template <class F, class N = std::invoke_result_t<F, T>::ResultType>
  AsyncTask<N> ThenExecute(F function, Dispatcher dispatcher = AsyncTaskManager::ImmediateDispatcher()) const {
    return Transform<N>(
        [function = std::move(function)](const AsyncTask& source) mutable -> AsyncTask<N> {
          if (auto error = source._state->Error()) return AsyncTask<N>::Failed(error);
          return function(source.Result());
        },
        std::move(dispatcher));
  }
  template <class F, class N = std::decay_t<std::invoke_result_t<F, T>>>
  AsyncTask<N> ThenReturn(F function, Dispatcher dispatcher = AsyncTaskManager::ImmediateDispatcher()) const {
    return ThenExecute([function = std::move(function)](
                           T value) mutable { return AsyncTask<N>::Completed(function(std::move(value))); },
                       std::move(dispatcher));
  }
  template <class F>
  AsyncTask<VoidResult> Then(F action, Dispatcher dispatcher = AsyncTaskManager::ImmediateDispatcher()) const {
    return ThenReturn(
        [action = std::move(action)](T value) mutable {
          action(std::move(value));
          return VoidResult();
        },
        std::move(dispatcher));
  }
  template <class F>  // whatever the outcome, which is passed on
  AsyncTask Tap(F action, Dispatcher dispatcher = AsyncTaskManager::ImmediateDispatcher()) const {
    return Transform<T>(
        [action = std::move(action)](const AsyncTask& source) mutable {
          action(source);
          return source;
        },
        std::move(dispatcher), true);
  }
  template <class F>
  AsyncTask RecoverExecute(F function, Dispatcher dispatcher = AsyncTaskManager::ImmediateDispatcher()) const {
    return Transform<T>(
        [function = std::move(function)](const AsyncTask& source) mutable -> AsyncTask {
          return source.IsFaulted() ? function(source.Error()) : source;
        },
        std::move(dispatcher));
  }
  template <class F>
  AsyncTask RecoverReturn(F function, Dispatcher dispatcher = AsyncTaskManager::ImmediateDispatcher()) const {
    return RecoverExecute([function = std::move(function)](
                              std::exception_ptr error) mutable { return Completed(function(std::move(error))); },
                          std::move(dispatcher));
  }

#define VAZIZA_ON_OTHER_THREADS(Name)                                             \
  template <class F>                                                              \
  auto Name##OnMain(F function) const {                                           \
    return Name(std::move(function), AsyncTaskManager::MainDispatcher());         \
  }                                                                               \
  template <class F>                                                              \
  auto Name##OnWorkerThread(F function) const {                                   \
    return Name(std::move(function), AsyncTaskManager::WorkerThreadDispatcher()); \
  }
  VAZIZA_ON_OTHER_THREADS(ThenExecute)
  VAZIZA_ON_OTHER_THREADS(ThenReturn)
  VAZIZA_ON_OTHER_THREADS(Then)
  VAZIZA_ON_OTHER_THREADS(Tap)
#undef VAZIZA_ON_OTHER_THREADS

  // For coroutines: co_await task.ToTask(). Cancelling their context ends the wait and cancels the chain.
  Task<T> ToTask() const {
    auto task = *this;
    auto context = AsyncContext::Current().shared_from_this();
    TaskSource<T> source;
    auto observing = task.Observe([source](const T& value) mutable { source.Finish(value); },
                                  [source](std::exception_ptr error) mutable { source.Fail(std::move(error)); });
    std::stop_callback cancels(context->CancellationToken(), [source, task]() mutable {
      source.FailLater(std::make_exception_ptr(AsyncCancelException()));
      task.CancelChain();
    });
    co_return co_await source.GetTask();
  }

 private:
  template <class>
  friend class AsyncTask;

  static void Deliver(State& state, const std::function<void(const T&)>& success,
                      const std::function<void(std::exception_ptr)>& error) {
    if (auto problem = state.Error()) {
      if (error) error(problem);
    } else if (success) {
      success(state.Result().value_or(T()));
    }
  }

  template <class F>
  static AsyncTask CreateOn(Dispatcher dispatcher, F function) {
    if constexpr (std::is_same_v<std::invoke_result_t<F>, AsyncTask>) {
      return Follow(std::move(function), std::move(dispatcher), nullptr);
    } else {
      return Start([function = std::move(function)](Job job) mutable { job.Complete(function()); },
                   std::move(dispatcher));
    }
  }

  // Takes the outcome of the task that the factory makes. Cancelling reaches that one too, and is told when it ends.
  static AsyncTask Follow(std::function<AsyncTask()> factory, Dispatcher dispatcher, Token token,
                          bool runsCancelled = false) {
    auto run = [=](Job job) {
      auto token = job._state->token;
      if (!runsCancelled && (job.IsCancelled() || token->IsCancelled())) return job.Reject(TaskCancelled());
      AsyncTask inner = factory();
      token->SetOnCancelled([inner] { inner.CancelChain(); });
      inner._state->Chain(
          [=] {
            dispatcher->Dispatch([=] {
              token->SetOnCancelled(nullptr);
              if (auto error = inner._state->Error()) return job.Reject(error);
              job.Complete(inner.Result());
            });
          },
          [=] { job.Reject(TaskCancelled()); });
    };
    return Start(std::move(run), dispatcher, std::move(token));
  }

  template <class N>
  AsyncTask<N> Transform(std::function<AsyncTask<N>(const AsyncTask&)> transform, Dispatcher dispatcher,
                         bool runsCancelled = false) const {
    auto next = AsyncTask<N>::Pending(_state->token);
    _state->Chain(
        [=, state = _state.get()] {
          AsyncTask source;
          source._state = std::static_pointer_cast<State>(state->shared_from_this());
          auto middle = AsyncTask<N>::Follow([=] { return transform(source); }, dispatcher, source._state->token,
                                             runsCancelled);
          middle._state->Chain(
              [next, middle = middle._state.get()] {
                if (auto error = middle->Error()) {
                  next.SetException(error);
                } else {
                  next.SetResult(middle->Result().value_or(N()));
                }
              },
              [next] { next.Cancel(); });
        },
        [next] { next.Cancel(); });
    return next;
  }

  Ref<State> _state;
};

// Ends when all of them have, whatever their outcomes, with the same tasks. Cancelling it cancels them all and drops
// what they brought, through the given dispatcher.
template <class T>
AsyncTask<std::vector<AsyncTask<T>>> WaitAll(
    std::vector<AsyncTask<T>> tasks,
    Ref<IAsyncTaskDispatcher> disposeDispatcher = AsyncTaskManager::ImmediateDispatcher()) {
  using Group = AsyncTask<std::vector<AsyncTask<T>>>;
  auto token = std::make_shared<AsyncChainCancellationToken>();
  auto run = [=](typename Group::Job job) {
    auto left = std::make_shared<std::atomic<int>>(static_cast<int>(tasks.size()) + 1);
    auto count = [=] {
      if (--*left > 0) return;
      token->SetOnCancelled(nullptr);
      job.Complete(tasks);
    };
    token->SetOnCancelled([=] {
      job.Reject(TaskCancelled());
      for (auto& task : tasks) task.CancelChain();
      disposeDispatcher->Dispatch([=] {
        for (auto& task : tasks) task.DisposeResult();
      });
    });
    for (auto& task : tasks) task.Observe([=](const T&) { count(); }, [=](std::exception_ptr) { count(); }).Keep();
    count();
  };
  return Group::Start(run, AsyncTaskManager::ImmediateDispatcher(), token);
}

// Even if they are cancelled, those who watch hear of it only when the time is up.
AsyncTask<VoidResult> CreateDelay(int milliseconds);
AsyncTask<VoidResult> CreateFrameDelay(int frames);

}  // namespace Vaziza
