#pragma once
#include "net/Changes.h"
#include "net/InBackground.h"

namespace Vaziza {

constexpr auto LookingAnew = "look anew";

// Asks the servers what there is now, until they say so: once for each `Changes` or `Spending`.
template <class C, class F>
Task<> LookAnew(C& changes, F look) {
  return changes.Once(LookingAnew, [look = std::move(look)] { return KeepAsking(LookingAnew, look); });
}

// For changes whose answer brings the new state. If none comes, the servers may have made them all the same: whoever
// asked hears of that at once, and what there is now is shown as soon as it is known.
//
//   auto answer = co_await OrLookAnew(_changes, SendSettings(), [this] { return FetchSettings(); });
template <class C, class T, class F>
Task<T> OrLookAnew(C& changes, Task<T> change, F look) {
  try {
    co_return co_await std::move(change);
  } catch (const NoAnswerException&) {
    Async::Run([&changes, look = std::move(look)] { return LookAnew(changes, look); });
    throw;
  }
}

}  // namespace Vaziza
