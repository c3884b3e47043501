/*
 * Turns taps and long presses in a 2D room into walks, seats, furniture uses and emotes, and
 * replays on the avatars what the server reports of everyone. The user's walks start at once and
 * are corrected if the server refuses them, while a seat is taken only after it is granted.
 * Requests go through Run, whose list of contexts serves both to cancel them and to tell that an
 * answer is still due. _steps, _granted and _ownAnchor record what was asked and what was allowed,
 * so that the server's echoes do not disturb an avatar that has already moved by itself.
 */
#include "world2d/RoomController2D.h"

#include "avatar/EmoteItem.h"
#include "avatar/Outfit.h"
#include "commands/DeepLinkBuilder.h"
#include "core/SpellId.h"
#include "core/signals/RoomSignals.h"
#include "device/audio/PlaySound.h"
#include "device/audio/Sounds.h"
#include "device/input/InputSignals.h"
#include "engine/scene/Collider.h"
#include "engine/scene/SceneCamera.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "l10n/strings/world2d.h"
#include "net/ISession.h"
#include "net/InBackground.h"
#include "net/NetworkExceptions.h"
#include "net/WireRead.h"
#include "rooms/CurrentRoom.h"
#include "rooms/RoomInfo.h"
#include "rooms/WireConversions.h"
#include "social/ModelTexts.h"
#include "social/User.h"
#include "social/WrittenText.h"
#include "world/ChatEvent.h"
#include "world/RoomTip.h"
#include "world2d/Anchor2D.h"
#include "world2d/AnchorTapHandler.h"
#include "world2d/NavGrid.h"
#include "world2d/ReactionSprite.h"
#include "world2d/Room2D.h"
#include "world2d/Subfloor.h"
#include "world2d/behaviour/Actions.h"
#include "world2d/furniture/DiceRoller.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza::VirtualWorld {

namespace service = fbs::networking::socket::room;
using flatbuffers::GetString;

namespace {

constexpr float CenterCameraDuration = 0.5f;

ISession& Servers() { return Module::Get<ISession>(); }

// The middle of the underside of the bounds. With a centre at height 1.5 and a half height of 1.5,
// the foot lies at height 0; x and z stay those of the centre.
Vector3 FootOf(const Entity& entity) {
  const Bounds bounds = entity.WorldBounds();
  return bounds.center - Vector3{0, bounds.extents.y, 0};
}

}  // namespace

RoomController2D::RoomController2D(Room2D& room) : _room(room) {
  Listen(&RoomController2D::OnFloorHit);
  Listen(&RoomController2D::OnAnchorHit);
  Listen(&RoomController2D::OnFurnitureUse);
  Listen(&RoomController2D::OnChat);
  Listen(&RoomController2D::OnIndicator);
  Listen(&RoomController2D::OnEmote);
  Listen(&RoomController2D::OnIdleAnimation);
  Listen(&RoomController2D::OnAvatarChanged);
  Listen(&RoomController2D::OnReaction);
  Listen(&RoomController2D::OnRoomBoosted);
  _listening.push_back(Signal::AddListener<Signals::RoomTip>([this](auto& tip) { OnTip(tip); }));
  _listening.push_back(Signal::AddListener<ServerMessage<Room2D::ChangedEvent>>(
      [this](auto& message) { _room.UpdateRoom(message.Content); }));
  // Every avatar present is told yes or no, not just the ones in the list, so whoever has been
  // dropped from the list also loses the role here.
  _listening.push_back(Signal::AddListener<ServerMessage<Room2D::ModeratorsEvent>>([this](auto& message) {
    _room.UpdateRoom(*message.Content);
    const auto ids = Texts(message.Content->moderator_ids());
    for (auto* avatar : _room.Entities().template OfType<Avatar2D>()) {
      avatar->User()->UpdateModerator(std::ranges::find(ids, avatar->User()->Id) != ids.end());
    }
  }));
  // Seats whose furniture was not there when the message came are tried again after each change of
  // the room. The map is emptied by exchange before the loop because LeadToSeat erases from it and
  // writes to it, which would invalidate the iteration. A seat still missing is simply stored
  // again; one whose avatar has gone is dropped.
  _listening.push_back(Signal::AddListener<Signals::RoomChanged>([this](auto&) {
    for (auto& [userId, seat] : std::exchange(_seatsToCome, {})) {
      if (auto* avatar = _room.Entities().TryGet<Avatar2D>(userId)) LeadToSeat(*avatar, seat.first, seat.second);
    }
  }));
  _listening.push_back(Signal::AddListener<Signals::AvatarCollisionEvent>([this](auto& collision) { OnCollision(collision); }));
  _listening.push_back(Signal::AddListener<Signals::AvatarCenterCamera>([this](auto&) { CenterCamera(); }));
}

// The tasks capture this, so they have to be cancelled with the controller. That is why they call
// Async::ThrowIfCancelled after an await before they touch a member again.
RoomController2D::~RoomController2D() {
  for (auto& context : _running) context->Cancel();
}

// Finished contexts are swept out first, so the list holds little more than what is still in
// flight. Work started elsewhere is neither cancelled by the destructor nor seen by IsAsking.
void RoomController2D::Run(std::function<Task<>()> work) {
  std::erase_if(_running, [](auto& context) { return context->IsCompleted(); });
  _running.push_back(Async::Run(std::move(work)));
}

