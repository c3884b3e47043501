/*
 * Gathers what happens during one stay in an event's room and logs it as a single event. Loading
 * such a room while an event is active opens _stay, the counting methods add to it, and unloading
 * the room closes it through End. Without an open stay the counting methods do nothing, so callers
 * need not check where the user is.
 */
#include "analytics/EventTracker.h"

#include "analytics/IAnalyticsManager.h"
#include "core/signals/RoomSignals.h"
#include "events/IEventManager.h"
#include "rooms/IEventRooms.h"
#include "rooms/RoomInfo.h"
#include "world/Room.h"

namespace Vaziza {

MODULE_CLASS(EventTracker)

Task<> EventTracker::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::RoomLoaded>([this](auto& loaded) {
    auto* rooms = Module::TryGet<IEventRooms>();
    auto* events = Module::TryGet<Events::IEventManager>();
    const auto info = loaded.Room->Info();
    if (!rooms || !events || !info || !rooms->IsEventRoom(info->Address)) return;
    const auto event = events->ActiveEventData();  // it may be over before the user leaves
    if (!event) return;
    // Replaces the stay as a whole, so that the counts start from zero.
    _stay = {.Begin = Clock::Current().Seconds(),
             .Event = {.event_id = event->Id,
                       .event_type = Events::AnalyticsName(event->Type),
                       .event_name = event->Title}};
  });
  ListenWhileLoaded<Signals::RoomUnloaded>([this](auto&) { End(); });
  co_return;
}

void EventTracker::EventActionExecuted(int64_t ticketsWon, std::optional<int64_t> ticketsTotal, int doubleHelpersUsed,
                                       int singleHelpersUsed) {
  if (!_stay) return;
  auto& event = _stay->Event;
  event.num_tickets_collected += ticketsWon;
  // If the servers sent no total, the last known one is kept.
  _stay->TicketsTotal = ticketsTotal.value_or(_stay->TicketsTotal);
  event.double_bonus_collectibles_used += doubleHelpersUsed;
  event.regular_collectibles_used += singleHelpersUsed;
  ++event.num_energy_depleted;
}

void EventTracker::MaxEnergyUsed() {
  if (_stay) ++_stay->Event.max_energy_used;
}

void EventTracker::HalfEnergyUsed() {
  if (_stay) ++_stay->Event.half_energy_used;
}

void EventTracker::End() {
  // Taking the stay out first means that a second unload finds nothing to report.
  auto stay = std::exchange(_stay, std::nullopt);
  if (!stay) return;
  stay->Event.session_time = int(Clock::Current().Seconds() - stay->Begin);
  auto* events = Module::TryGet<Events::IEventManager>();
  // 50 tickets of 200 give 0.25. Without a positive maximum the share stays absent and nothing is
  // divided by zero.
  if (const int64_t maximum = events ? events->MaxParticipationTierTickets() : 0; maximum > 0) {
    stay->Event.participation_track_completion_pct = double(stay->TicketsTotal) / double(maximum);
  }
  Analytics::Log(stay->Event);
}

}  // namespace Vaziza
