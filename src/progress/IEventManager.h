#pragma once
#include "base/Clock.h"

namespace Vaziza::Events {

class EventWallet;

// The running event, for all who only tell of it.
class IEventManager {
 public:
  struct Event {
    fbs::events::AnyEvent Type{};
    std::string HudImageUrl{};
    Clock::Utc EndsAt{};
  };
  virtual ~IEventManager() = default;
  virtual std::optional<Event> ActiveEvent() const = 0;  // none: there is none, or it has ended
  virtual Ref<const EventWallet> Wallet() const = 0;
};

}  // namespace Vaziza::Events
