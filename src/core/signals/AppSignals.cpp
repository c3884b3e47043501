#include "core/signals/AppSignals.h"

namespace Vaziza::Signals {

bool SessionEnd::Logout() const {
  if (!Exception) return false;
  try {
    std::rethrow_exception(Exception);
  } catch (const Error& error) {
    return error.Name() == "LogoutException";  // the session's error, which the core does not know
  } catch (...) {
    return false;
  }
}

}  // namespace Vaziza::Signals
