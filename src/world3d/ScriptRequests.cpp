#include "world3d/ScriptRequests.h"

#include "core/Async.h"
#include "core/Log.h"
#include "scripting/Limits.h"

namespace Vaziza {

void ScriptRequests::Ask(std::function<Task<>()> ask) {
  Lua::RequireAtMost(double(_waiting.size() + 1), Most, "questions to the servers");
  _waiting.push_back(std::move(ask));
  if (_underWay == _atOnce) return;
  ++_underWay;
  Async::Run([this, life = std::weak_ptr(_life)]() -> Task<> {
    if (!life.expired()) co_await Work();
  });
}

Task<> ScriptRequests::Work() {
  const std::weak_ptr life = _life;
  const Connection end([this, life] {
    if (!life.expired()) --_underWay;
  });
  while (!life.expired() && !_waiting.empty()) {
    const auto ask = std::move(_waiting.front());
    _waiting.pop_front();
    try {
      co_await ask();
    } catch (const OperationCancelled&) {
      Async::ThrowIfCancelled();
    } catch (const std::exception& error) {
      Log::Info("Scripts: an answer is missing: {}", error.what());
    }
  }
}

}  // namespace Vaziza
