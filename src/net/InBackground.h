#pragma once
#include "core/Async.h"
#include "core/Log.h"
#include "net/NetworkExceptions.h"

namespace Vaziza {

// For what is asked without the user's doing, when a session begins say: nobody is told if the servers refuse it or say
// nothing. Whether it went well.
//
//   Async::Run([this] { return InBackground("ShopManager.ShowSales", ShowSales()); });
template <class T>
Task<bool> InBackground(std::string_view what, Task<T> work) {
  try {
    co_await std::move(work);
    co_return true;
  } catch (const ServerErrorException& refusal) {
    Log::Warning("{}: {}", what, refusal.Message());
  } catch (const RichErrorException& refusal) {
    Log::Warning("{}: {}", what, refusal.Message());
  } catch (const NoAnswerException& error) {
    Log::Warning("{}: {}", what, error.Message());
  }
  co_return false;
}

// The same again and again, less and less often, until it goes well: one lost answer must not leave something out for
// the rest of the session. It ends with its context.
template <class F>
Task<> KeepAsking(std::string_view what, F ask) {
  for (int pause = 5'000; !co_await InBackground(what, ask()); pause = std::min(pause * 2, 300'000)) {
    co_await Async::Delay(pause);
  }
}

}  // namespace Vaziza
