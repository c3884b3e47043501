#pragma once

namespace Vaziza {

// Knows whether the user is there or away.
class IUserActivityManager {
 public:
  virtual ~IUserActivityManager() = default;
  virtual void UserInteractedWithTheApp() = 0;
};

}  // namespace Vaziza