// True for any unfinished task of Run, be it a step, a chat message or the picture of a tip. While
// it is true, OnFloorHit and LeadToSeat leave the local avatar alone and SendFloorHit keeps its
// older fallback.
bool RoomController2D::IsAsking() const {
  return std::ranges::any_of(_running, [](auto& context) { return !context->IsCompleted(); });
}

// Null if there is no local player or if it is not an Avatar2D. The callers then treat the user as
// someone who only watches.
Avatar2D* RoomController2D::LocalAvatar() const { return dynamic_cast<Avatar2D*>(_room.LocalPlayer()); }

// --- What the user does

void RoomController2D::HandleTap(Engine::DisplayPoint point) {
  // Hits are offered in the order of the raycast until one of them takes the tap; a handler that
  // returns false passes it on to the next hit. During a teleport the tap is dropped altogether.
  auto* avatar = LocalAvatar();
  if (avatar && avatar->IsTeleporting()) return;
  for (auto& hit : _room.Raycast(point)) {
    if (!hit.Entity) continue;
    if ((avatar && TryTurn(*avatar, hit)) || HandleTap(*hit.Entity, hit.Position)) return;
  }
}

// Who taps their own legs turns round.
bool RoomController2D::TryTurn(Avatar2D& avatar, const RoomRaycastHit& hit) {
  // A share of the greatest avatar height, measured from the owner of the collider that was hit.
  // If that height were 2, taps up to 0.7 away would count as the legs.
  constexpr float reach = 0.35f;
  const bool isNear = Length(hit.Position - hit.Collider->Owner().Position()) <= reach * AvatarManager::MaxAvatarHeight();
  const bool isFree = !avatar.IsAnchored() && !avatar.IsMoving() && avatar.IsInDefaultIdleAnimation();
  if (hit.Entity != &avatar || !isNear || !isFree) return false;
  avatar.Look(Mirrored(avatar.Rig().FacingDirection()));
  // The position is the avatar's own, so the facing is all that is new in this request. It goes
  // the same way as a walk and is also remembered as a step.
  SendFloorHit(avatar.Owner().Position(), avatar.Owner().Rotation() * Vector3{0, 0, 1});
  return true;
}

// Who only watches can still give something.
bool RoomController2D::TryTip(Entity& entity) {
  const auto* furniture = dynamic_cast<Furniture*>(&entity);
  const bool isTipJar = furniture && furniture->Descriptor().FurnitureType == FurnitureType::Tipjar;
  if (isTipJar) Signal::Dispatch(Signals::OpenIndicatorLink{DeepLinkBuilder::BuildTipJarLink(SpellId(entity.Id()))});
  return isTipJar;
}

// The order decides what a tap means: a seat goes before any other use of the furniture, and an
// indicator action before the furniture's own use. The result says whether the tap is used up, not
// whether the action succeeded, so a failed walk does not fall through to what lies behind.
bool RoomController2D::HandleTap(Entity& entity, Vector3 position) {
  auto* avatar = LocalAvatar();
  if (!avatar) return TryTip(entity);
  if (TryAnchor(*avatar, entity, position)) return true;
  if (auto* furniture = dynamic_cast<Furniture*>(&entity)) {
    if (!entity.HasIndicatorAction()) return TryFurniture(*avatar, *furniture, position);
    HandleIndicatorAction(entity);
    return true;
  }
  if (!dynamic_cast<Subfloor*>(&entity)) return false;
  if (!MoveTo(*avatar, position)) avatar->PlayErrorAnimation();
  return true;
}

void RoomController2D::HandleLongPressBegan(Engine::DisplayPoint point) {
  auto* avatar = LocalAvatar();
  if (!avatar || !avatar->IsTeleporting()) _longPress.Begin(_room.Raycast(point));
}

// Works without a point on the display: things are tapped at their own position, while characters
// get a long press that begins and ends at once, with a single made-up hit.
void RoomController2D::Press(Entity& entity) {
  if (!dynamic_cast<Character2D*>(&entity)) {
    HandleTap(entity, entity.Owner().Position());
    return;
  }
  _longPress.Begin({{.Entity = &entity}});
  _longPress.End(true);
}

// Returns false without moving or sending anything if no path exists; the error animation is left
// to the caller.
bool RoomController2D::MoveTo(Avatar2D& avatar, Vector3 position) {
  const auto path = avatar.FindPath(position);
  if (!path) return false;
  avatar.Execute(std::make_unique<Move>(path, path->DestinationDirection()));
  ShowWay(avatar, path->Destination());
  SendFloorHit(path->Destination(), path->DestinationDirection());
  return true;
}

