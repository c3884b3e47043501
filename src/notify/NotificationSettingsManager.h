/*
 * Declares the module that shows a change of the settings at once and sends it to the servers
 * after a short pause.
 */
#pragma once
#include "core/Timers.h"
#include "net/Changes.h"
#include "net/ISession.h"
#include "notify/NotificationSettings.h"

namespace Vaziza {

class NotificationSettingsManager final : public ModuleOf<NotificationSettingsManager, INotificationSettingsManager> {
 public:
  Ref<const NotificationSettings> Settings() const override { return _settings; }
  Task<Ref<const NotificationSettings>> GetNotificationSettingsAsync() override;
  Task<Ref<const NotificationSettings>> LoadCachedNotificationSettingsAsync() override;
  void Change(const std::function<void(NotificationSettings&)>& change) override;
  Task<> UpdateSmsOptInAsync(bool optIn) override;

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override { Forget(); }

 private:
  void Set(Ref<const NotificationSettings> settings);
  void Forget();
  Task<> Send();

  INJECT(ISession, _session);
  Ref<const NotificationSettings> _settings, _confirmed;  // as the user wants them; as the servers have them
  // Goes up with each Change and is never set back, not even by Forget, so an answer can tell that
  // a newer wish came.
  int _wishes = 0;
  // In seconds: three changes 0.2 apart go out as one request.
  CallsDebouncer _sending{0.5f};
  Changes _changes;
};

}  // namespace Vaziza
