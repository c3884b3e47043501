#pragma once

namespace Vaziza::Events {

// What the user has in the running event.
class EventWallet {
 public:
  int64_t LuckyTokens = 0;
};

}  // namespace Vaziza::Events