// A seat belongs to whom the server gives it.
bool RoomController2D::TryAnchor(Avatar2D& avatar, Entity& entity, Vector3 position) {
  auto* handler = entity.Owner().GetAbove<AnchorTapHandler>();
  // The ray starts at the tapped point and follows the camera's view direction, so the handler can
  // choose among several anchors by what the user sees there.
  auto* anchor = handler ? handler->TryGetAnchor({position, _room.Camera()->Owner().Rotation() * Vector3{0, 0, 1}}) : nullptr;
  if (!anchor) return false;
  const auto path = avatar.FindPath(*anchor);
  // No way to the seat still uses up the tap. Otherwise the same tap would go on to use the
  // furniture or walk to the floor.
  if (!path) {
    avatar.PlayErrorAnimation();
    return true;
  }
  // A legacy anchor is known to the server by the entity that owns the handler, any other by its
  // own id. The index is sent in both cases.
  const auto* holder = anchor->IsLegacy() ? handler->Owner().Get<Entity>() : anchor;
  const std::string id = SpellId(holder->Id());
  // The avatar stays where it is until the answer comes. Avatar and anchor are held by handles
  // because either may disappear in the meantime, and both are checked again after the await.
  Run([this, id, path, index = anchor->Index(), anchor = Engine::Handle(anchor), avatar = Engine::Handle(&avatar)]() -> Task<> {
    WireBuilder builder;
    const auto request = service::iso::CreateAnchorHitRequest(builder, builder.Text(_room.InstanceId()), builder.Text(id),
                                                              uint8_t(index));
    bool isFree = false;
    try {
      const auto answer = co_await Servers().Send<service::iso::AnchorHitResponse>(std::move(builder), request);
      // An answer alone is not a grant: it has to name the same entity and index that were asked
      // for. Anything else counts as taken and ends in the error animation.
      isFree = GetString(answer->entity_id()) == id && answer->anchor_ix() == index;
    } catch (const Error&) {  // as if somebody else had it
      Async::ThrowIfCancelled();
      KeepRefusal();
    }
    Async::ThrowIfCancelled();
    if (!avatar || !anchor) co_return;
    if (isFree) {
      avatar->Execute(std::make_unique<Move>(path, std::nullopt, anchor.Get()));
      // Remembered so that LeadToSeat can ignore the server's report of this same seat, and so
      // that the next SendFloorHit can keep it as the place to return to even if the avatar has
      // not sat down yet.
      _ownAnchor = anchor;
      ShowWay(*avatar, anchor->Owner().Position());
    } else {
      avatar->PlayErrorAnimation();
    }
  });
  return true;
}

// Compares where the others are going, not where they are now, so two avatars on their way do not
// choose the same spot. Seated avatars are left out. The distance is below 1, so neighbours on the
// one-unit grid of FindPlaceAt do not block each other.
bool RoomController2D::IsTaken(const Avatar2D& avatar, Vector3 place) const {
  constexpr float apart = 0.9f;
  return std::ranges::any_of(_room.Entities().OfType<Avatar2D>(), [&](auto* other) {
    return other != &avatar && !other->IsAnchored() && Length(other->Destination() - place) < apart;
  });
}

// Who uses something together stands side by side: on the same spot one would hide the other.
Ref<const INavPath> RoomController2D::FindPlaceAt(Avatar2D& avatar, const Furniture& furniture, Ref<const INavPath> path) const {
  // The path finder may end somewhere else than asked; a place missed by more than this is not the
  // one that was tested and is skipped.
  constexpr float near = 0.6f;
  if (!path || !IsTaken(avatar, path->Destination())) return path;
  const Bounds bounds = furniture.WorldBounds();
  const Vector3 min = bounds.Min(), max = bounds.Max();
  Ref<const INavPath> shortest;
  // Tries points one unit apart, from half a unit outside the bounds to beyond the far side. For
  // bounds from 2 to 4 that gives 1.5, 2.5, 3.5 and 4.5. Each free point costs a path search, and
  // the shortest way wins.
  for (float x = min.x - 0.5f; x < max.x + 1; ++x) {
    for (float z = min.z - 0.5f; z < max.z + 1; ++z) {
      const Vector3 place{x, path->Destination().y, z};
      const auto other = avatar.FindPath(place);
      if (!other || Length(other->Destination() - place) > near || IsTaken(avatar, other->Destination())) continue;
      if (!shortest || other->TravelDistance() < shortest->TravelDistance()) shortest = other;
    }
  }
  // With no free place around, sharing the original spot is preferred to refusing the use.
  return shortest ? shortest : path;
}

// No farther than necessary. All others see the avatar walk to the end of its way: so that has to be where it stops.
Ref<const INavPath> RoomController2D::StopNearEnd(Avatar2D& avatar, Ref<const INavPath> path, float reach) const {
  // Only a NavGridPath has nodes to look through; any other path, including null, is returned
  // unchanged.
  const auto way = std::dynamic_pointer_cast<const NavGridPath>(path);
  if (!way) return path;
  // The first node in path order that is within reach, allows stopping and is not taken becomes
  // the new end. With a reach of 2 and nodes 3, 1.8 and 0.9 from the end, the one at 1.8 is
  // chosen. A new path is searched to it, so that the destination sent to the server matches the
  // real stop.
  for (auto& node : way->Nodes) {
    const bool isNear = Length(path->Destination() - node.Position) <= reach;
    if (isNear && node.AllowStop && !IsTaken(avatar, node.Position)) return avatar.FindPath(node.Position);
  }
  return path;
}

