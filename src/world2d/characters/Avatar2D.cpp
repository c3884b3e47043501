#include "world2d/characters/Avatar2D.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/Pet.h"
#include "core/signals/RoomSignals.h"
#include "engine/Random.h"
#include "rooms/CurrentRoom.h"
#include "rooms/RoomRequests.h"
#include "rooms/WireConversions.h"
#include "social/User.h"
#include "world2d/Anchor2D.h"
#include "world2d/Room2D.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/characters/Pet2D.h"

namespace Vaziza::VirtualWorld {

Avatar2D& Avatar2D::Instantiate(Room2D& room, const fbs::avatar::Avatar& record, bool isLocal) {
  const auto user = Vaziza::User::Get(record);
  auto& avatar = Entity::Instantiate<Avatar2D>(room.CharacterTransform(), ObjectId::FromText(user->Id), user->Id, user->Name);
  try {
    avatar._user = user;
    avatar._isLocal = isLocal;
    if (isLocal) room.SetLocalAvatar(avatar);
    avatar._isBot = record.is_bot();
    avatar._isNPC = record.is_npc();
    const auto* point = record.position_as_geometry_Vec3();
    const Vector3 position = room.Owner().ToWorld(room.ServerToClient(point));
    const Outfit outfit = user->Outfit ? *user->Outfit : Outfit::Default();
    avatar.SetUp(room, position, {outfit}, WorldRenderQuality, avatar.UsualBehaviour());
    if (auto* state = record.render_state()) avatar.Look(state->iso_direction());
    const auto* indicator = record.indicator();
    if (auto* status = indicator ? indicator->content_as_UserStatusIndicator() : nullptr) {
      avatar._status = ToAvatarStatus(status->type());
    }
    if (auto* place = record.position_as_geometry_AnchorPosition()) {
      auto* anchor = TryGetAnchor(room.Entities(), ObjectId::FromText(flatbuffers::GetString(place->entity_id())),
                                  place->anchor_ix());
      if (anchor) avatar.SetAnchor(anchor);
    }
    constexpr float reach = 8;
    if (!avatar.IsAnchored()) {
      if (auto free = room.NavGrid().TryFindClosestPosition(position, reach)) avatar.Agent().Warp(*free);
    }
    avatar.SetIdleState(flatbuffers::GetString(record.idle_state()));
    avatar.UpdatePet();
    avatar._listening.push_back(
        Signal::AddListener<Signals::UserUpdated>([&avatar](auto& signal) { avatar.OnUserUpdated(signal); }));
  } catch (...) {
    avatar.Dispose();
    throw;
  }
  if (&room == Room::Current()) Signal::Dispatch(Signals::PlayerJoinedRoom{&avatar, &room});
  room.PlayerJoined.Send(avatar);
  return avatar;
}

Avatar2D* Avatar2D::TryGet(Room2D& room, const flatbuffers::String* userId) {
  return userId ? room.Entities().TryGet<Avatar2D>(ObjectId::FromText(userId->string_view())) : nullptr;
}

void Avatar2D::OnDispose() {
  _listening.clear();
  if (auto* pet = std::exchange(_pet, {}).Get()) pet->Dispose();
  if (auto* room = Room(); room && _user) {
    if (room == Room::Current()) Signal::Dispatch(Signals::PlayerLeftRoom{this, room});
    room->PlayerLeft.Send(*this);
  }
  Character2D::OnDispose();
}

std::string Avatar2D::Name() const { return _user && !_user->Name.empty() ? _user->Name : "Unnamed"; }

void Avatar2D::OnUserUpdated(const Signals::UserUpdated& signal) {
  if (signal.User != _user || !signal.OutfitChanged() || !_user->Outfit) return;
  SetOutfit({*_user->Outfit});
  UpdatePet();
}

// What walks along goes with them, and changes as its owner says.
void Avatar2D::UpdatePet() {
  auto* room = dynamic_cast<Room2D*>(Room());
  const auto pet = _user->Outfit ? _user->Outfit->Pet() : nullptr;
  if (!room || (_pet && pet && _pet->Pet()->Id == pet->Id)) return;
  if (auto* old = std::exchange(_pet, {}).Get()) old->Dispose();
  if (pet) Guarded([&] { _pet = &Pet2D::Instantiate(*room, *this, pet); });
}

bool Avatar2D::CanManageVoiceSpeaker(const IPlayer& speaker, const IRoom&) const {
  const auto other = speaker.User();
  auto* room = const_cast<Avatar2D*>(this)->Room();
  return other && _user && other->Id != _user->Id && CanModerate(*_user, room) && !CanModerate(*other, room);
}

// --- What others see of it

void Avatar2D::ShowStatus(PlayerStatus status) {
  if (status == _status || (status == PlayerStatus::Voice && (IsSilenced() || IsBlocked()))) return;
  const auto old = std::exchange(_status, status);
  Signal::Dispatch(Signals::PlayerStatusChanged{this, old, status});
}

void Avatar2D::SetStatus(PlayerStatus status) {
  const auto old = _status;
  ShowStatus(status);
  if (_isLocal && _status != old) SetUserIndicator(ToUserStatusType(status));
}

void Avatar2D::SetIdleState(std::string emoteId) {
  if (emoteId == "idle") emoteId.clear();
  if (std::exchange(_idleState, emoteId) != emoteId) CancelCurrentBehaviour();
}

void Avatar2D::OnThink() {
  const bool talks = _user && (_user->IsSpeaking() || DidChatRecently()) && IsFront(Rig().BillboardDirection());
  if (talks == _isTalking) return;
  if (talks) _isTalking = Rig().PlayAnimation("talking", {.loop = true, .layer = CharacterLayer::Talking});
  else Rig().StopAllAnimations(0, CharacterLayer::Talking), _isTalking = false;
}

// --- What it does by itself

std::unique_ptr<BehaviourNode> Avatar2D::UsualBehaviour() {
  auto isFront = [](Blackboard& board) { return board.Self.IsFacingFront(); };
  auto isAnchored = [](Blackboard& board) { return board.Self.IsAnchored(); };
  auto random = [](CharacterAnimationType type) -> Animate::Choice {
    return [type](Character2D& self) {
      const auto animation = self.Rig().GetRandomAnimation(type);
      return animation ? animation->Name() : std::string();
    };
  };
  auto onAnchor = [](std::string ending) -> Animate::Choice {
    return [ending](Character2D& self) { return self.Anchor() ? self.Anchor()->AvatarAnimation() + ending : std::string(); };
  };
  auto breakAfter = [&](float minimum, float maximum, CharacterAnimationType type) {
    auto animate = std::make_unique<Animate>(random(type), Animate::Options{.waitForIdleLoop = true});
    return When(std::make_unique<Cooldown>(minimum, maximum, std::move(animate), true), isFront);
  };

  auto usual = std::make_unique<Selector>();
  usual->Add(When(std::make_unique<Animate>([this](auto&) { return _idleState; },
                                            Animate::Options{.loop = true, .firstTimeRandomStart = true}),
                  [this](auto&) { return !_idleState.empty(); }));
  if (_isNPC) {
    auto greet = std::make_unique<Animate>(
        [](auto&) -> std::string { return Engine::RandomIndex(2) ? "reaction-wave" : "reaction-wink"; }, Animate::Options{});
    auto isNear = [this](Blackboard& board) {
      constexpr float range = 4;
      auto* room = dynamic_cast<Room2D*>(Room());
      auto* local = room ? dynamic_cast<Avatar2D*>(room->LocalPlayer()) : nullptr;
      return local && Length(local->Owner().Position() - board.Self.Owner().Position()) <= range;
    };
    auto chance = [](auto&) { return Engine::RandomBetween(0, 1) <= 0.75f; };
    auto maybe = std::make_unique<Selector>();
    maybe->Add(When(std::move(greet), chance)).Add(std::make_unique<Act>([] {}));
    usual->Add(When(std::make_unique<ConditionToggle>(std::move(maybe)), isNear));
  }
  auto hasIdle = [onAnchor](Blackboard& board) { return board.Self.HasAnimation(onAnchor("-idle")(board.Self)); };
  usual->Add(When(When(std::make_unique<Animate>(onAnchor("-idle"), Animate::Options{.loop = true}), isAnchored), hasIdle));
  usual->Add(When(std::make_unique<Animate>(onAnchor(""), Animate::Options{.loop = true}), isAnchored));
  usual->Add(breakAfter(8, 15, CharacterAnimationType::IdleBreak));
  usual->Add(breakAfter(2, 4, CharacterAnimationType::ShortIdleBreak));
  usual->Add(std::make_unique<Animate>("idle", Animate::Options{.loop = true}));
  return usual;
}

}  // namespace Vaziza::VirtualWorld
