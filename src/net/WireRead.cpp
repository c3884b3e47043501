/*
 * Logs a skipped table, which keeps the log out of the header's templates.
 */
#include "net/WireRead.h"

#include "core/Log.h"

namespace Vaziza {

void LogSkipped(std::string_view type, const Error& error) {
  Log::Warning("WireRead.ReadAll: left out a {}: {}", type, error.Message());
}

}  // namespace Vaziza