bool RoomController2D::TryFurniture(Avatar2D& avatar, Furniture& furniture, Vector3 position) {
  const auto& uses = furniture.Descriptor().Action.VirtualWorld;
  if (uses.empty()) {
    if (!furniture.IsWalkable()) return false;  // what is behind it has its turn
    if (!MoveTo(avatar, position)) avatar.PlayErrorAnimation();
    return true;
  }
  const auto path = FindPlaceAt(avatar, furniture, avatar.FindPath(FootOf(furniture), furniture.WorldBounds()));
  if (!path) {
    avatar.PlayErrorAnimation();
    return true;
  }
  // Only the walk is announced now. The use itself is requested by the Act after the Move, so the
  // server hears of it once the avatar has arrived.
  SendFloorHit(path->Destination(), path->DestinationDirection());
  auto use = std::make_unique<Sequence>();
  use->Add(std::make_unique<Move>(path));
  // The furniture is captured by its id and not by pointer, since it may be removed during the
  // walk. Of several possible uses the first is taken; the check for an empty list above makes
  // front() valid.
  use->Add(std::make_unique<Act>([this, id = SpellId(furniture.Id()), action = uses.front(),
                                  avatar = Engine::Handle(&avatar)] {
    Run([this, id, action, avatar]() -> Task<> {
      // After this await only captured values are used and nothing of the controller, so no
      // cancellation check is needed before the next line.
      const bool isUsed = co_await InBackground("Room.UseFurniture", UseFurniture(id, action, false));
      if (!isUsed && avatar) avatar->PlayErrorAnimation();
    });
  }));
  avatar.Execute(std::move(use));
  ShowWay(avatar, path->Destination());
  return true;
}

// The id is taken by value so that the coroutine owns it however late it runs. The content of the
// answer is not read: a refusal can reach the caller only as an exception.
Task<> RoomController2D::UseFurniture(std::string id, fbs::furniture::FurnitureVWAction action, bool isInstant) {
  WireBuilder builder;
  const auto request = service::iso::CreateFurnitureUseRequest(builder, builder.Text(_room.Id()), builder.Text(id),
                                                               action, isInstant);
  co_await Servers().Send<service::iso::FurnitureUseResponse>(std::move(builder), request);
}

// Some furniture acts on whoever walks into it.
void RoomController2D::OnCollision(const Signals::AvatarCollisionEvent& collision) {
  const auto& effects = collision.Furniture->Descriptor().Action.Collision;
  // Only the first effect counts, and only if it is a teleport. The request is marked as instant
  // because the avatar already stands in the furniture.
  if (effects.empty() || effects.front() != fbs::furniture::CollisionAction::Teleport) return;
  Run([this, id = SpellId(collision.Furniture->CollisionId())]() -> Task<> {
    auto use = UseFurniture(id, fbs::furniture::FurnitureVWAction::UseTeleport, true);
    if (!co_await InBackground("Room.Teleport", std::move(use))) UI::PlaySound(Sounds::NonWalkable());
  });
}

bool RoomController2D::HandleIndicatorAction(Entity& entity) {
  if (!LocalAvatar()) return TryTip(entity);
  // The binding is looked up on arrival and not at the tap, so an indicator that changed or
  // vanished during the walk is respected.
  return entity.HasIndicatorAction() && Visit(entity, [entity = Engine::Handle(&entity)] {
    if (auto* binding = entity ? entity->IndicatorBinding() : nullptr) binding->Act(*entity);
  });
}

// Walks close to the entity and then runs onArrival. True means that the visit has been planned,
// not that it has arrived; false means that there is no avatar or no way from too far off.
bool RoomController2D::Visit(Entity& entity, std::function<void()> onArrival) {
  auto* avatar = LocalAvatar();
  if (!avatar) return false;
  constexpr float reachOfAvatars = 0.5f, reachOfFurniture = 2;
  const auto* furniture = dynamic_cast<Furniture*>(&entity);
  const float reach = dynamic_cast<Avatar2D*>(&entity) ? reachOfAvatars : reachOfFurniture;
  const Vector3 foot = FootOf(entity), here = avatar->Owner().Position();
  auto path = avatar->FindPath(foot);
  if (furniture) path = StopNearEnd(*avatar, FindPlaceAt(*avatar, *furniture, path), reach);
  // Without a path the visit can still succeed on the spot. Furniture whose foot is 1.5 away can
  // be used from here, as its reach is 2; another avatar at that distance cannot, as its reach is
  // 0.5.
  if (!path && Length(foot - here) > reach) {
    avatar->PlayErrorAnimation();
    return false;
  }
  auto visit = std::make_unique<Sequence>();
  // If the avatar already stands at the end of the path, no step is sent and the sequence consists
  // of the arrival alone.
  if (path && path->Destination() != here) {
    SendFloorHit(path->Destination(), path->DestinationDirection());
    // For furniture StopNearEnd has already shortened the path, so the Move gets no further reach;
    // otherwise the avatar would stop short a second time.
    visit->Add(std::make_unique<Move>(path, path->DestinationDirection(), nullptr, furniture ? 0 : reach));
    ShowWay(*avatar, path->Destination());
  }
  visit->Add(std::make_unique<Act>(std::move(onArrival)));
  avatar->Execute(std::move(visit));
  return true;
}

