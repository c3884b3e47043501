#pragma once
#include "avatar/CharacterOutfit.h"
#include "avatar/Pet.h"
#include "engine/Handle.h"
#include "world/IPlayer.h"
#include "world3d/WorldRole.h"

namespace Vaziza {

class Character;
class ChannelInfo;
class GameClient;
class Player;

// The pet that walks along with somebody. It is only a name until a script gives it a character.
class Pet final : public std::enable_shared_from_this<Pet> {
 public:
  explicit Pet(Player& owner) : _owner(&owner) {}

  Player* Owner() const { return _owner; }  // none once they have left
  Ref<const PetEntity> Entity;
  std::optional<std::string> Id() const;
  std::optional<std::string> Name() const;
  std::optional<std::string> SkeletonId() const;
  Vaziza::Character* Character() const;                              // may be none
  void SetCharacter(Vaziza::Character* character);                   // which is a pet from now on

 private:
  friend class Player;
  Player* _owner;
  Engine::Handle<Vaziza::Character> _character;
};

// Somebody who is in the world.
class Player final : public VirtualWorld::IPlayer, public std::enable_shared_from_this<Player> {
 public:
  Player(GameClient& client, uint32_t id, Ref<Vaziza::User> user, bool isLocal, std::vector<WorldRole> roles, bool isMuted);
  ~Player() override;

  GameClient& Client() const { return _client; }
  std::string Name() const override;
  Ref<Vaziza::User> User() const override { return _user; }
  uint32_t Id() const override { return _id; }  // of their session
  VirtualWorld::PlayerStatus Status() const override { return _status; }
  void SetStatus(VirtualWorld::PlayerStatus status) override { SetStatus(status, true); }
  void SetStatus(VirtualWorld::PlayerStatus status, bool sendToServer);
  void SetPreviouslyPlayingEmote(Ref<EmoteItem> emote) override { _previousEmote = std::move(emote); }

  bool IsLocal() const override { return _isLocal; }
  bool IsHumanPlayer() const override { return true; }
  bool IsSpectator() const override { return false; }
  bool IsSilenced() const override;
  bool IsBlocked() const override;
  bool IsSpeaking() const;
  bool IsSpeaker() const { return CanSpeakInChannel && !_isMutedByModerator; }
  bool IsInSameScene(const VirtualWorld::IPlayer& other) const override;

  // What their roles let them do.
  const std::vector<WorldRole>& Roles() const { return _roles; }
  bool MutedByModerator() const { return _isMutedByModerator; }
  void Update(std::vector<WorldRole> roles, bool isMuted);
  bool HasPermission(fbs::game::WorldPermission permission) const override;
  bool CanManageVoiceSpeaker(const VirtualWorld::IPlayer& speaker, const VirtualWorld::IRoom& room) const override;
  int GetHighestRoleOrder() const;  // who has no role stands below all others
  bool CanModerate(const Player& other) const { return GetHighestRoleOrder() < other.GetHighestRoleOrder(); }

  // Who shows them: may be none.
  Vaziza::Character* Character() const;
  void SetCharacter(Vaziza::Character* character);
  void HandleUpdateOutfit(const Outfit& outfit);
  Engine::Node* ChatBubbleTransform() override;

  const Ref<Vaziza::Pet>& Pet() const { return _pet; }
  bool IsUsingPetType(std::string_view kind) const;
  Event<Player&, Ref<CharacterOutfit>> PetOutfitChanged;  // of its kind's skeleton; none: it has gone

  // Their voice. Scripts may put it elsewhere.
  Vector3 VoicePosition() const override;
  void SetVoicePosition(Vector3 position) { _voicePosition = position; }
  float VoiceVolume() const { return IsSpeaking() ? _voiceVolume : 0; }
  void SetVoiceVolume(float volume) { _voiceVolume = volume; }
  Event<Player&> StartedSpeaking, StoppedSpeaking;
  uint64_t ActiveChannelId = 0;  // 0: none
  bool IsMuted = true, IsDeafened = true, CanSpeakInChannel = true;

 private:
  void UpdatePet();

  GameClient& _client;
  const uint32_t _id;
  const Ref<Vaziza::User> _user;
  const bool _isLocal;
  std::vector<WorldRole> _roles;
  bool _isMutedByModerator;
  VirtualWorld::PlayerStatus _status{};
  Engine::Handle<Vaziza::Character> _character;
  Ref<Vaziza::Pet> _pet;
  std::optional<Vector3> _voicePosition;
  float _voiceVolume = 0;
  Ref<EmoteItem> _previousEmote;
};

}  // namespace Vaziza
