/*
 * Holds the progress of a new user, saves each change and tells listeners when to ask the Show...
 * questions again. Those answers combine the saved state with the current room and with whether
 * guests have been seen in it. Changes to the state go through Set, except for the first read
 * while loading.
 */
#include "social/NewUserJourneyManager.h"

#include "analytics/IAnalyticsManager.h"
#include "analytics/RoomEvents.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "rooms/RoomInfo.h"
#include "social/Settings.h"
#include "social/User.h"
#include "world/IPlayer.h"
#include "world/Room.h"

namespace Vaziza {

MODULE_CLASS(NewUserJourneyManager)

using VirtualWorld::Room;

bool NewUserJourneyManager::IsAtHome() {
  const auto* room = Room::Current();
  return room && room->Info() && room->Info()->IsHome && room->IsOwner(User::Local().get());
}

bool NewUserJourneyManager::ShowOnlyMissionsWidget() const {
  // Having no current room counts like being at home here, although IsAtHome itself is false then.
  return !_state.FullDirectoryUnlocked && (!Room::Current() || IsAtHome());
}

void NewUserJourneyManager::UnlockFullDirectory() {
  Set({_state.DailyQuestOutfitChosen, true});
  Analytics::Log(Analytics::NujDirectoryUnlocked());
}

void NewUserJourneyManager::Set(NewUserJourneyState state) {
  // An equal state is neither saved nor announced. The member is assigned before the signal goes
  // out, so listeners already read the new value.
  if (state == _state) return;
  _state = state;
  Settings::NewUserJourneyState.Set(state);
  Signal::Dispatch(Signals::NewUserJourneyStateChanged());
}

Task<> NewUserJourneyManager::LoadAsync(Ref<AsyncContext>) {
  _state = Settings::NewUserJourneyState.Get().value_or(NewUserJourneyState::Default());
  // Whoever comes next has been here before, unless they register.
  ListenWhileLoaded<Signals::SessionEnd>([this](auto& end) {
    if (end.UserLeft()) Set(NewUserJourneyState::Default());
  });
  ListenWhileLoaded<Signals::RoomUnloaded>([this](auto&) { _hasHadGuests = false; });
  ListenWhileLoaded<Signals::RoomCountsChanged>([this](auto&) {  // whoever has guests wants to answer them
    const auto* room = Room::Current();
    const bool hasGuests = room && std::ranges::any_of(room->Players(), [](auto* player) {
      return !player->IsLocal() && !player->IsNPC();
    });
    // The exchange runs only if there are guests, so the first one sends the signal and later ones
    // do not. The flag stays set when guests leave, until the room is unloaded. The saved state is
    // unchanged, but the chat bar and the travel coach mark depend on this flag.
    if (hasGuests && !std::exchange(_hasHadGuests, true)) Signal::Dispatch(Signals::NewUserJourneyStateChanged());
  });
  co_return;
}

}  // namespace Vaziza
