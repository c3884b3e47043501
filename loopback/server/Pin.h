#pragma once
#include "loopback/server/Server.h"

namespace Vaziza::Loopback {

// What one's things or one's name could be lost by wants to see the PIN of a locked account, once. What is remembered
// was allowed.
inline void RequirePin(const Call& call) {
  if (call.account->pin.empty() || call.account->hasShownPin || call.server.IsRemembering()) return;
  throw Refusal{.message = "PIN?", .needsPin = true};
}

}  // namespace Vaziza::Loopback
