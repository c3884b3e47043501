/*
 * Creates avatars and keeps them in step with their users. One kind is made from a room's record
 * of a user, and joins and leaves with signals; the other has just an outfit and stands still.
 * Changes of outfit arrive through a listener and are passed on to the character and its pet. The
 * idle state is stored here and read by the behaviour tree, which picks the animation from it,
 * from the anchor or from the standing idle.
 */
#include "world2d/characters/Avatar2D.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/OutfitUtils.h"
#include "avatar/Pet.h"
#include "avatar/UsualQuality.h"
#include "core/signals/RoomSignals.h"
#include "device/audio/PlaySound.h"
#include "engine/FrameLoop.h"
#include "engine/scene/Collider.h"
#include "rooms/CurrentRoom.h"
#include "rooms/RoomRequests.h"
#include "rooms/WireConversions.h"
#include "social/User.h"
#include "world/IIndicatorManager.h"
#include "world2d/Anchor2D.h"
#include "world2d/Room2D.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/behaviour/IdleBehaviours.h"
#include "world2d/characters/Pet2D.h"

namespace Vaziza::VirtualWorld {

// The entity takes its id from the user's, which is how TryGet finds it again. From here on it
// exists in the room, so a failure in any later step has to dispose of it before the exception
// goes on.
Avatar2D& Avatar2D::Instantiate(Room2D& room, const fbs::avatar::Avatar& record, bool isLocal) {
  const auto user = Vaziza::User::Get(record);
  auto& avatar = Entity::Instantiate<Avatar2D>(room.CharacterTransform(), ObjectId::FromText(user->Id), user->Id, user->Name);
  try {
    avatar._user = user;
    avatar._isLocal = isLocal;
    if (isLocal) room.SetLocalAvatar(avatar);
    // These come before SetUp, because UsualBehaviour is called for its arguments and reads
    // _isNPC.
    avatar._isBot = record.is_bot();
    avatar._isNPC = record.is_npc();
    // The position is a union of a point and a place on an anchor; asking for the kind it doesn't
    // hold gives null.
    const auto* point = record.position_as_geometry_Vec3();
    const Vector3 position = room.Owner().ToWorld(room.ServerToClient(point));
    const Outfit outfit = OutfitWithBody(user->Outfit);
    avatar.SetUp(room, position, {outfit}, UsualAvatarQuality(), avatar.UsualBehaviour());
    const auto* state = record.render_state();
    avatar.Look(state ? KnownDirection(state->iso_direction()) : fbs::geometry::IsoDirection::FrontRight);
    const auto* indicator = record.indicator();
    if (auto* status = indicator ? indicator->content_as_UserStatusIndicator() : nullptr) {
      // Written directly and not through SetStatus: the status came with the record, so it is
      // neither announced nor sent back.
      avatar._status = ToAvatarStatus(status->type());
    }
    auto* indicators = Module::TryGet<IIndicatorManager>();
    if (auto* action = indicator ? indicator->content_as_ActionIndicator() : nullptr; action && indicators) {
      indicators->SetActionIndicator(avatar, flatbuffers::GetString(action->icon()),
                                     flatbuffers::GetString(action->link()));
    }
    if (auto* place = record.position_as_geometry_AnchorPosition()) {
      auto* anchor = TryGetAnchor(room.Entities(), ObjectId::FromText(flatbuffers::GetString(place->entity_id())),
                                  place->anchor_ix());
      if (anchor) avatar.SetAnchor(anchor);
    }
    // Also the way out when the record names an anchor that isn't found. If there is no free
    // ground within reach, the avatar stays where SetUp put it.
    if (!avatar.IsAnchored()) {
      if (auto free = room.NavGrid().TryFindClosestPosition(position, NewcomersReach)) avatar.Agent().Warp(*free);
    }
    avatar.SetIdleState(flatbuffers::GetString(record.idle_state()));
    avatar.SetPet(outfit.Pet());
    if (isLocal) {
      // The listeners hold a bare reference to the avatar, so their connections are kept in
      // _listening, which OnDispose empties first.
      avatar._listening.push_back(
          avatar.Rig().OnAnimationEvent.Add([&avatar](auto& name) { avatar.OnAnimationEvent(name); }));
      auto& feet = avatar.Owner().AddChild("Feet").Add<Engine::BoxCollider>();  // with which it touches things
      feet.SetBox({{0, 0.25f, 0}, {0.15f, 0.25f, 0.15f}});
      feet.isBody = true;
    }
    avatar._listening.push_back(
        Signal::AddListener<Signals::UserUpdated>([&avatar](auto& signal) { avatar.OnUserUpdated(signal); }));
  } catch (...) {
    avatar.Dispose();
    throw;
  }
  // Announced last, when position, idle state and pet are settled, so that whoever listens meets a
  // finished avatar.
  if (&room == Room::Current()) Signal::Dispatch(Signals::PlayerJoinedRoom{&avatar, &room});
  room.PlayerJoined.Send(avatar);
  return avatar;
}

// Without a user there is no id to take over, no joining or leaving to announce, and the name is
// "Unnamed".
Avatar2D& Avatar2D::Instantiate(VirtualWorld::Room& room, CharacterOutfit outfit, Vector3 worldPosition,
                                ImageQuality quality, Engine::Node* parent) {
  auto& avatar = Entity::Instantiate<Avatar2D>(parent ? *parent : room.CharacterTransform(), GenerateId());
  try {
    avatar.SetUp(room, worldPosition, std::move(outfit), quality, StandStill());
    avatar.Look(IsoDirection::FrontRight);
  } catch (...) {
    avatar.Dispose();
    throw;
  }
  return avatar;
}

Avatar2D* Avatar2D::TryGet(Room2D& room, const flatbuffers::String* userId) {
  return userId ? room.Entities().TryGet<Avatar2D>(ObjectId::FromText(userId->string_view())) : nullptr;
}

void Avatar2D::OnDispose() {
  _listening.clear();
  // The handle is emptied before the pet is disposed of, so nothing called meanwhile finds the old
  // pet through this avatar.
  if (auto* pet = std::exchange(_pet, {}).Get()) pet->Dispose();
  if (auto* room = Room(); room && _user) {
    if (room == Room::Current()) Signal::Dispatch(Signals::PlayerLeftRoom{this, room});
    room->PlayerLeft.Send(*this);
  }
  Character2D::OnDispose();
}

std::string Avatar2D::Name() const { return _user && !_user->Name.empty() ? _user->Name : "Unnamed"; }

void Avatar2D::OnUserUpdated(const Signals::UserUpdated& signal) {
  // The signal comes for other users too, and for changes that leave the outfit as it was.
  if (signal.User != _user || !signal.OutfitChanged() || !_user->Outfit) return;
  SetOutfit({*_user->Outfit});
  SetPet(_user->Outfit->Pet());
}

Pet2D* Avatar2D::Pet() const { return _pet.Get(); }

// Another one comes where the last one stood.
void Avatar2D::SetPet(Ref<const PetEntity> pet, bool standsStill) {
  // An update that leaves the pet as it was must not replace it, or it would vanish and appear
  // anew with each change of clothes.
  if (_pet && pet && _pet->Pet()->Id == pet->Id && _pet->Pet()->Outfit == pet->Outfit) return;
  std::optional<Vector3> place;
  if (auto* old = std::exchange(_pet, {}).Get()) {
    place = old->Owner().Position();
    old->Dispose();
  }
  auto* room = Room();
  // The old pet is gone by now, so a null pet simply removes it.
  if (!pet || !room || !room->NavManager()) return;
  Guarded([&] { _pet = &Pet2D::Instantiate(*room, *this, pet, place, standsStill); });
}

// Needs the right to moderate on this side and its absence on the other: two moderators can't
// manage each other, and nobody manages themselves.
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
  // ShowStatus may have refused, as it does with Voice for somebody silenced. Comparing with the
  // old value keeps a refused or unchanged status from being sent.
  if (_isLocal && _status != old) SetUserIndicator(ToUserStatusType(status));
}