void RoomController2D::ShowWay(Avatar2D& avatar, Vector3 destination) {
  if (!_tapIndicator) _tapIndicator = &TapIndicator::Instantiate(_room);
  _tapIndicator->Show(avatar, destination);
}

void RoomController2D::SendFloorHit(Vector3 position, Vector3 direction) {
  constexpr size_t most = 8;  // some servers tell only the others
  auto* self = LocalAvatar();
  // Must be decided before Run below, since the new request would itself count as asking. With
  // nothing in flight the present destination and seat become the fallback. While an answer is due
  // the older one stays, because the present destination may itself still be refused.
  if (self && (!_granted || !IsAsking())) {
    _granted = Standpoint{self->Destination(), _ownAnchor.Get() ? _ownAnchor : Engine::Handle(self->Anchor())};
  }
  _ownAnchor = {};
  // Steps leave this list when OnFloorHit recognises their echo. The limit keeps it from growing
  // where no echo comes: the ninth step pushes out the first.
  _steps.push_back(position);
  if (_steps.size() > most) _steps.pop_front();
  // The step number tells whether a newer step has been sent by the time a refusal arrives. If
  // step 4 is refused while 5 is the latest, the avatar shows the error but keeps going towards 5.
  Run([this, position, direction, step = ++_lastStep, avatar = Engine::Handle(self)]() -> Task<> {
    WireBuilder builder;
    // The server knows places relative to the room, so the position is made local first and then
    // converted. OnFloorHit does the reverse in the opposite order.
    const auto place = _room.ClientToServer(_room.Owner().ToLocal(position), builder);
    const auto places = builder->CreateVector(&place, 1);
    const auto request = service::iso::CreateFloorHitRequest(builder, builder.Text(_room.Id()), places, ToIsoDirection(direction));
    try {
      co_await Servers().Send<service::iso::FloorHitResponse>(std::move(builder), request);
      Async::ThrowIfCancelled();
      // An accepted step means standing there, so any earlier seat is dropped from the fallback.
      _granted = Standpoint{position, {}};
    } catch (const Error&) {  // the others see it with the next step
      Async::ThrowIfCancelled();
      KeepRefusal();
      // A step without an answer is left as it is; only an explicit refusal by the server plays
      // the animation and may lead the avatar back.
      if (!avatar || !ErrorAs<ServerErrorException>(_refusal)) co_return;
      avatar->PlayErrorAnimation();
      if (step == _lastStep) ReturnToGranted(*avatar);
    }
  });
}

// For all others the user has never left.
void RoomController2D::ReturnToGranted(Avatar2D& avatar) {
  constexpr float same = 0.1f;
  if (_tapIndicator) _tapIndicator->Hide();
  // The handle is empty if the seat has been removed since; the avatar then returns to the place
  // stored with it.
  auto* seat = _granted ? _granted->seat.Get() : nullptr;
  if (seat) {
    // Set again because the way back sends no request: the next SendFloorHit still has to know
    // this seat while the avatar is walking to it.
    _ownAnchor = _granted->seat;
    Lead(avatar, *seat);
  } else if (_granted && (avatar.IsMoving() || Length(avatar.Owner().Position() - _granted->place) > same)) {
    Lead(avatar, _granted->place);
  }
}

// That the servers refuse a step shows in the room, and one without an answer is long past. Of all else the user hears.
void RoomController2D::KeepRefusal() {
  _refusal = std::current_exception();
  if (!ErrorAs<ServerErrorException>(_refusal) && !ErrorAs<NoAnswerException>(_refusal)) throw;
}

void RoomController2D::SendChat(const Ref<User>& from, const Ref<User>& to, std::string message) {
  message = Trim(message);
  if (message.empty()) return;
  UI::PlaySound(AvatarManager::Settings().chatSentSound);
  Run([this, from, to, message]() -> Task<> {
    WireBuilder builder;
    // All strings are made before the event builder starts, as FlatBuffers does not allow creating
    // strings while a table is open. Without a receiver the offset is null and the field is left
    // out, which OnChat reads as a message to the whole room.
    const auto text = builder.Text(message), room = builder.Text(_room.InstanceId()), sender = builder.Text(from->Id);
    const auto receiver = to ? builder.Text(to->Id) : 0;
    service::VWChatEventBuilder event(builder);
    event.add_message(text);
    event.add_room_id(room);
    event.add_user_id(sender);
    event.add_whisper_target_id(receiver);
    try {
      co_await Servers().Send(std::move(builder), event.Finish());
    } catch (const NoAnswerException&) {  // the chat gives back what nobody has heard
    }
  });
}

void RoomController2D::SendLeaveRoomRequest() { SendLeaveRoomRequest(_room.Id()); }
// Posted without waiting and outside Run, so the message is not cancelled when the controller goes
// away.
void RoomController2D::SendLeaveRoomRequest(const std::string& roomId) {
  WireBuilder builder;
  const auto event = service::CreateLeaveCurrentRoomEvent(builder, builder.Text(roomId));
  Servers().Post<service::LeaveCurrentRoomEvent, Services::ToRoom>(std::move(builder), event);
}

void RoomController2D::CenterCamera() {
  if (!_room.AvatarCamera) return;
  if (auto* avatar = LocalAvatar()) CenterCameraOnPlayer(*avatar);
  else _room.AvatarCamera->Frame(_room.WorldBounds, CenterCameraDuration, 1);
}

