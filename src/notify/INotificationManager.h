#pragma once
#include "core/signals/Types.h"

namespace Vaziza {

namespace Engine {
class VisualElement;
}

// Short notices over whatever the user does: toasts of one line, and banners (notify/Banner.h).
class INotificationManager {
 public:
  virtual ~INotificationManager() = default;
  // Shows it when its turn comes. Without anybody who shows banners, they are dropped.
  virtual void Queue(Ref<Notifications::Notification> notification) = 0;
  // Where they appear as long as the connection is open: the latest counts. It may be the same element for both, which
  // shows one at a time.
  virtual Connection ShowIn(Ref<Engine::VisualElement> banners, Ref<Engine::VisualElement> toasts) = 0;
  virtual bool IsPaused() const = 0;  // meanwhile they wait
  virtual void SetPaused(bool isPaused) = 0;
};

// If there is somebody to show it:
//
//   Notify(Toast::Error(Strings::something_went_wrong));
//
// What the user did is confirmed by a command: ScheduleCommand(ShowConfirmationToast{Strings::photo_saved}).
inline void Notify(Ref<Notifications::Notification> notification) {
  if (auto* notifications = Module::TryGet<INotificationManager>()) notifications->Queue(std::move(notification));
}

}  // namespace Vaziza
