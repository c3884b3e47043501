/*
 * Keeps handlers in a table by type of exception and offers them an error, latest first, until one
 * returns true. Install has reported errors brought to the main thread, where HandleException runs
 * and what is left gets logged. The table has no lock, so adding and closing connections belong on
 * that thread too.
 */
#include "core/UncaughtExceptions.h"

#include "core/Async.h"
#include "core/Log.h"

namespace Vaziza {

namespace {

using Handler = std::function<bool(const std::exception&)>;

auto& Handlers() {
  static auto* handlers = new std::unordered_map<std::type_index, std::vector<std::shared_ptr<const Handler>>>;
  return *handlers;
}

}  // namespace

Connection UncaughtExceptions::Add(std::type_index type, Handler handler) {
  auto entry = std::make_shared<const Handler>(std::move(handler));
  Handlers()[type].push_back(entry);
  return Connection([type, entry] { std::erase(Handlers()[type], entry); });
}

// A handler that fails (a popup that cannot be opened, say) has not dealt with the error.
bool UncaughtExceptions::HandleException(const std::exception_ptr& error) {
  auto* exception = ErrorAs<std::exception>(error);
  if (!exception) return false;
  // The type of the thrown object itself, so a handler for its base class is not asked.
  std::type_index type = typeid(*exception);
  auto found = Handlers().find(type);
  if (found == Handlers().end()) return false;
  // A copy, since a handler may add or remove others while it runs.
  auto handlers = found->second;
  for (size_t i = handlers.size(); i-- > 0;) {
    auto& now = Handlers()[type];  // an earlier one may have removed it
    if (std::ranges::find(now, handlers[i]) == now.end()) continue;
    try {
      if ((*handlers[i])(*exception)) return true;
    } catch (...) {
      Log::Exception(std::current_exception());
    }
  }
  return false;
}

void UncaughtExceptions::Install() {
  SetErrorHandler([](std::exception_ptr error) {
    Async::RunOnMainThread([error] {
      if (!HandleException(error)) Log::Exception(error);
    });
  });
}

}  // namespace Vaziza
