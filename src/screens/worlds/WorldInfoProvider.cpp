/*
 * Answers questions about a 3D world for the room info. The constructor starts loading the world's
 * profile, from which name, owner, thumbnail and boosting are answered; until it has come, they
 * fall back to the room's own name, an empty text or false. The radio is read from the world's
 * audio service at each call instead. The finished load, a change of station and a matching update
 * of the owned room each send RoomInfoUpdated, so that listeners can ask again.
 */
#include "screens/worlds/WorldInfoProvider.h"

#include "commands/AppCommandScheduler.h"
#include "commands/People.h"
#include "commands/Places.h"
#include "core/Async.h"
#include "core/signals/RoomSignals.h"
#include "l10n/strings/screens/worlds.h"
#include "net/InBackground.h"
#include "rooms/RoomInfo.h"
#include "rooms/directory/OwnedRoom.h"
#include "rooms/directory/WorldDirectoryManager.h"
#include "rooms/directory/WorldInfo.h"
#include "rooms/directory/WorldProfile.h"
#include "screens/room/radio/UIRadioStations.h"
#include "social/ReportSubject.h"
#include "social/User.h"
#include "world3d/AudioService.h"
#include "world3d/Player.h"
#include "world3d/WorldRoom.h"

namespace Vaziza::UI {

WorldInfoProvider::WorldInfoProvider(WorldRoom& room) : RoomInfoProviderBase(room), _room(room) {
  // The ids are copied into the task, but its result goes into this object, so the task must not
  // outlive it: the destructor cancels it.
  _loading = Async::Run([this, id = room.Id(), ownedRoomId = room.OwnedRoomId()] {
    return KeepAsking("WorldInfoProvider.Load", [=, this]() -> Task<> {
      const auto owned = ownedRoomId.empty() ? std::nullopt : std::optional(ownedRoomId);
      _profile = co_await Async::Wait(WorldDirectoryManager::GetWorldProfileAsync(id, owned));
      RoomInfoUpdated.Send();
    });
  });
  _radioChanged = Audio().RadioStationChanged.Add([this] { RoomInfoUpdated.Send(); });
  Listen<Signals::OwnedRoomUpdated>([this](auto& signal) { Update(signal.WorldInfo); });
  Listen<Signals::OwnedRoomSubscriptionUpdated>([this](auto& signal) { Update(signal.WorldInfo); });
}

WorldInfoProvider::~WorldInfoProvider() { _loading->Cancel(); }

// Drops an update that is null, of another world, or earlier than the profile. The profile is
// copied before its info is exchanged, so that whoever holds the old one doesn't see it change.
void WorldInfoProvider::Update(const Ref<WorldInfo>& info) {
  if (!_profile || !info || _profile->Info->Id != info->Id) return;
  _profile = _profile->Copy();
  _profile->Info = info;
  RoomInfoUpdated.Send();
}

VirtualWorld::IPlayer* WorldInfoProvider::LocalPlayer() const { return _room.LocalPlayer(); }

std::string WorldInfoProvider::RoomName() const {
  if (!_profile) return _room.Info()->Name;
  const auto& info = *_profile->Info;
  return info.OwnedRoom ? info.OwnedRoom->Title : info.Name;
}

// For an owned room this names the world it is in, not a person. A missing owner and one with an
// empty name both end as "unknown".
std::string WorldInfoProvider::RoomOwnerDisplayName() const {
  if (!_profile) return "";
  if (_profile->Info->OwnedRoom) return Strings::room_in_world.Format(_profile->Info->WorldName);
  const std::string owner = _profile->Owner ? _profile->Owner->ShownName() : "";
  return Strings::belongs_to.Format(owner.empty() ? std::string(Strings::unknown) : owner);
}

std::string WorldInfoProvider::ThumbnailUrl() const { return _profile ? _profile->Info->LocationThumbnailUrl() : ""; }

bool WorldInfoProvider::CanBoostRoom() const { return _profile && !_profile->Info->IsEventRoom(); }

// --- The radio, if the world's scripts offer one

Lua::AudioService& WorldInfoProvider::Audio() const { return _room.Client().World().Part<Lua::AudioService>(); }

bool WorldInfoProvider::SupportsRadio() const { return Audio().IsRadioEnabled(); }
RadioStation WorldInfoProvider::Radio() const { return Audio().Station() ? *Audio().Station() : RadioStation(); }
bool WorldInfoProvider::CanModerateRadio() const {
  return Audio().CanPlayerModerateRadio(std::to_address(_room.Client().LocalPlayer()));
}

void WorldInfoProvider::OpenRadioStationSearch() {
  const auto current = Radio();
  // The choice comes later, when this provider may be gone, so the callback keeps the room's id
  // and not "this". A choice of no station is passed on as null.
  UIRadioStations::Open(current.Url.empty() ? std::nullopt : std::optional(current), [id = _room.Id()](auto& station) {
    auto* room = WorldRoom::Current();
    if (!room || room->Id() != id) return;  // the user has gone on meanwhile
    room->Client().World().Part<Lua::AudioService>().ChangeRadioStation(
        station ? std::make_shared<RadioStation>(*station) : nullptr);
  });
}

// --- Where it leads

void WorldInfoProvider::OpenAdditionalInfo() {
  if (!_profile) return;
  if (_profile->Info->OwnedRoom) ScheduleCommand(OpenRoomInfoSlideup{_profile->Info});
  else ScheduleCommand(OpenWorldProfile{_profile->Info});
}

void WorldInfoProvider::OpenMiniProfile(const Ref<User>& user) { ScheduleCommand(Vaziza::OpenMiniProfile{.User = user}); }

void WorldInfoProvider::OnReportVoice() {
  if (!_profile) return;
  // A world without an owner can still be reported, just without the owner's id.
  const auto owner = _profile->Owner ? std::optional(_profile->Owner->Id) : std::nullopt;
  Signal::Dispatch(Signals::OpenReport{ReportSubject::FromWorldVoice(*_profile->Info, owner)});
}

}  // namespace Vaziza::UI
