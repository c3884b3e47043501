#pragma once
#include <typeindex>

#include "core/Newest.h"
#include "notify/Banner.h"

namespace Vaziza {

// Something that the servers tell while the program is used, and where it leads.
struct InAppNotification {
  std::string Identifier, Title{}, Message;
  std::map<Banner::Position, Banner::Part> Parts{};
  AppCommand Command{};  // may be none
  double ReceivedAt = Clock::Current().Seconds();

  static InAppNotification Read(const fbs::inbox::InAppNotification& record);
  bool IsExpired() const;
  Ref<Banner> MakeBanner() const;  // a plain one
};

// Turns them into banners, the newest first, one at a time. Whoever owns what a notification leads to says how its
// banner looks, or that there is none:
//
//   WhileLoaded(InAppNotificationManager::MakeBannersFor<RouteToVoiceCall>(
//       [this](InAppNotification notification, RouteToVoiceCall call) -> Task<Ref<Banner>> { ... }));
class InAppNotificationManager final : public ModuleOf<InAppNotificationManager> {
 public:
  using MakeBanner = std::function<Task<Ref<Banner>>(InAppNotification notification)>;

  template <class Command>
  static Connection MakeBannersFor(std::function<Task<Ref<Banner>>(InAppNotification, Command)> make) {
    return AddMaker(typeid(Command), [make = std::move(make)](InAppNotification notification) {
      const Command command = *notification.Command.As<Command>();
      return make(std::move(notification), command);
    });
  }

  void Add(InAppNotification notification);
  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  static Connection AddMaker(std::type_index command, MakeBanner make);
  void ShowNextSoon();
  Task<> ShowNext();

  std::vector<InAppNotification> _waiting;  // the newest last
  bool _isSomethingShown = false;
  Ref<AsyncContext> _preparing;
};

}  // namespace Vaziza
