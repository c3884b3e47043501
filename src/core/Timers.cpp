#include "core/Timers.h"

#include "engine/Routine.h"

namespace Vaziza {

namespace {

// An owner that goes during a call stops its routine, which still runs on to the next wait: by then it must not touch
// the owner any more.
Engine::Routine Debounce(CallsDebouncer& owner, float delay) {
  co_await Engine::Seconds(delay);
  if (owner.IsCallInProgress) co_await Engine::Until([&owner] { return !owner.IsCallInProgress; });
  if (auto onReady = owner.OnReady) onReady();
}

Engine::Routine Tick(Event<> onTick, float interval, Ref<double> total) {
  while (true) {
    *total += interval;
    co_await Engine::Seconds(interval);
    onTick.Send();
  }
}

}  // namespace

void CallsDebouncer::Start() {
  _routine.Close();
  _routine = Engine::RunRoutine(Debounce(*this, _delay));
}

void RepeatingTimer::Start() {
  _routine.Close();
  *_totalInterval = 0;
  _routine = Engine::RunRoutine(Tick(OnTick, _interval, _totalInterval));
}

void Throttler::Invoke() {
  double now = Engine::FrameLoop::Current().Time().now;
  if (now - _lastCallTime < _delay) return;
  _lastCallTime = now;
  if (auto action = ThrottledAction) action();
}

}  // namespace Vaziza
