#pragma once

namespace Vaziza {

// Short notices over whatever the user does.
class INotificationManager {
 public:
  virtual ~INotificationManager() = default;
  virtual void QueueConfirmationToast(std::string message) = 0;
};

inline void ShowConfirmationToast(std::string message) {  // if there is somebody to show it
  if (auto* notifications = Module::TryGet<INotificationManager>()) {
    notifications->QueueConfirmationToast(std::move(message));
  }
}

}  // namespace Vaziza