void RoomController2D::CenterCameraOnPlayer(IPlayer& player) {
  auto* avatar = dynamic_cast<Avatar2D*>(&player);
  if (avatar && _room.AvatarCamera) _room.AvatarCamera->Center(avatar->WorldBounds().center, CenterCameraDuration);
}

// --- Emotes

void RoomController2D::SendIdleAnimation(std::string animation) {
  Run([this, animation]() -> Task<> {
    WireBuilder builder;
    const auto request =
        service::CreateSetIdleAnimationRequest(builder, builder.Text(_room.InstanceId()), builder.Text(animation));
    co_await Servers().Send<service::SetIdleAnimationResponse>(std::move(builder), request);
  });
}

// A looping emote becomes the idle state and is sent as such; a single one is played as a
// behaviour and sent as an event. The item is remembered for later only if the user chose it.
void RoomController2D::PlayEmote(const Ref<EmoteItem>& item, bool loop, bool userSelected) {
  auto* avatar = LocalAvatar();
  if (!avatar || !item) return;
  const std::string id = item->DescriptorId();
  if (loop) {
    SendIdleAnimation(id);
    avatar->SetIdleState(id);
    if (userSelected) avatar->SetPreviouslyPlayingEmote(item);
    _loopingEmote = item;
    return Signal::Dispatch(Signals::LoopingEmoteChanged{item, 0});
  }
  // If the avatar is busy with something of higher priority, the emote is neither shown nor sent,
  // so the others do not see what the user did not.
  if (!avatar->Execute(std::make_unique<Animate>(id, Animate::Options{}), BehaviourPriority::Low)) return;
  WireBuilder builder;
  const auto user = builder.Text(avatar->User()->Id), room = builder.Text(_room.InstanceId()), emote = builder.Text(id);
  const auto event = service::CreateAvatarEmoteEvent(builder, user, room, user, emote, emote);
  Servers().Post(std::move(builder), event);
}

// A stop by the user needs a looping emote and also clears the remembered one. A stop by the
// program goes ahead in either case and leaves the remembered one in place.
void RoomController2D::StopEmote(bool userSelected) {
  auto* avatar = LocalAvatar();
  if (!avatar || (userSelected && !_loopingEmote)) return;
  if (userSelected) avatar->SetPreviouslyPlayingEmote(nullptr);
  avatar->SetIdleState("");
  _loopingEmote = nullptr;
  Signal::Dispatch(Signals::LoopingEmoteChanged{nullptr, 0});
  SendIdleAnimation("idle");
}

// --- What the server tells

void RoomController2D::OnFloorHit(const service::iso::FloorHitEvent& event) {
  auto* avatar = Avatar2D::TryGet(_room, event.user_id());
  if (!avatar) return;
  // A newer step overrides a seat that was still waiting for its furniture; otherwise the next
  // change of the room would pull the avatar back to it.
  _seatsToCome.erase(avatar->Entity::Id());
  const Vector3 position = _room.Owner().ToWorld(_room.ServerToClient(event.location()));
  constexpr float same = 0.1f;
  if (avatar->IsLocal()) {  // it went by itself, or is about to get up
    // An echo also settles the steps before it. With steps A, B and C under way, the echo of B
    // removes A and B and leaves C. Only a place that is unknown, with no answer due and away from
    // the present destination, moves the local avatar.
    const auto own = std::ranges::find_if(_steps, [&](Vector3 step) { return Length(step - position) < same; });
    const bool isOnItsWay = own != _steps.end() && avatar->Behaviours().IsExecuting();
    if (isOnItsWay) _steps.erase(_steps.begin(), own + 1);
    if (isOnItsWay || IsAsking() || Length(avatar->Destination() - position) < same) return;
    _steps.clear();
  }
  Lead(*avatar, position, ToAvatarDirection(KnownDirection(event.face_direction())));
}

void RoomController2D::Lead(Avatar2D& avatar, Vector3 position, std::optional<Vector3> direction) {
  if (auto path = avatar.FindPath(position)) {
    // Without a path the avatar is put there directly. It leaves its anchor first, and its agent
    // is released before the warp.
    avatar.Execute(std::make_unique<Move>(path, direction));
  } else {  // once they have got up, if that is what they do
    avatar.Execute(std::make_unique<Act>([&avatar, position] {
      avatar.SetAnchor(nullptr);
      avatar.Agent().IsStopped = false;
      avatar.Agent().Warp(position);
    }, true));
  }
}

void RoomController2D::OnAnchorHit(const service::iso::AnchorHitEvent& event) {
  auto* avatar = Avatar2D::TryGet(_room, event.user_id());
  if (avatar) LeadToSeat(*avatar, ObjectId::FromText(GetString(event.entity_id())), event.anchor_ix());
}

void RoomController2D::LeadToSeat(Avatar2D& avatar, ObjectId piece, int index) {
  // Null as long as the furniture is not in the room. For others the seat is then kept for the
  // next RoomChanged, one per avatar, so a later seat replaces an earlier one. The local avatar is
  // not moved while an answer is due or when the seat is its own.
  auto* anchor = TryGetAnchor(_room.Entities(), piece, index);
  if (avatar.IsLocal() && (!anchor || IsAsking() || anchor == _ownAnchor.Get())) return;
  _seatsToCome.erase(avatar.Entity::Id());
  if (anchor) Lead(avatar, *anchor);
  else _seatsToCome[avatar.Entity::Id()] = {piece, index};
}