// The default idle is stored as an empty string, which makes the emote's branch in UsualBehaviour
// fail its condition. The new value is stored before the Act is tried, so if a walk of higher
// priority turns the Act away, the tree still finds the new state afterwards.
void Avatar2D::SetIdleState(std::string emoteId) {
  if (emoteId == "idle") emoteId.clear();
  if (std::exchange(_idleState, emoteId) == emoteId) return;
  // Whoever is on the way gets there first: stopped where each client happens to see them, they would stand elsewhere
  // for everybody.
  Execute(std::make_unique<Act>([] {}, true), BehaviourPriority::Low);
}

bool Avatar2D::IsInDefaultIdleAnimation() const {
  using enum CharacterAnimationType;
  const auto& animation = Rig().Animation();
  const auto type = animation ? animation->Type() : Unknown;
  return type == Idle || type == IdleBreak || type == ShortIdleBreak;
}

// --- What one hears of one's own

void Avatar2D::PlayFootstep(const Ref<AudioShader>& sound, float volume) {
  // Noted even if there is no sound to play, since OnPlayAnimation measures from here.
  _lastFootstep = Engine::FrameLoop::Current().Time().now;
  if (sound) sound->PlayWithVolume(volume);
}

void Avatar2D::OnAnimationEvent(const std::string& name) {
  const auto& sounds = AvatarManager::Settings();
  if (name == "landing") UI::PlaySound(sounds.jumpLandSound);
  else if (name == "footstep") PlayFootstep(IsRunning() ? sounds.runSound : sounds.walkSound);
}

