#pragma once
#include <coroutine>
#include <functional>
#include <utility>

#include "base/Connection.h"
#include "engine/FrameLoop.h"

// Step-wise work, one step a frame:
//
//   Routine Blink(Handle<Node> light) {
//     while (light) {
//       light->SetActive(!light->IsActive());
//       co_await Seconds(0.5);
//     }
//   }
//   _blinking = RunRoutine(Blink(light));  // stops with its connection
//
// Stopping destroys the coroutine where it waits: its locals go, the rest of it never runs.
namespace Vaziza::Engine {

class [[nodiscard]] Routine {
 public:
  struct Wait {  // what has to come before the next step
    enum Kind { Frame, FrameEnd, Until } kind = Frame;
    std::function<bool()> condition;  // for Until: looked at once a frame
  };

  struct promise_type {
    Wait wait;
    Routine* inner = nullptr;  // runs to its end first
    std::exception_ptr error;  // its own, or that of the inner one on the way to it

    Routine get_return_object() { return Routine(std::coroutine_handle<promise_type>::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }
    void Rethrow() {
      if (error) std::rethrow_exception(std::exchange(error, nullptr));
    }
    std::suspend_always await_transform(Wait next) {
      wait = std::move(next);
      return {};
    }
    auto await_transform(Routine&& routine) {
      struct Awaiter {
        promise_type& promise;
        Routine routine;
        bool await_ready() { return !routine.Step(Wait::Frame); }  // its first step belongs to this one
        void await_suspend(std::coroutine_handle<>) { promise.inner = &routine; }
        void await_resume() { promise.Rethrow(); }
      };
      return Awaiter{*this, std::move(routine)};
    }
  };

  Routine(Routine&& other) noexcept : _coroutine(std::exchange(other._coroutine, nullptr)) {}
  Routine& operator=(Routine&& other) noexcept {
    std::swap(_coroutine, other._coroutine);
    return *this;
  }
  ~Routine() {
    if (_coroutine) _coroutine.destroy();
  }

  // Goes on if it waits for this moment, a frame or the end of one. False once it has ended; throws its error.
  bool Step(Wait::Kind moment);

 private:
  explicit Routine(std::coroutine_handle<promise_type> coroutine) : _coroutine(coroutine) {}
  std::coroutine_handle<promise_type> _coroutine;
};

inline Routine::Wait NextFrame() { return {}; }
inline Routine::Wait EndOfFrame() { return {Routine::Wait::FrameEnd, {}}; }
inline Routine::Wait Until(std::function<bool()> condition) { return {Routine::Wait::Until, std::move(condition)}; }
Routine::Wait Seconds(double seconds);  // of game time; a wait of 0 still costs a frame

// Runs the first step at once, the others in the frames to come. The connection stops it.
Connection RunRoutine(Routine routine);

}  // namespace Vaziza::Engine