void RoomController2D::Lead(Avatar2D& avatar, Anchor2D& anchor) {
  if (auto path = avatar.FindPath(anchor)) {
    avatar.Execute(std::make_unique<Move>(path, std::nullopt, &anchor));
  } else {  // it sits already, and has to look like it
    avatar.Execute(std::make_unique<Act>([&avatar, anchor = Engine::Handle(&anchor)] {
      if (anchor) avatar.SetAnchor(anchor.Get());
    }, true));
  }
}

void RoomController2D::OnFurnitureUse(const service::iso::FurnitureUseEventV2& event) {
  auto* avatar = Avatar2D::TryGet(_room, event.user_id());
  auto* furniture = _room.Entities().TryGet<Furniture>(ObjectId::FromText(GetString(event.furniture_id())));
  if (!avatar || !furniture) return;
  auto use = std::make_unique<Sequence>();
  // The local avatar has already walked there before TryFurniture sent the request, and an instant
  // use has no walk. Everyone else walks first; if no path is found, the use is shown from where
  // they stand.
  if (!event.instant() && !avatar->IsLocal()) {
    if (auto path = avatar->FindPath(FootOf(*furniture), furniture->WorldBounds())) use->Add(std::make_unique<Move>(path));
  }
  if (auto* dice = event.content_as_FurnitureUseRollDice()) {
    use->Add(std::make_unique<Animate>("use-furniture", Animate::Options{}));
    DiceRoller::RollDice(*furniture, dice->roll());
  } else if (auto* teleport = event.content_as_FurnitureUseTeleport()) {
    const auto destination = GetString(teleport->destination_room_id());
    // Who arrives inside another teleporter would be sent back at once.
    if (destination != _room.Id() && avatar->IsLocal() && !avatar->HasMoved()) return;
    use->Add(std::make_unique<Teleport>(
        Teleport::Destination{destination, GetString(teleport->destination_teleporter_id()),
                              _room.Owner().ToWorld(_room.ServerToClient(teleport->destination_position()))},
        event.instant()));
  } else if (auto* change = event.content_as_FurnitureUseChangeAppearance()) {
    use->Add(std::make_unique<Animate>("use-furniture", Animate::Options{}));
    // Being last in the sequence, the new state appears only after the walk and the gesture. The
    // handle covers furniture that is removed before then.
    use->Add(std::make_unique<Act>([piece = Engine::Handle(furniture), state = GetString(change->state())] {
      if (piece) piece->SetState(state);
    }));
  }
  avatar->Execute(std::move(use));
}

void RoomController2D::OnChat(const service::VWChatEvent& event) {
  auto* from = Avatar2D::TryGet(_room, event.user_id());
  if (!from) return;
  const std::string target = GetString(event.whisper_target_id());
  auto* to = target.empty() ? nullptr : Avatar2D::TryGet(_room, event.whisper_target_id());
  // A whisper to somebody who is not in the room is dropped instead of being shown as open chat.
  if (!target.empty() && !to) return;
  const auto user = from->User();
  auto type = ChatMessageType::Default;
  // The first match wins, so the order is a ranking: the user's own messages are Self even in a
  // room they own, and staff who own the room appear as Staff.
  if (event.is_system()) type = ChatMessageType::System;
  else if (from->IsBot()) type = ChatMessageType::Bot;
  else if (from->IsLocal()) type = ChatMessageType::Self;
  else if (user->IsStaff()) type = ChatMessageType::Staff;
  else if (_room.IsOwner(user.get())) type = ChatMessageType::Owner;
  else if (user->Badge == fbs::user::UserBadge::Moderator || _room.IsModerator(from)) type = ChatMessageType::Moderator;
  from->StartRecentTextChatAnimation();
  const std::string reaction = GetString(event.reaction_id());
  Signal::Dispatch(ChatEvent{.From = from, .FromName = from->Name(), .FromBadge = NameBadgeOf(*user), .To = to,
                             .ToName = to ? to->Name() : std::string(),
                             .ToBadge = to ? NameBadgeOf(*to->User()) : UserNameBadge::None, .Type = type,
                             .Message = WrittenText(event.message()), .ReceivedAt = Clock::Current().UtcNow(),
                             .IsWhisper = to && reaction.empty(), .ReactionId = reaction,
                             .Language = GetString(event.language()), .OriginalMessage = WrittenText(event.original_message())});
}

void RoomController2D::OnIndicator(const service::SetIndicatorEvent& event) {
  auto* avatar = Avatar2D::TryGet(_room, event.entity_id());
  if (!avatar || avatar->IsLocal()) return;  // an echo may be late
  const auto* indicator = event.indicator();
  // A missing indicator or one of another kind counts as no status, which is how typing ends.
  const auto* status = indicator ? indicator->content_as_UserStatusIndicator() : nullptr;
  const auto old = avatar->Status(), now = status ? ToAvatarStatus(status->type()) : PlayerStatus::None;
  if (now == old) return;
  avatar->ShowStatus(now);
  // Since old and now differ here, at most one of the two signals is sent. Going from Typing to
  // any other status ends the typing.
  if (old == PlayerStatus::Typing) Signal::Dispatch(Signals::PlayerEndTyping{avatar});
  else if (now == PlayerStatus::Typing) Signal::Dispatch(Signals::PlayerBeginTyping{avatar});
}

