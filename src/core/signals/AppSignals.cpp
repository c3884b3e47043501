#include "core/signals/AppSignals.h"

namespace Vaziza::Signals {

namespace {

// The session's errors, which the core does not know.
std::string NameOf(const std::exception_ptr& exception) {
  auto* error = ErrorAs<Error>(exception);
  return error ? error->Name() : "";
}

}  // namespace

bool SessionEnd::Logout() const { return NameOf(Exception) == "LogoutException"; }
bool SessionEnd::UserLeft() const {
  const auto reason = NameOf(Exception);
  return reason == "LogoutException" || reason == "UserSuspendedException" || reason == "UserDeletedException";
}

}  // namespace Vaziza::Signals
