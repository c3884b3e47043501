#pragma once

// Helpers of screens and managers that count game time. They stop when they go; what they call may destroy them.
namespace Vaziza {

// One call after a burst: OnReady comes when no Start came for a while and no earlier call is still in progress.
class CallsDebouncer {
 public:
  explicit CallsDebouncer(float delay = 1) : _delay(delay) {}
  CallsDebouncer(const CallsDebouncer&) = delete;
  void Start();
  void Stop() { _routine.Close(); }

  std::function<void()> OnReady;
  bool IsCallInProgress = false;  // the owner's to set

 private:
  float _delay;
  Connection _routine;
};

class RepeatingTimer {
 public:
  explicit RepeatingTimer(float interval) : _interval(interval) {}
  RepeatingTimer(const RepeatingTimer&) = delete;
  void Start();  // again from the beginning
  void Stop() { _routine.Close(); }
  double TotalInterval() const { return *_totalInterval; }  // since Start, with the interval that runs

  Event<> OnTick;

 private:
  float _interval;
  Ref<double> _totalInterval = std::make_shared<double>(0);
  Connection _routine;
};

// Runs its action at most once per delay. Calls in between are dropped, also those of the first delay of game time.
class Throttler {
 public:
  explicit Throttler(float delay) : _delay(delay) {}
  void Invoke();

  std::function<void()> ThrottledAction;

 private:
  float _delay;
  double _lastCallTime = 0;
};

// What the server tells of a counter that fills up by itself: a gacha's free spins.
struct RechargeTimer {
  explicit RechargeTimer(const fbs::misc::RechargeTimer& timer)
      : NextIn(timer.next_in()),
        Current(timer.current()),
        Max(timer.max()),
        SecondsPerIncrease(timer.seconds_per_increase()) {}

  int NextIn;  // seconds
  int Current, Max;
  int SecondsPerIncrease;
};

}  // namespace Vaziza
