#pragma once

namespace Vaziza {

// Where the client reports what its users do.
class IAnalyticsManager {
 public:
  virtual ~IAnalyticsManager() = default;
  virtual void Logout() = 0;  // the user signed out
};

}  // namespace Vaziza
