#pragma once
#include <chrono>
#include <functional>

#include "base/Connection.h"

namespace Vaziza {

// The one source of time: loops, time-outs, gestures and tweens all ask it, so that tests move time by hand.
class Clock {
 public:
  using Utc = std::chrono::system_clock::time_point;

  virtual ~Clock() = default;
  virtual double Seconds() const = 0;  // steady, since the program began
  virtual Utc UtcNow() const = 0;
  // Calls the action once, `seconds` from now, on a thread of the clock's choosing: post from there, do no work in it.
  // Closing the connection in time prevents the call; it never waits for one that is running.
  virtual Connection After(double seconds, std::function<void()> action) = 0;

  static Clock& Current();
  static void SetCurrent(Clock* clock);  // none: the system's
};

// Stands still until it is told to move on.
class ManualClock final : public Clock {
 public:
  ManualClock() : _state(std::make_shared<State>()) {}
  double Seconds() const override;
  Utc UtcNow() const override;
  Connection After(double seconds, std::function<void()> action) override;
  void Advance(double seconds);  // runs what falls due, in order, each at its own time

 private:
  struct State {
    std::mutex lock;
    double seconds = 0;
    uint64_t next = 0;
    std::map<std::pair<double, uint64_t>, std::function<void()>> actions;
  };
  std::shared_ptr<State> _state;
};

}  // namespace Vaziza
