#pragma once
#include "notify/INotificationManager.h"

namespace Vaziza {

namespace UI {
class UINotification;
}

// Notices take turns in the order in which they came.
class NotificationManager final : public ModuleOf<NotificationManager, INotificationManager> {
 public:
  void Queue(Ref<Notifications::Notification> notification) override;
  Connection ShowIn(Ref<Engine::VisualElement> banners, Ref<Engine::VisualElement> toasts) override;
  bool IsPaused() const override { return _isPaused; }
  void SetPaused(bool isPaused) override;
  int Count() const { return static_cast<int>(_waiting.size()); }
  bool AreBannersSuppressed() const;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  void ReadFields(Engine::DataReader& fields) override;

 private:
  using Notification = Notifications::Notification;
  struct Place {
    Weak<Engine::VisualElement> Banners, Toasts;
  };
  struct Times {  // in seconds
    float stay = 1, movement = 1;
    void ReadFields(Engine::DataReader& fields);
  };

  Ref<Engine::VisualElement> PlaceFor(bool isBanner) const;  // none: nobody lends one
  Ref<Engine::VisualElement> GetOwnPlace();
  void Leave(const Ref<const Place>& place);
  void ShowNext();
  bool Show(const Ref<Notification>& notification);
  void RemoveEnded();

  int _queueSize = 8;
  Times _toasts, _banners;
  float _bannersSuppressionDuration = 10;

  std::deque<Ref<Notification>> _waiting;
  std::vector<Weak<UI::UINotification>> _shown;
  std::vector<Ref<UI::UINotification>> _moving;  // from one place to the next
  std::vector<Ref<const Place>> _places;  // the latest counts
  Ref<Engine::VisualElement> _ownPlace;   // of toasts over everything, while nobody lends one
  bool _isPaused = false;
  std::optional<double> _suppressedSince;
};

}  // namespace Vaziza
