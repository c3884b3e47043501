#pragma once
#include "core/signals/Types.h"
#include "social/PlayerStatus.h"

namespace Vaziza {

namespace Engine {
class Node;
}

namespace VirtualWorld {

class IRoom;

// Somebody in a room or a world.
class IPlayer {
 public:
  virtual ~IPlayer() = default;
  virtual std::string Name() const = 0;
  virtual Ref<Vaziza::User> User() const = 0;  // may be none
  virtual uint32_t Id() const = 0;             // within a three-dimensional world, otherwise 0
  virtual PlayerStatus Status() const = 0;
  virtual void SetStatus(PlayerStatus status) = 0;
  virtual void SetPreviouslyPlayingEmote(Ref<EmoteItem> emote) = 0;

  virtual bool IsLocal() const = 0;
  virtual bool IsHumanPlayer() const = 0;
  virtual bool IsNPC() const { return false; }  // belongs to the place: nobody counts them
  virtual bool IsSpectator() const = 0;
  virtual bool IsSilenced() const = 0;
  virtual bool IsBlocked() const = 0;
  virtual bool HasPermission(fbs::game::WorldPermission permission) const = 0;
  virtual bool CanManageVoiceSpeaker(const IPlayer& speaker, const IRoom& room) const = 0;
  virtual bool IsInSameScene(const IPlayer& other) const = 0;

  virtual Vector3 VoicePosition() const = 0;      // from where they are heard
  virtual Engine::Node* ChatBubbleTransform() = 0;  // over which what they say is shown; none: nobody sees them
};

}  // namespace VirtualWorld

}  // namespace Vaziza
