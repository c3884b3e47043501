#pragma once
#include "core/signals/Types.h"
#include "engine/Handle.h"

namespace Vaziza {

class RoomInfo;

namespace Engine {
class SceneCamera;
}

namespace VirtualWorld {

// The room or world that the user is in, as screens, chat and voices see it.
class IRoom {
 public:
  virtual ~IRoom() = default;
  virtual Engine::SceneCamera* Camera() const = 0;  // may be none
  virtual IPlayer* LocalPlayer() const = 0;  // may be none
  virtual Ref<RoomInfo> Info() const = 0;
  virtual Ref<EmoteItem> LoopingEmote() const = 0;  // of the local player; may be none
  virtual std::vector<Ref<const RoomBoost>> Boosts() const = 0;
  virtual std::vector<IPlayer*> Players() const = 0;
  virtual const std::string& OwnedRoomId() const = 0;
  virtual float IndicatorOpacity() const = 0;

  // False: it can't be said now, and nobody gets it.
  virtual bool SendChat(const Ref<User>& from, const Ref<User>& to, std::string message) = 0;
  virtual void PlayEmote(const Ref<EmoteItem>& item, bool loop, bool userSelected) = 0;
  virtual void StopEmote(bool userSelected) = 0;
  virtual void SidebarPlayerTapped(IPlayer& player) = 0;

  Event<IPlayer&> PlayerJoined, PlayerLeft;
};

}  // namespace VirtualWorld

}  // namespace Vaziza
