#pragma once
#include <atomic>
#include <coroutine>
#include <exception>
#include <memory>
#include <mutex>
#include <optional>
#include <utility>
#include <variant>

#include "base/Error.h"
#include "base/Ref.h"
#include "base/Scheduler.h"

// Tasks start hot and are awaited once. Whoever awaits goes on where it was: on the main thread if it awaited there,
// otherwise on a worker. A coroutine takes its parameters by value, since it may outlive its caller.
//
//   Task<Ref<Image>> LoadImage(std::string address) {
//     auto bytes = co_await Download(address);
//     co_return Decode(bytes);
//   }
//
// Letting go of a task does not stop its work; an error that nobody asks for is reported.

namespace Vaziza {

class AsyncContext;

// What travels with the logical flow of control, across awaits and threads.
struct Flow {
  Ref<AsyncContext> context;
  static Flow& Current();  // of the calling thread: never keep the reference across an await
};

class TaskPromise;

// A suspended coroutine. Resume continues it once, from any thread, in the place where it belongs: at once if that is
// here. ResumeLater leaves it to the next pass: for callers that must not run other people's code, cancelling ones.
class Waiter {
 public:
  void Resume();
  void ResumeLater();
  void MoveTo(Scheduler* place) { _place = place; }  // before it resumes: go on there instead

 private:
  friend class TaskPromise;
  std::coroutine_handle<> Continue(Flow caller);  // the caller's flow is given back when the coroutine lets go again

  TaskPromise* _promise = nullptr;
  std::coroutine_handle<> _coroutine;
  Scheduler* _place = nullptr;
  Flow _flow;
};

// What a coroutine can wait for. Start keeps the waiter and returns true, or returns false when it is done already.
// After Start another thread may have gone on: it must touch nothing once it has passed the waiter on.
template <class O>
concept Operation = requires(O operation, Waiter& waiter) {
  { operation.IsDone() } -> std::convertible_to<bool>;
  { operation.Start(waiter) } -> std::convertible_to<bool>;
  operation.Take();
};

class TaskPromise {
 public:
  std::suspend_never initial_suspend() noexcept { return {}; }
  void unhandled_exception() { _error = std::current_exception(); }

  template <Operation O>
  auto await_transform(O operation) {
    struct Awaiter {
      TaskPromise& promise;
      O operation;
      Waiter waiter = {};

      bool await_ready() { return operation.IsDone(); }
      bool await_suspend(std::coroutine_handle<> coroutine) {
        promise.Suspend(waiter, coroutine);
        if (operation.Start(waiter)) return true;
        promise.Unsuspend(waiter);
        return false;
      }
      decltype(auto) await_resume() { return operation.Take(); }
    };
    return Awaiter{*this, std::move(operation)};
  }

  bool IsDone() const { return _waiter.load(std::memory_order_acquire) == &s_done; }
  bool Await(Waiter& waiter);
  bool LetGo();  // true if the frame is the caller's to destroy
  void Rethrow() {
    if (_error) std::rethrow_exception(std::exchange(_error, nullptr));
  }

 protected:
  struct End {
    TaskPromise& promise;
    bool await_ready() noexcept { return false; }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<> coroutine) noexcept {
      return promise.Finish(coroutine);
    }
    void await_resume() noexcept {}
  };

 private:
  friend class Waiter;
  void Suspend(Waiter& waiter, std::coroutine_handle<> coroutine);
  void Unsuspend(Waiter& waiter);
  std::coroutine_handle<> Finish(std::coroutine_handle<> coroutine) noexcept;

  static Waiter s_done, s_detached;       // stand in _waiter for these two states
  std::atomic<Waiter*> _waiter = nullptr;  // who awaits this coroutine
  Flow _caller = Flow::Current();          // given back whenever this coroutine lets go of the thread
  std::exception_ptr _error;
};

template <class T>
class TaskPromiseOf : public TaskPromise {
 public:
  template <class V = T>
  void return_value(V&& value) {
    _value.emplace(std::forward<V>(value));
  }
  T Take() {
    Rethrow();
    return std::move(*_value);
  }

 private:
  std::optional<T> _value;
};

template <>
class TaskPromiseOf<void> : public TaskPromise {
 public:
  void return_void() {}
  void Take() { Rethrow(); }
};

template <class T = void>
class [[nodiscard]] Task {
 public:
  struct promise_type : TaskPromiseOf<T> {
    Task get_return_object() { return Task(std::coroutine_handle<promise_type>::from_promise(*this)); }
    TaskPromise::End final_suspend() noexcept { return {*this}; }
  };

