#include "core/signals/AppSignals.h"

namespace Vaziza::Signals {

bool SessionEnd::Logout() const {
  auto* error = ErrorAs<Error>(Exception);
  return error && error->Name() == "LogoutException";  // the session's error, which the core does not know
}

}  // namespace Vaziza::Signals