void Avatar2D::OnPlayAnimation(const std::string& before, const std::string& now) {
  if (!_isLocal) return;
  constexpr double pause = 0.25;
  const auto& sounds = AvatarManager::Settings();
  // The last step of a walk may come without a footstep event of its own. With a step at second
  // 10.0, stopping at 10.3 adds a quieter one; stopping at 10.1 doesn't, as two would be heard
  // almost together.
  const bool hasStopped = before.starts_with("walk") && now.contains("idle");
  if (hasStopped && Engine::FrameLoop::Current().Time().now - _lastFootstep >= pause) {
    PlayFootstep(sounds.walkSound, 0.5f);
  }
  // Some movements are one, some have a beginning, a middle and an end.
  if (now == "sit" || now == "sit-LOOP") UI::PlaySound(sounds.sitSound);
  else if (now == "jump" || now == "jump-LOOP") UI::PlaySound(sounds.jumpSound);
}

void Avatar2D::OnThink() { Rig().SetTalking(_user && (_user->IsSpeaking() || DidChatRecently())); }

// --- What it does by itself

std::unique_ptr<BehaviourNode> Avatar2D::UsualBehaviour() {
  auto isAnchored = [](Blackboard& board) { return board.Self.IsAnchored(); };
  // Makes the name from the anchor's animation at the moment of asking, so one tree serves
  // whichever seat is taken: "sit" with "-idle" gives "sit-idle". Without an anchor the name is
  // empty.
  auto onAnchor = [](std::string ending) -> Animate::Choice {
    return [ending](Character2D& self) { return self.Anchor() ? self.Anchor()->AvatarAnimation() + ending : std::string(); };
  };

  auto usual = std::make_unique<Selector>();
  // The order below is the order of precedence. A chosen idle emote comes first, and while it
  // plays nothing after it is tried.
  usual->Add(When(std::make_unique<Animate>([this](auto&) { return _idleState; },
                                            Animate::Options{.loop = true, .firstTimeRandomStart = true}),
                  [this](auto&) { return !_idleState.empty(); }));
  // Stands before the anchor's animations, so a seated character can break off to greet.
  if (_isNPC) usual->Add(GreetUser());
  auto hasIdle = [onAnchor](Blackboard& board) { return board.Self.HasAnimation(onAnchor("-idle")(board.Self)); };
  // The inner condition was added first and is checked first, so the animation is looked up for an
  // anchored character.
  usual->Add(When(When(std::make_unique<Animate>(onAnchor("-idle"), Animate::Options{.loop = true}), isAnchored), hasIdle));
  // For anchors whose animation has no "-idle" variant.
  usual->Add(When(std::make_unique<Animate>(onAnchor(""), Animate::Options{.loop = true}), isAnchored));
  // Has no condition of its own and therefore comes last, for whoever stands about without an
  // emote.
  usual->Add(IdleWithBreaks());
  return usual;
}

}  // namespace Vaziza::VirtualWorld
