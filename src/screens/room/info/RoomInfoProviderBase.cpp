/*
 * Answers questions about a 2D room from its current info at each call, and passes room signals on
 * as the provider's own events. The Open methods turn presses into commands, sheets or signals. A
 * newly picked radio station takes a longer way: it is saved in the room's settings by a
 * background task.
 */
#include "screens/room/info/RoomInfoProviderBase.h"

#include "commands/AppCommandScheduler.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "l10n/strings/screens/room/info.h"
#include "rooms/CurrentRoom.h"
#include "rooms/RoomInfo.h"
#include "rooms/RoomProfileManager.h"
#include "screens/main/GameMusic.h"
#include "screens/room/RoomPopups.h"
#include "screens/room/info/UISpectators.h"
#include "screens/room/radio/UIRadioStations.h"
#include "social/ReportSubject.h"
#include "social/User.h"
#include "world/Room.h"

namespace Vaziza::UI {

RoomInfoProviderBase::RoomInfoProviderBase(VirtualWorld::IRoom& room) : _room(room) {
  Listen<Signals::RoomCountsChanged>([this](auto&) { RoomPlayerCountUpdated.Send(); });
}

Room2DInfoProvider::Room2DInfoProvider(VirtualWorld::Room& room) : RoomInfoProviderBase(room), _room2D(room) {
  Listen<Signals::RoomChanged>([this](auto&) { RoomInfoUpdated.Send(); });
}

VirtualWorld::IPlayer* Room2DInfoProvider::LocalPlayer() const { return _room2D.LocalPlayer(); }
std::string Room2DInfoProvider::RoomName() const { return _room2D.Info()->Name; }
std::string Room2DInfoProvider::RoomOwnerDisplayName() const {
  // An empty owner stays empty, so no phrase is built around a missing name.
  const auto owner = _room2D.Info()->OwnerName();
  return owner.empty() ? owner : Strings::belongs_to.Format(owner);
}
std::string Room2DInfoProvider::ThumbnailUrl() const { return _room2D.Info()->LocationThumbnailUrl(); }
RadioStation Room2DInfoProvider::Radio() const {
  return {_room2D.Info()->MusicDisplayName, _room2D.Info()->MusicUrl};
}
bool Room2DInfoProvider::CanModerateRadio() const { return User::Local() && CanModerate(*User::Local(), &_room2D); }
bool Room2DInfoProvider::CanBoostRoom() const { return !_room2D.Info()->IsPublicRoom(); }

void Room2DInfoProvider::OpenAdditionalInfo() { ScheduleCommand(OpenRoomInfoSlideup{_room2D.Info()}); }

void Room2DInfoProvider::OpenSpectatorList() {
  OpenRoomSheet(UISpectators::Instantiate(*_room2D.Info()), {.HalfExpandedRatio = 0.28f, .IsHalfExpandable = true});
}

void Room2DInfoProvider::OpenMiniProfile(const Ref<User>& user) {
  ScheduleCommand(Vaziza::OpenMiniProfile{.User = user});
}

// Takes both arguments by value, since the coroutine can outlive the call that starts it. The
// settings start from the room's current profile and the music is replaced in them; without a
// station, both music fields are emptied.
static Task<> UpdateRadioStation(std::string roomId, std::optional<RadioStation> station) {
  try {
    RoomSettings settings(*co_await RoomProfileManager::GetRoomProfileAsync(roomId), "", "");
    settings.MusicDisplayName = station ? station->Name : "";
    settings.MusicUrl = station ? station->Url : "";
    co_await Module::Get<RoomProfileManager>().SendRoomSettingsAsync(std::move(settings));
  } catch (...) {
    GameMusic::Update();  // the old one goes on
    // Thrown on, so whoever runs the task still learns of the failure.
    throw;
  }
}

void Room2DInfoProvider::OpenRadioStationSearch() {
  const auto info = _room2D.Info();
  // A room without a music URL opens the search with no current station. The callback holds a copy
  // of the room id instead of this, so it does not depend on the provider still being there;
  // without an id, the choice is not saved.
  UIRadioStations::Open(info->MusicUrl.empty() ? std::nullopt : std::optional(Radio()), [roomId = info->Address.RawRoomId](auto& station) {
    if (roomId) Async::Run([=] { return UpdateRadioStation(*roomId, station); });
  });
}

void Room2DInfoProvider::OnReportVoice() {
  Signal::Dispatch(Signals::OpenReport{ReportSubject::FromVoiceRoom(*_room2D.Info())});
}

}  // namespace Vaziza::UI
