#pragma once

namespace Vaziza::Inbox {

// Tells the servers under which id this device gets push notifications.
class IPushTokens {
 public:
  virtual ~IPushTokens() = default;
  virtual Task<> SetPushTokenAsync(std::string subscriptionId) = 0;
};

}  // namespace Vaziza::Inbox
