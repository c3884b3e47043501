#pragma once
#include "social/User.h"
#include "world/IPlayer.h"
#include "world2d/AvatarManager.h"
#include "world2d/characters/Character2D.h"

namespace Vaziza {
class PetEntity;
}

namespace Vaziza::VirtualWorld {

class Pet2D;
class Room2D;

// A user in an isometric room, or somebody who is nobody, in a scene of their own.
class Avatar2D final : public Character2D, public IPlayer {
 public:
  static Avatar2D& Instantiate(Room2D& room, const fbs::avatar::Avatar& record, bool isLocal = false);
  static Avatar2D* TryGet(Room2D& room, const flatbuffers::String* userId);  // none: they are not in the room
  // Without a user. It stands still until it gets a usual behaviour.
  static Avatar2D& Instantiate(VirtualWorld::Room& room, CharacterOutfit outfit, Vector3 worldPosition,
                               ImageQuality quality, Engine::Node* parent = nullptr);

  float Height() const override { return AvatarManager::MaxAvatarHeight(); }
  bool IsBot() const { return _isBot; }
  bool IsNPC() const override { return _isNPC; }
  // The emote that it plays whenever it has nothing to do; "idle" or nothing: none.
  void SetIdleState(std::string emoteId);
  bool IsInDefaultIdleAnimation() const;  // it does nothing in particular
  void SetPet(Ref<const PetEntity> pet, bool standsStill = false);  // what walks along; none: nobody does
  Pet2D* Pet() const;
  // On its way to another place: nothing else can be done with it.
  bool IsTeleporting() const { return _isTeleporting; }
  void SetTeleporting(bool isTeleporting) { _isTeleporting = isTeleporting; }

  std::string Name() const override;
  Ref<Vaziza::User> User() const override { return _user; }  // none: it is nobody
  uint32_t Id() const override { return 0; }
  PlayerStatus Status() const override { return _status; }
  void SetStatus(PlayerStatus status) override;
  void ShowStatus(PlayerStatus status);  // that the servers know already
  void SetPreviouslyPlayingEmote(Ref<EmoteItem> emote) override { _previousEmote = std::move(emote); }
  bool IsLocal() const override { return _isLocal; }
  bool IsHumanPlayer() const override { return !_isBot && !_isNPC; }
  bool IsSpectator() const override { return _user && _user->IsSpectator; }
  bool IsSilenced() const override { return _user && _user->IsSilenced; }
  bool IsBlocked() const override { return _user && _user->IsBlocked; }
  bool HasPermission(fbs::game::WorldPermission) const override { return false; }
  bool CanManageVoiceSpeaker(const IPlayer& speaker, const IRoom& room) const override;
  bool IsInSameScene(const IPlayer&) const override { return true; }
  Vector3 VoicePosition() const override { return Owner().Position(); }
  Engine::Node* ChatBubbleTransform() override { return &IndicatorTransform(); }

 protected:
  void OnThink() override;
  void OnPlayAnimation(const std::string& before, const std::string& now) override;
  void OnDispose() override;

 private:
  std::unique_ptr<BehaviourNode> UsualBehaviour();
  void OnUserUpdated(const Signals::UserUpdated& signal);
  void OnAnimationEvent(const std::string& name);
  void PlayFootstep(const Ref<AudioShader>& sound, float volume = 1);

  Ref<Vaziza::User> _user;
  bool _isLocal = false, _isBot = false, _isNPC = false, _isTeleporting = false;
  std::string _idleState;
  PlayerStatus _status{};
  Ref<EmoteItem> _previousEmote;
  Engine::Handle<Pet2D> _pet;  // none: they are alone
  double _lastFootstep = 0;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::VirtualWorld
