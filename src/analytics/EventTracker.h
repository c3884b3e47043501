#pragma once
#include "analytics/ProgressEvents.h"

namespace Vaziza {

// What the user does in the room of a timed event, for the report on that stay.
class EventTracker final : public ModuleOf<EventTracker> {
 public:
  // One that cost energy. The total is that of the whole event, if the servers told it.
  void EventActionExecuted(int64_t ticketsWon, std::optional<int64_t> ticketsTotal, int doubleHelpersUsed,
                           int singleHelpersUsed);
  void MaxEnergyUsed();   // all that is missing was filled up
  void HalfEnergyUsed();  // half of it

  Task<> LoadAsync(Ref<AsyncContext> context) override;

 private:
  struct Stay {
    double Begin;
    Analytics::FinishedSession Event;
    int64_t TicketsTotal = 0;
  };
  void End();

  std::optional<Stay> _stay;
};

}  // namespace Vaziza
