/*
 * Waits until the user has seen a pending world for long enough, then shows a review banner for
 * it. SetPendingReview has to come before the room loads, because RoomLoaded starts the wait only
 * if a world is pending. Unloading a room of that world cancels the wait and forgets it, while
 * unloading another room, such as the one left on the way there, changes nothing.
 */
#include "rooms/directory/WorldReviewScheduler.h"

#include "commands/Toasts.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/WorldInfo.h"
#include "world/Room.h"

namespace Vaziza {

MODULE_CLASS(WorldReviewScheduler)

namespace {

using namespace std::chrono_literals;

constexpr std::chrono::milliseconds ReviewDelay = 5min, MinReviewDelay = 1min, TickInterval = 3s;

}  // namespace

Task<> WorldReviewScheduler::LoadAsync(Ref<AsyncContext>) {
  ListenWhileLoaded<Signals::RoomLoaded>([this](auto&) {
    if (_pending.world) _waiting.Run([this] { return WaitAndAsk(); });
  });
  ListenWhileLoaded<Signals::RoomUnloading>([this](auto& signal) {
    if (!signal.Room->Info() || !IsIn(signal.Room->Info()->Address)) return;
    _waiting.Cancel();
    _pending = {};
  });
  co_return;
}

// Any instance of it will do.
bool WorldReviewScheduler::IsIn(const RoomAddress& address) const {
  return _pending.world && _pending.world->Address.Value == address.Value &&
         _pending.world->Address.IsWorld() == address.IsWorld();
}

// Counts the time that the user sees the program.
Task<> WorldReviewScheduler::WaitAndAsk() {
  // Five minutes less the earlier time, but at least one: after 3 minutes there the wait is 2,
  // after 10 it is 1.
  const auto wait = std::max(ReviewDelay - _pending.timeSpent, MinReviewDelay);
  for (auto seen = 0ms; seen < wait;) {
    co_await Async::Delay(int(TickInterval.count()));
    if (!Screen::IsPaused()) seen += TickInterval;
  }
  const auto* room = VirtualWorld::Room::Current();
  if (room && room->Info() && IsIn(room->Info()->Address)) ScheduleCommand(ShowWorldReviewBanner{_pending.world});
  _pending = {};
}

}  // namespace Vaziza