void RoomController2D::OnEmote(const service::AvatarEmoteEvent& event) {
  const bool hasTarget = event.target_avatar_id() && event.target_avatar_id()->size() > 0;
  // The target is the one who plays the emote; without a target it is the sender.
  auto* avatar = Avatar2D::TryGet(_room, hasTarget ? event.target_avatar_id() : event.client_id());
  const auto* cause = Avatar2D::TryGet(_room, event.client_id());
  const bool isEcho = cause && cause->IsLocal();  // what the user does is shown at once
  if (!avatar || isEcho) return;
  // Whoever is on the way gets there first. They did for themselves, a moment ago.
  Async::Run([avatar = Engine::Handle(avatar), id = GetString(event.emote_id())]() -> Task<> {
    // Started with Async::Run and not with the controller's Run: waiting this long there would
    // make IsAsking true and hold back corrections of the local avatar. At 60 frames a second the
    // limit is ten seconds, after which the emote is dropped.
    constexpr int longest = 600;  // frames: a way through a room
    for (int i = 0; i < longest && avatar; ++i) {
      if (avatar->Execute(std::make_unique<Animate>(id, Animate::Options{}), BehaviourPriority::Low)) co_return;
      co_await Async::Yield();
    }
  });
}

void RoomController2D::OnIdleAnimation(const service::IdleAnimationChangedEvent& event) {
  if (auto* avatar = Avatar2D::TryGet(_room, event.user_id())) avatar->SetIdleState(GetString(event.animation()));
}

void RoomController2D::OnAvatarChanged(const service::AvatarChangedEvent& event) {
  auto* avatar = Avatar2D::TryGet(_room, event.entity_id());
  if (!avatar) return;
  RememberDescriptors(event.descriptors());
  avatar->User()->UpdateOutfit(std::make_shared<Outfit>(Outfit::Read(event.outfit(), event.pet())));
}

// What comes from somebody who is not here appears above whoever gets it.
static Vector3 StartOf(const Avatar2D* sender, const Avatar2D& receiver) {
  // For a receiver at (2, 0, 3) and no sender, the picture starts at (2, 1, 3).
  return sender ? sender->Owner().Position() : receiver.Owner().Position() + Vector3{0, 1, 0};
}

void RoomController2D::OnReaction(const service::SentReactionEvent& event) {
  auto* receiver = Avatar2D::TryGet(_room, event.receiver_id());
  auto* sender = Avatar2D::TryGet(_room, event.sender_id());
  if (!receiver || event.type() == service::ReactionType::Tip) return;  // tips come with what is given
  const std::string animation(ToAnimationName(event.type()));
  if (sender && !animation.empty()) {
    // The result is ignored on purpose of the picture below: a busy sender skips the gesture, but
    // the reaction still flies to the receiver.
    sender->Execute(std::make_unique<Animate>(animation, Animate::Options{}), BehaviourPriority::Low);
  }
  const auto picture = PictureOf(event.type(), GetString(event.custom_reaction_id()));
  if (picture) ShowReaction(_room, *picture, StartOf(sender, *receiver), receiver->Owner().Position());
}

void RoomController2D::OnTip(const Signals::RoomTip& tip) {
  auto* receiver = _room.Entities().TryGet<Avatar2D>(ObjectId::FromText(tip.ReceiverId));
  auto* sender = _room.Entities().TryGet<Avatar2D>(ObjectId::FromText(tip.SenderId));
  if (!receiver) return;
  const Vector3 start = StartOf(sender, *receiver), end = receiver->Owner().Position();
  if (sender && !sender->IsAnchored()) sender->Rig().LookAt(end, true);
  // Both positions are taken now and copied, because sender and receiver may move or leave while
  // the picture is loading.
  Run([this, start, end, item = tip.Item]() -> Task<> {
    const auto picture = co_await PictureOf(item);
    Async::ThrowIfCancelled();
    if (picture) ShowReaction(_room, *picture, start, end);
  });
}

void RoomController2D::OnRoomBoosted(const service::RoomBoostedEvent& event) {
  const auto boost = std::make_shared<RoomBoost>(RoomBoost::Read(event));
  // The boost counts and is announced even if the giver is not in the room; only the chat line
  // needs an avatar to come from.
  _room.AddBoost(boost);
  Signal::Dispatch(Signals::RoomBoosted{boost});
  auto* avatar = Avatar2D::TryGet(_room, event.user_id());
  if (!avatar) return;
  Signal::Dispatch(ChatEvent{.From = avatar, .FromName = avatar->Name(), .FromBadge = NameBadgeOf(*avatar->User()),
                             .Type = ChatMessageType::RoomBoost,
                             .Message = Strings::user_boosted_room_message_times.Format(boost->Amount),
                             .ReceivedAt = Clock::Current().UtcNow()});
}

}  // namespace Vaziza::VirtualWorld
