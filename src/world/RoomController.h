#pragma once
#include "core/signals/Types.h"

namespace Vaziza::VirtualWorld {

class IPlayer;

// Drives a room by what its server says and what the user does.
class RoomController {
 public:
  RoomController();  // from now on Signals::RoomTip tells of tips, and players show whether they speak
  virtual ~RoomController() = default;
  virtual Ref<EmoteItem> LoopingEmote() const { return nullptr; }  // of the local avatar; may be none
  virtual void PlayEmote(const Ref<EmoteItem>&, bool /*loop*/, bool /*userSelected*/) {}
  virtual void StopEmote(bool /*userSelected*/) {}
  virtual void SendChat(const Ref<User>& from, const Ref<User>& to, std::string message) = 0;
  virtual void SendLeaveRoomRequest() = 0;
  virtual void CenterCameraOnPlayer(IPlayer&) {}
  virtual void OnShowWorld() {}  // the screen shows the room again
  virtual void OnHideWorld() {}

 private:
  Connection _tips, _voices;
};

}  // namespace Vaziza::VirtualWorld
