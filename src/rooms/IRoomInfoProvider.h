#pragma once
#include "core/signals/Types.h"
#include "rooms/RadioStation.h"

namespace Vaziza {

namespace VirtualWorld {
class IRoom;
}

// What the sheet about a room shows, and where it leads. There is one for each kind of room.
class IRoomInfoProvider {
 public:
  virtual ~IRoomInfoProvider() = default;
  Event<> RoomInfoUpdated, RoomPlayerCountUpdated;

  virtual VirtualWorld::IRoom* Room() const = 0;
  virtual VirtualWorld::IPlayer* LocalPlayer() const = 0;  // may be none
  virtual std::string RoomName() const = 0;
  virtual std::string RoomOwnerDisplayName() const = 0;
  virtual std::string ThumbnailUrl() const = 0;  // empty: there is none
  virtual bool SupportsRadio() const = 0;
  virtual RadioStation Radio() const = 0;  // that plays; without an address there is none
  virtual bool CanModerateRadio() const = 0;
  virtual bool CanBoostRoom() const = 0;

  virtual void OpenAdditionalInfo() = 0;
  virtual void OpenSpectatorList() = 0;
  virtual void OpenMiniProfile(const Ref<User>& user) = 0;
  virtual void OpenRadioStationSearch() = 0;
  virtual void OnReportVoice() = 0;
};

}  // namespace Vaziza
