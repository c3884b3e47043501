/*
 * Queues questions and lets a few coroutines work through them. Ask starts another worker while
 * fewer than _atOnce run, and each worker goes on until the queue is empty. Questions cost turns,
 * which grow back with time.
 */
#include "world3d/ScriptRequests.h"

#include "base/Clock.h"
#include "core/Async.h"
#include "core/Log.h"
#include "scripting/Limits.h"

namespace Vaziza {

void ScriptRequests::Ask(std::function<Task<>()> ask, bool isUrgent) {
  Lua::RequireAtMost(double(_waiting.size() + 1), Most, "questions to the servers");
  _waiting.insert(isUrgent ? _waiting.begin() : _waiting.end(), std::move(ask));
  if (_underWay == _atOnce) return;
  ++_underWay;
  Async::Run([this, life = std::weak_ptr(_life)]() -> Task<> {
    if (!life.expired()) co_await Work();
  });
}

bool ScriptRequests::TakeTurn() {
  const double now = Clock::Current().Seconds();
  // With 5 a second, half a second adds 2.5 turns; what exceeds Quickly is lost.
  _turns = std::min(_turns + (now - std::exchange(_lastTurn, now)) * _aSecond, Quickly);
  if (_turns < 1) return false;
  --_turns;
  return true;
}

Task<> ScriptRequests::Work() {
  // Tells after each wait whether this object still exists; no member may be touched once it has
  // expired.
  const std::weak_ptr life = _life;
  const Connection end([this, life] {
    if (!life.expired()) --_underWay;
  });
  while (!life.expired() && !_waiting.empty()) {
    if (!TakeTurn()) {
      co_await Async::Delay(100);
      continue;
    }
    // Stays here until the answer has come, because a coroutine lambda's captures live in the
    // function object and not in the task.
    const auto ask = std::move(_waiting.front());
    _waiting.pop_front();
    try {
      auto answer = ask();
      // It was answered without waiting, so its turn is given back.
      if (answer.IsDone() && !life.expired()) ++_turns;
      co_await std::move(answer);
    } catch (const OperationCancelled&) {
      // A cancelled question is passed over, but if this worker itself is cancelled, it ends here.
      Async::ThrowIfCancelled();
    } catch (const std::exception& error) {
      Log::Info("Scripts: an answer is missing: {}", error.what());
    }
  }
}

}  // namespace Vaziza
