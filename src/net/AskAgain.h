#pragma once
#include "core/Async.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

// Once more, a moment later, if the servers were busy or the answer went with the connection. Not for what changes
// something. Whoever has waited for longer than their patience, in seconds, does without.
//
//   auto answer = co_await AskAgain([this] { return LoadPage(); });
template <class F>
auto AskAgain(F ask, double patience = 5) -> decltype(ask()) {
  constexpr int moment = 300;  // milliseconds
  const double start = Clock::Current().Seconds();
  try {
    co_return co_await ask();
  } catch (const ServerErrorException&) {
  } catch (const NoAnswerException&) {
    if (Clock::Current().Seconds() - start > patience) throw;
  }
  co_await Async::Delay(moment);
  co_return co_await ask();
}

}  // namespace Vaziza
