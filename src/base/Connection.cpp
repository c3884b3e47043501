/*
 * Closes a connection for callers that must not see its errors.
 */
#include "base/Connection.h"

#include "base/Error.h"

namespace Vaziza {

void Connection::CloseGuarded() noexcept {
  Guarded([this] { Close(); });
}

}  // namespace Vaziza
