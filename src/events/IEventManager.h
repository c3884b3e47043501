#pragma once
#include "base/Clock.h"

namespace Vaziza::Events {

class EventWallet;
struct EventTheme;

// A timed event.
struct ActiveEvent {
  std::string Id, Title{};
  fbs::events::AnyEvent Type{};
  std::string HudImageUrl{};
  Clock::Utc EndsAt{};
};
std::optional<std::string> AnalyticsName(fbs::events::AnyEvent type);

class IEventManager {
 public:
  virtual ~IEventManager() = default;
  virtual std::optional<ActiveEvent> ActiveEventData() const = 0;  // none: no event runs
  // So many tickets bring all rewards for taking part in what runs now; 0: nothing runs, or it has none.
  virtual int64_t MaxParticipationTierTickets() const = 0;
  virtual Ref<EventWallet> Wallet() const { return nullptr; }  // none: no event runs
  virtual void UpdateWallet(Ref<EventWallet>) {}  // as an answer of another service has it
  virtual Ref<const EventTheme> CurrentTheme() const { return nullptr; }  // none: nothing runs
  virtual bool IsBoostItem(std::string_view) const { return false; }      // brings more tickets now, and isn't sold
};

}  // namespace Vaziza::Events
