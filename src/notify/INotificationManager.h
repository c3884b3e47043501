#pragma once

namespace Vaziza {

// Short notices over whatever the user does.
class INotificationManager {
 public:
  virtual ~INotificationManager() = default;
  virtual void QueueConfirmationToast(std::string message) = 0;
};

}  // namespace Vaziza
