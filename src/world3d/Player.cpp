/*
 * Ties people and their pets to the characters that show them, and follows changes of status,
 * roles and outfit. A new outfit goes to the character, then to the user, then to the pet, and
 * last to the listeners of PetOutfitChanged if the pet differs or nobody shows it yet. Links run
 * both ways, so whoever changes one end has to clear the other. Player and Pet must be owned by a
 * shared_ptr before they are given a character, as SetCharacter uses shared_from_this.
 */
#include "world3d/Player.h"

#include "core/signals/RoomSignals.h"
#include "social/User.h"
#include "world3d/GameClient.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

using VirtualWorld::PlayerStatus;

// --- Pets

std::optional<std::string> Pet::Id() const { return Entity ? std::optional(Entity->Id) : std::nullopt; }
std::optional<std::string> Pet::Name() const { return Entity && Entity->Info ? Entity->Info->Name : std::nullopt; }
std::optional<std::string> Pet::SkeletonId() const {
  return Entity ? std::optional(Entity->DescriptorId) : std::nullopt;
}

Vaziza::Character* Pet::Character() const { return _character.Get(); }
void Pet::SetCharacter(Vaziza::Character* character) {
  // Setting the same character again must not unlink it. Otherwise the old one is let go before
  // the new one learns of its pet.
  if (_character.Get() == character) return;
  if (_character) _character->SetPet(nullptr);
  _character = character;
  if (character) character->SetPet(shared_from_this());
}

// --- People

Player::Player(GameClient& client, uint32_t id, Ref<Vaziza::User> user, bool isLocal, std::vector<WorldRole> roles,
               bool isMuted)
    : _client(client), _id(id), _user(std::move(user)), _isLocal(isLocal), _roles(std::move(roles)),
      _isMutedByModerator(isMuted) {
  // Possible within the constructor because a Pet takes a plain reference; shared_from_this would
  // not work yet.
  UpdatePet();
}

Player::~Player() {
  // Others may hold the pet for longer than its owner lives, and its plain pointer would dangle.
  if (_pet) _pet->_owner = nullptr;
}

std::string Player::Name() const { return _user->Name; }
bool Player::IsSilenced() const { return _user->IsSilenced; }
bool Player::IsBlocked() const { return _user->IsBlocked; }
bool Player::IsSpeaking() const { return _user->IsSpeaking(); }

void Player::SetStatus(PlayerStatus status, bool sendToServer) {
  // Stored before the checks: a silenced person's Status() does become Voice, though no signal
  // tells of it.
  const auto old = std::exchange(_status, status);
  if (old == status) return;
  if (status == PlayerStatus::Voice && (IsSilenced() || IsBlocked())) return;  // nobody hears them
  // Keeps the player alive while listeners run, even if one of them lets go of the last other
  // reference.
  const auto self = shared_from_this();
  Signal::Dispatch(Signals::PlayerStatusChanged{this, old, status});
  if (old == PlayerStatus::Typing) Signal::Dispatch(Signals::PlayerEndTyping{this});
  else if (status == PlayerStatus::Typing) Signal::Dispatch(Signals::PlayerBeginTyping{this});
  // Only the user's own status is sent, and only the values up to Voice in the order of the enum.
  if (sendToServer && _isLocal && _character && status <= PlayerStatus::Voice) {
    _client.SendChangePlayerStatusIndicatorRequest(status);
  }
}

Vaziza::Character* Player::Character() const { return _character.Get(); }

bool Player::IsInSameScene(const IPlayer& other) const {
  // An IPlayer of another kind gives null here, and the answer is no. Both also need a character.
  auto* player = dynamic_cast<const Player*>(&other);
  return player && _character && player->_character && _character->Scene() == player->_character->Scene();
}

// --- Roles

void Player::Update(std::vector<WorldRole> roles, bool isMuted) {
  _roles = std::move(roles);
  _isMutedByModerator = isMuted;
}

bool Player::HasPermission(fbs::game::WorldPermission permission) const {
  return std::ranges::any_of(_roles, [&](auto& role) {
    return std::ranges::find(role.SystemPermissions, permission) != role.SystemPermissions.end();
  });
}

bool Player::CanManageVoiceSpeaker(const IPlayer&, const VirtualWorld::IRoom&) const {
  return HasPermission(fbs::game::WorldPermission::AddRemoveVoice);
}

int Player::GetHighestRoleOrder() const {
  // A lower order ranks higher: roles of 5 and 2 give 2. Without roles the largest int remains,
  // and since CanModerate asks for strictly less, equals can't moderate each other.
  int highest = std::numeric_limits<int>::max();
  for (auto& role : _roles) highest = std::min(highest, role.Order);
  return highest;
}

// --- Their looks

void Player::SetCharacter(Vaziza::Character* character) {
  // The same character may come again; it is unlinked, linked anew and dressed once more.
  if (_character) _character->SetPlayer(nullptr);
  _character = character;
  if (!character) return;
  character->SetPlayer(shared_from_this());
  if (_user->Outfit) HandleUpdateOutfit(*_user->Outfit);
}

void Player::HandleUpdateOutfit(const Outfit& outfit) {
  const auto old = _pet ? _pet->Entity : nullptr;
  const auto now = outfit.Pet();  // before the user's, which may be the same object
  if (_character) _character->SetDefaultOutfit(outfit);
  // The argument is copied before the user's outfit is replaced. After that the reference may no
  // longer be valid, so nothing below reads it.
  _user->UpdateOutfit(std::make_shared<const Outfit>(outfit));
  UpdatePet();
  // Two pets are the same if both ids match, their own and their outfit's. If either is missing,
  // both have to be.
  const bool isSame = old && now ? old->Id == now->Id && old->Outfit.Id() == now->Outfit.Id() : old == now;
  if (isSame && (!_pet || _pet->Character())) return;  // somebody has to show it yet, otherwise
  PetOutfitChanged.SendToAll(
      *this, now ? std::make_shared<CharacterOutfit>(CharacterOutfit{now->Outfit, now->DescriptorId}) : nullptr);
}

void Player::UpdatePet() {
  const auto entity = _user->Outfit ? _user->Outfit->Pet() : nullptr;
  if (!entity) {
    if (auto old = std::exchange(_pet, nullptr)) old->_owner = nullptr;
    return;
  }
  // A pet with the same id keeps its object and with it its character. Another id gets a new Pet
  // without a character, and the old one loses its owner.
  if (!_pet || !_pet->Entity || _pet->Entity->Id != entity->Id) {
    if (_pet) _pet->_owner = nullptr;
    _pet = std::make_shared<Vaziza::Pet>(*this);
  }
  // Set for a kept pet too, as its outfit may have changed under the same id.
  _pet->Entity = entity;
}

bool Player::IsUsingPetType(std::string_view kind) const {
  return _pet && _pet->Entity && _pet->Entity->DescriptorId == kind;
}

Engine::Node* Player::ChatBubbleTransform() { return _character ? &_character->ChatBubbleTransform() : nullptr; }

Vector3 Player::VoicePosition() const {
  // A place set by a script wins over the character's; with neither, the voice is at the origin.
  if (_voicePosition) return *_voicePosition;
  return _character ? _character->Owner().Position() : Vector3();
}

}  // namespace Vaziza
