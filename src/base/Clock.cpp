/*
 * Tells the time and runs actions later, either on a thread that follows the steady clock or when
 * somebody moves a manual clock forward. Both keep waiting actions in a map sorted by due time and
 * then by a running number, so that equal times run in the order of asking. The Connection from
 * After takes a waiting action out again. Actions run and are destroyed outside the lock, so they
 * may themselves call After or close connections.
 */
#include "base/Clock.h"

#include <condition_variable>
#include <thread>

#include "base/Error.h"

namespace Vaziza {

namespace {

using Steady = std::chrono::steady_clock;

// Actions wait in the order in which they fall due, for one thread that sleeps until the first.
class SystemClock final : public Clock {
 public:
  double Seconds() const override { return std::chrono::duration<double>(Steady::now() - _begin).count(); }
  Utc UtcNow() const override { return std::chrono::system_clock::now(); }

  // Waits below zero, and NaN, count as zero.
  Connection After(double seconds, std::function<void()> action) override {
    // A wait longer than a century is for ever, and would overflow the clock's own type.
    const std::chrono::duration<double> wait(seconds > 0 ? std::min(seconds, 3e9) : 0);
    auto due = Steady::now() + std::chrono::duration_cast<Steady::duration>(wait);
    std::lock_guard guard(_lock);
    // The thread starts with the first action; a clock that is only read has none.
    if (!_thread.joinable()) _thread = std::jthread([this](std::stop_token stop) { Run(stop); });
    std::pair key{due, _next++};
    _actions.emplace(key, std::move(action));
    // Only a new first action needs to wake the thread: if it sleeps until second 10, one due at
    // 20 changes nothing, one due at 5 does.
    if (_actions.begin()->first == key) _changed.notify_one();
    return Connection([this, key] {
      std::function<void()> dropped;  // destroyed outside the lock: it may own what closes other connections
      std::lock_guard guard(_lock);
      // An action that has begun is no longer in the map. Closing then does nothing, and doesn't
      // wait for it to end.
      if (auto found = _actions.find(key); found != _actions.end()) {
        dropped = std::move(found->second);
        _actions.erase(found);
      }
    });
  }

 private:
  void Run(std::stop_token stop) {
    std::unique_lock guard(_lock);
    while (!stop.stop_requested()) {
      if (_actions.empty()) {
        _changed.wait(guard, stop, [this] { return !_actions.empty(); });
      } else if (auto due = _actions.begin()->first.first; due > Steady::now()) {
        // Wakes early if the list is emptied or something earlier arrives. The loop then looks at
        // the first action afresh, so waking too soon does no harm.
        _changed.wait_until(guard, stop, due, [&] { return _actions.empty() || _actions.begin()->first.first < due; });
      } else {
        auto action = std::move(_actions.begin()->second);
        _actions.erase(_actions.begin());
        guard.unlock();
        Guarded(action);
        // Destroys what the action captured before the lock is taken again; a connection closed in
        // there would otherwise wait for this same thread.
        action = nullptr;
        guard.lock();
      }
    }
  }

  const Steady::time_point _begin = Steady::now();
  std::mutex _lock;
  std::condition_variable_any _changed;
  std::map<std::pair<Steady::time_point, uint64_t>, std::function<void()>> _actions;
  uint64_t _next = 0;
  // Declared last, hence destroyed first: it stops and joins while the lock and the map still
  // exist.
  std::jthread _thread;
};

std::atomic<Clock*> s_current = nullptr;

}  // namespace

Clock& Clock::Current() {
  if (auto* clock = s_current.load(std::memory_order_acquire)) return *clock;
  static auto* system = new SystemClock;  // never destroyed: connections may be closed while the program ends
  return *system;
}

// Null brings the system clock back. Release here pairs with acquire in Current, so whoever sees
// the pointer sees a finished clock.
void Clock::SetCurrent(Clock* clock) { s_current.store(clock, std::memory_order_release); }

double ManualClock::Seconds() const {
  std::lock_guard guard(_state->lock);
  return _state->seconds;
}

Clock::Utc ManualClock::UtcNow() const {
  constexpr auto begin = std::chrono::sys_days{std::chrono::year{2026} / 1 / 1};
  // Starts from a fixed day, so the time of day is the same in each run.
  return begin + std::chrono::duration_cast<Utc::duration>(std::chrono::duration<double>(Seconds()));
}

Connection ManualClock::After(double seconds, std::function<void()> action) {
  std::lock_guard guard(_state->lock);
  std::pair key{_state->seconds + std::max(seconds, 0.0), _state->next++};
  _state->actions.emplace(key, std::move(action));
  // Holds the state weakly, so a connection may outlive its clock.
  return Connection([key, weak = std::weak_ptr(_state)] {
    auto state = weak.lock();
    if (!state) return;
    std::function<void()> dropped;
    std::lock_guard guard(state->lock);
    if (auto found = state->actions.find(key); found != state->actions.end()) {
      dropped = std::move(found->second);
      state->actions.erase(found);
    }
  });
}

// Each action sees its own due time. From 0, with an action at 1 that asks for another after 2,
// Advance(5) runs them at 1 and 3, then sets 5. What is due exactly at the end still runs.
void ManualClock::Advance(double seconds) {
  // Keeps the lock and the map alive should an action destroy the clock.
  auto state = _state;
  std::unique_lock guard(state->lock);
  const double end = state->seconds + seconds;
  while (!state->actions.empty() && state->actions.begin()->first.first <= end) {
    auto first = state->actions.begin();
    state->seconds = std::max(state->seconds, first->first.first);
    auto action = std::move(first->second);
    state->actions.erase(first);
    guard.unlock();
    action();
    action = nullptr;
    guard.lock();
  }
  state->seconds = end;
}

}  // namespace Vaziza
