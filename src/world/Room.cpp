/*
 * Holds what rooms of different kinds share: the info about them, their entities, cameras, hit
 * tests, and the calls from screens and chat. The latter go on to the controller, and without one
 * they have no effect. Hit tests collect what a ray meets, find the entity of each collider and
 * sort the result by what a tap most likely means. Camera calls do nothing while the camera they
 * need is missing.
 */
#include "world/Room.h"

#include "core/Async.h"
#include "core/Log.h"
#include "core/WaitAtMost.h"
#include "engine/scene/CollisionWorld.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "net/InBackground.h"
#include "net/WireBuilder.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/IEventRooms.h"
#include "rooms/RoomInfo.h"
#include "rooms/WireConversions.h"
#include "social/User.h"
#include "world/INavManager.h"
#include "world/IPlayer.h"
#include "world/RoomController.h"
#include "world2d/characters/Character2D.h"

namespace Vaziza::VirtualWorld {

Room* Room::Current() {
  auto* current = Module::TryGet<ICurrentRoom>();
  return current ? current->Room() : nullptr;
}

Room::Room(const VirtualSceneSettings& settings) : VirtualScene(settings) {}
Room::~Room() = default;

// The order matters: the controller goes first, then the entities while the scene below them still
// stands, and the scene last. A second call returns at once.
void Room::Dispose() {
  if (IsDisposed()) return;
  _controller.reset();
  _entities.DisposeAll();
  VirtualScene::Dispose();
}

// --- What is known of it

std::string Room::Id() const { return _info ? _info->Id : std::string(); }
// A world without an instance id gives an empty string here, not the room's id.
std::string Room::InstanceId() const { return Is3D() && _info ? _info->Address.InstanceId.value_or("") : Id(); }

bool Room::IsOwner(const User* user) const { return user && _info && _info->Owner.get() == user; }

bool Room::IsModerator(const IPlayer* player) const {
  const auto user = player ? player->User() : nullptr;
  if (!user) return false;
  // Being on the room's own list or owning it counts in any room, but the moderator flag of the
  // user counts only in the room that is joined now.
  return std::ranges::find(_moderatorIds, user->Id) != _moderatorIds.end() ||
         (this == Current() && user->IsModerator) || IsOwner(user.get());
}

std::vector<Ref<const RoomBoost>> Room::Boosts() const {
  auto boosts = _boosts;
  // Only the copy is filtered, so boosts that have ended stay in _boosts. One that ends exactly
  // now is still returned.
  std::erase_if(boosts, [now = Clock::Current().UtcNow()](auto& boost) { return boost->EndsAt < now; });
  std::ranges::sort(boosts, std::greater(), [](auto& boost) { return boost->EndsAt; });
  return boosts;
}

Task<> Room::HandlePostRoomJoinAsync() {
  auto* events = Module::TryGet<IEventRooms>();
  if (!_info || !events || !events->IsEventRoom(_info->Address)) co_return;
  constexpr double patience = 3;  // it may also come when the user is inside
  // The task may outlast both the wait and the room. So it takes a copy of the id and a handle to
  // the room, and each attempt first checks that the user is still here.
  co_await WaitAtMost(patience, Async::Run([events, id = _info->Address.Value, here = Engine::Handle(this)]() -> Task<> {
    try {
      co_await KeepAsking("Room.FetchEventRoomData", [&]() -> Task<> {  // without it nobody can take part
        if (here && here.Get() == Current()) co_await events->FetchEventRoomDataAsync(id);
      });
    } catch (const std::exception&) {
      Log::Error("Failed to fetch event room data: {}", Describe(std::current_exception()));
    }
  }));
}

INavManager* Room::NavManager() const {
  INavManager* found = nullptr;
  // The walk goes on after a match, but the first manager found is kept.
  Owner().ForEachBelow<INavManager>([&](INavManager& manager) { found = found ? found : &manager; }, true);
  return found;
}

void Room::RemoveEntity(Entity& entity) {
  if (entity.Room() != this) throw Error("entity is not in this room");
  _entities.Remove(entity);
}

// --- Places

flatbuffers::Offset<fbs::geometry::Vec3> Room::ClientToServer(Vector3 position, WireBuilder& builder) const {
  return ToVec3(ClientToServer(position), builder);
}
Vector3 Room::ServerToClient(const fbs::geometry::Vec3* position) const { return ServerToClient(ToEngine(position)); }

// --- Cameras

void Room::UseFocusCamera() {
  if (FocusCamera) UseVirtualCamera(*FocusCamera);
}
void Room::UseAvatarCamera() {
  if (AvatarCamera) UseVirtualCamera(*AvatarCamera);
}
void Room::LeaveFree(Vector2 covered, float blendTime) {
  // Kept even if there is no camera to move, since derived rooms read it through Covered().
  _covered = covered;
  if (!AvatarCamera || !Camera()) return;
  auto state = AvatarCamera->SaveState();
  const auto pixels = Camera()->settings.PixelSize();
  // Zoom is used as the height of the view, so the width follows from the screen's proportions.
  // With a height of no pixels it is 0, which avoids a division by zero and leaves out the
  // sideways shift.
  const float width = pixels.y > 0 ? state.Zoom * float(pixels.x) / float(pixels.y) : 0;
  constexpr float lift = 0.45f;  // not quite half: buttons cover something at the top, too
  const auto& usual = AvatarCamera->Settings().offset;
  // Counted from the usual offset, not the current one, so repeated calls don't add up and a
  // covered area of zero leads back to it. With zoom 10 on 1000 by 2000 pixels the width is 5:
  // covering 0.4 at the right moves the offset by 1 to the right, and covering 0.5 below moves it
  // down by 2.25.
  state.Offset = {usual.x + width * covered.x / 2, usual.y - state.Zoom * covered.y * lift, state.Offset.z};
  AvatarCamera->BlendTo(state, blendTime);
}
void Room::HandlePinchBegin() { _pinchZoomStart = AvatarCamera ? AvatarCamera->Zoom() : 0; }
void Room::HandlePinchUpdate(float scale) {
  constexpr float blendTime = 0.1f;
  // Each update starts from the zoom at the beginning of the pinch, so HandlePinchBegin has to
  // come first, and the scale counts from there.
  if (AvatarCamera) AvatarCamera->ZoomScaled(_pinchZoomStart, scale, blendTime);
}

// --- Rays

std::vector<RoomRaycastHit> Room::Raycast(Engine::DisplayPoint point, const RoomRaycastOptions& options) {
  auto* camera = Camera();
  if (!camera) return {};
  return Raycast(camera->Now().ScreenPointToRay(point), options);
}

std::vector<RoomRaycastHit> Room::Raycast(const Ray& ray, const RoomRaycastOptions& options) {
  // At most 128 hits are taken into account.
  std::array<Engine::RayHit, 128> met;
  const uint32_t layers = options.Layers.value_or(~(1u << PreviewLayer));
  const size_t count = Owner().GetScene().Collisions().Raycast(ray, met, layers, HitTestLength);
  std::vector<RoomRaycastHit> hits;
  for (auto& hit : std::span(met).first(count)) {
    auto* collider = hit.collider;
    auto* entity = collider->Owner().GetAbove<Entity>();
    if (entity && entity == options.Ignored) continue;
    // In three dimensions the kind of collider decides. In two the entity itself is asked, and
    // what belongs to no entity counts as seen.
    const bool isMesh = Is3D() ? dynamic_cast<Engine::MeshCollider*>(collider) != nullptr
                               : !entity || entity->RaycastMesh(ray, options.IsDetailed);
    hits.push_back({entity, hit.point, hit.normal, hit.distance, isMesh, collider});
  }
  // What is seen comes first, of that what lives in the room, of that the nearest.
  auto group = [](const RoomRaycastHit& hit) { return !hit.MeshHit ? 2 : hit.Entity ? 0 : 1; };
  // The group comes before the distance: an entity that is seen at 9 precedes one at 2 of which
  // only the bounds were met.
  std::ranges::sort(hits, {}, [&](auto& hit) { return std::pair(group(hit), hit.Distance); });
  // Those that have an order of their own come by it, in the places that they have among the others.
  for (int number : {0, 2}) {
    // Group 1 has no entities and so no orders. Example within one group: A with order 5 at
    // distance 1, B without order at 2 and C with order 1 at 3 become C, B, A. B keeps its place,
    // and A and C share out theirs.
    std::vector<RoomRaycastHit*> places;
    for (auto& hit : hits) {
      if (group(hit) == number && hit.Entity && hit.Entity->HitOrder()) places.push_back(&hit);
    }
    std::vector<RoomRaycastHit> ordered;
    // Copies are needed, because the places point into the list that is overwritten below.
    for (auto* place : places) ordered.push_back(*place);
    std::ranges::sort(ordered, {}, [](auto& hit) { return std::pair(*hit.Entity->HitOrder(), hit.Distance); });
    for (size_t i = 0; i < places.size(); ++i) *places[i] = ordered[i];
  }
  return hits;
}

// --- For screens and chat

Ref<EmoteItem> Room::LoopingEmote() const { return _controller ? _controller->LoopingEmote() : nullptr; }
bool Room::SendChat(const Ref<User>& from, const Ref<User>& to, std::string message) {
  if (_controller) _controller->SendChat(from, to, std::move(message));
  // True means that a controller took the message, not that it has arrived.
  return _controller != nullptr;
}
void Room::PlayEmote(const Ref<EmoteItem>& item, bool loop, bool userSelected) {
  if (_controller) _controller->PlayEmote(item, loop, userSelected);
}
void Room::StopEmote(bool userSelected) {
  if (_controller) _controller->StopEmote(userSelected);
}
void Room::SidebarPlayerTapped(IPlayer& player) {
  if (_controller) _controller->CenterCameraOnPlayer(player);
}

bool Room::IsAnybodyDressing() {
  // Only two-dimensional characters are asked, so a room without them answers false.
  return std::ranges::any_of(Entities().OfType<Character2D>(), [](auto* it) { return it->Rig().IsOutfitLoading(); });
}

}  // namespace Vaziza::VirtualWorld