  Task() = default;  // none
  Task(Task&& other) noexcept : _coroutine(std::exchange(other._coroutine, nullptr)) {}
  Task& operator=(Task&& other) noexcept {
    std::swap(_coroutine, other._coroutine);
    return *this;
  }
  ~Task() {
    if (_coroutine && _coroutine.promise().LetGo()) _coroutine.destroy();
  }

  explicit operator bool() const { return _coroutine != nullptr; }
  bool IsDone() const { return _coroutine.promise().IsDone(); }
  bool Start(Waiter& waiter) { return _coroutine.promise().Await(waiter); }
  T Take() { return _coroutine.promise().Take(); }  // once done: the result, or the error that ended the work

 private:
  explicit Task(std::coroutine_handle<promise_type> coroutine) : _coroutine(coroutine) {}
  std::coroutine_handle<promise_type> _coroutine;
};

// Goes on in another place: co_await SwitchTo(workers).
class SwitchTo {
 public:
  explicit SwitchTo(Scheduler& place) : _place(place) {}
  bool IsDone() const { return Scheduler::Current() == &_place; }
  bool Start(Waiter& waiter) {
    waiter.MoveTo(&_place);
    waiter.Resume();
    return true;
  }
  void Take() {}

 private:
  Scheduler& _place;
};

// The same, but always in the next pass of that place, even from there.
class PostedTo {
 public:
  explicit PostedTo(Scheduler& place) : _place(place) {}
  bool IsDone() const { return false; }
  bool Start(Waiter& waiter) {
    waiter.MoveTo(&_place);
    waiter.ResumeLater();
    return true;
  }
  void Take() {}

 private:
  Scheduler& _place;
};

// Goes on at the next pass of the place where it is: on the main thread, in the next frame.
struct NextPass {
  bool IsDone() const { return false; }
  bool Start(Waiter& waiter);
  void Take() {}
};

// The task of something that is not a coroutine: a callback, a timer, a thread of its own. Copies share it; the first
// answer counts. When the last copy goes without one, the work counts as cancelled.
template <class T = void>
class TaskSource {
  using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;

 public:
  TaskSource() : _state(std::make_shared<State>()) {}

  Task<T> GetTask() {  // once
    Operation operation{_state.get()};
    if constexpr (std::is_void_v<T>) {
      co_await std::move(operation);
    } else {
      co_return co_await std::move(operation);
    }
  }
  template <class... V>
  bool Finish(V&&... value) {
    return _state->Settle(Result(std::in_place_index<1>, std::forward<V>(value)...));
  }
  bool Fail(std::exception_ptr error) { return _state->Settle(Result(std::in_place_index<2>, std::move(error))); }
  bool FailLater(std::exception_ptr error) {  // whoever waits hears of it at its next pass, not in this call
    return _state->Settle(Result(std::in_place_index<2>, std::move(error)), &Waiter::ResumeLater);
  }
  bool IsSettled() const { return _state->IsSettled(); }

 private:
  using Result = std::variant<std::monostate, Value, std::exception_ptr>;

  class State {
   public:
    ~State() { Settle(Result(std::in_place_index<2>, std::make_exception_ptr(OperationCancelled()))); }
    bool Settle(Result result, void (Waiter::*resume)() = &Waiter::Resume) {
      Waiter* waiter;
      {
        std::lock_guard guard(_lock);
        if (_settled) return false;
        _settled = true;
        waiter = std::exchange(_waiter, nullptr);
        (waiter ? *_target : _result) = std::move(result);
      }
      if (waiter) (waiter->*resume)();
      return true;
    }
    bool IsSettled() {
      std::lock_guard guard(_lock);
      return _settled;
    }
    // The result goes to the one who waits, since the state itself goes with its last source.
    bool Await(Waiter& waiter, Result& target) {
      std::lock_guard guard(_lock);
      if (_settled) {
        target = std::move(_result);
        return false;
      }
      _waiter = &waiter;
      _target = &target;
      return true;
    }

   private:
    std::mutex _lock;
    bool _settled = false;
    Result _result;
    Result* _target = nullptr;
    Waiter* _waiter = nullptr;
  };

  struct Operation {
    State* state;
    Result result = {};
    bool IsDone() const { return false; }
    bool Start(Waiter& waiter) { return state->Await(waiter, result); }
    T Take() {
      if (auto* error = std::get_if<2>(&result)) std::rethrow_exception(*error);
      if constexpr (!std::is_void_v<T>) return std::move(std::get<1>(result));
    }
  };

  std::shared_ptr<State> _state;
};

}  // namespace Vaziza
