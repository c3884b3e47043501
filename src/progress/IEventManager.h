#pragma once

namespace Vaziza::Events {

// A timed event, as reports name it.
struct ActiveEvent {
  std::string Id, Title;
  fbs::events::AnyEvent Type{};
};
std::optional<std::string> AnalyticsName(fbs::events::AnyEvent type);

class IEventManager {
 public:
  virtual ~IEventManager() = default;
  virtual std::optional<ActiveEvent> ActiveEventData() const = 0;  // none: no event runs
  // So many tickets bring all rewards for taking part in what runs now; 0: nothing runs, or it has none.
  virtual int64_t MaxParticipationTierTickets() const = 0;
};

}  // namespace Vaziza::Events
