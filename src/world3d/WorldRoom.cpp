/*
 * Shows a world as a room: it ties the GameClient, which runs the world, to the screens and
 * signals that rooms have. Instantiate makes the room, then its client, and Describe hooks the
 * client's callbacks to the room. Those that tell of the end only note it in _end, and OnUpdate
 * unloads the room later. OnLateUpdate takes over the camera that the scripts have chosen. Dispose
 * unhooks the room before it leaves the world.
 */
#include "world3d/WorldRoom.h"

#include "avatar/EmoteItem.h"
#include "commands/AppCommandScheduler.h"
#include "commands/Places.h"
#include "core/signals/AppSignals.h"
#include "core/signals/RoomSignals.h"
#include "engine/FrameLoop.h"
#include "engine/graphics/Texture.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "l10n/strings/world3d.h"
#include "net/NetworkExceptions.h"
#include "net/WireRead.h"
#include "rooms/ICurrentRoom.h"
#include "rooms/JoinErrors.h"
#include "rooms/LoadingInfo.h"
#include "rooms/RoomInfo.h"
#include "rooms/Settings.h"
#include "social/User.h"
#include "world3d/AudioService.h"
#include "world3d/ChatService.h"
#include "world3d/ConnectWorld.h"
#include "world3d/InputService.h"
#include "world3d/WorldController.h"
#include "world3d/WorldSettings.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

namespace {

class WorldTemplate final : public VirtualSceneTemplate {
 public:
  WorldTemplate() {
    static const auto group = [] {  // all worlds stand where their scripts think they do
      auto place = Engine::DataAsset::Create<VirtualSceneGroup>();
      place->grow = {};
      return place;
    }();
    settings.group = group;
  }
  std::unique_ptr<Engine::CollisionWorld> MakeCollisions() const override {
    return std::make_unique<Engine::PhysicsWorld>();
  }

 protected:
  void Build(Engine::Node& node) const override { node.Add<WorldRoom>(settings); }
};

// What is seen slides, so that sheets leave the user free. Scripts place the camera so that one's feet are in the lower
// half: that is where sheets come up, or the middle beside which they stand.
class ViewBesideSheets {
 public:
  void Update(Engine::SceneCamera& camera, Vector2 covered) {
    constexpr float lift = 0.65f, perSecond = 12, nothing = 0.001f;
    // A sheet over 0.4 of the height moves the picture up by 0.26. What is covered in the width
    // moves it by half of that, to the middle of the rest.
    const Vector2 free{-covered.x / 2, covered.y * lift}, left = free - _slide;
    // Goes by the time passed, not by frames: at 60 frames a second each takes about 18% of the
    // way that is left, and two of them as much as one at 30.
    const float part = 1 - std::exp(-perSecond * float(Engine::FrameLoop::Current().Time().delta));
    // Jumps to the goal when it is near, so that without sheets the slide becomes exactly zero and
    // the camera can do without a projection from here.
    _slide = Length(left) < nothing ? free : _slide + left * part;
    // Taken back before the camera is looked at, or the projection from the last frame would pass
    // for one of the scripts below. One that scripts have set since then differs from it and
    // stays.
    if (_camera && _camera->settings.ownProjection == _projection) _camera->settings.ownProjection.reset();
    _camera = {};
    const bool isOfScripts = camera.settings.ownProjection || camera.settings.orthographic;
    if (isOfScripts || _slide == Vector2()) return;
    const auto now = camera.Now();
    const auto shift = camera.LensShift() - _slide;
    _projection = Engine::PerspectiveProjection(now.fieldOfView, now.Aspect(), now.near, now.far, shift);
    _camera = &camera;
    camera.settings.ownProjection = _projection;
  }

 private:
  Vector2 _slide;  // in parts of the picture, to the right and up
  Engine::Handle<Engine::SceneCamera> _camera;
  Matrix4x4 _projection;  // that it got here
};

}  // namespace

WorldRoom& WorldRoom::Instantiate(const WorldConnectResult& place) {
  auto& room = VirtualScene::Instantiate<WorldRoom>(WorldTemplate());
  room.Owner().SetName("Room");
  // Has to be there before Describe, which sets the client's callbacks.
  room._client = std::make_unique<GameClient>(room.Owner().GetScene());
  room.Describe(place);
  room._controller = std::make_unique<WorldController>(room);
  return room;
}

WorldRoom* WorldRoom::Current() { return dynamic_cast<WorldRoom*>(Room::Current()); }

WorldRoom* WorldRoom::Of(const Lua::ScriptWorld& world) {
  // Stays null if the scene of that world has no WorldRoom in it.
  WorldRoom* found = nullptr;
  world.GetScene().Root().ForEachBelow<WorldRoom>([&](auto& room) { found = &room; }, true);
  return found;
}

WorldRoom::WorldRoom(const VirtualSceneSettings& settings) : Room(settings) {}
WorldRoom::~WorldRoom() = default;

void WorldRoom::Describe(const WorldConnectResult& place) {
  _info = std::make_shared<RoomInfo>(place.Address.Name, place.Address, "");
  _info->Id = place.Address.Value;
  _info->MaxCount = place.PlayerLimit;
  _ownedRoomId = place.OwnedRoomId.value_or("");
  // Boosts, owner and moderators come from the server's instance; without one, nothing of them is
  // set here.
  if (const auto* instance = place.Instance.get()) {
    for (auto* boost : Entries(instance->boosts())) AddBoost(std::make_shared<RoomBoost>(RoomBoost::Read(*boost)));
    const auto* owned = instance->world_info() ? instance->world_info()->owned_room() : nullptr;
    if (owned) {
      _info->Owner = User::Get(owned->owner());
      for (auto& moderator : User::GetAll(owned->moderators())) _moderatorIds.push_back(moderator->Id);
    }
  }
  auto& client = *_client;
  client.IsModerator = [this](auto& id) { return std::ranges::find(_moderatorIds, id) != _moderatorIds.end(); };
  // Stores the new number before it tells OnCountsChanged, whose listeners may read it from the
  // info. It runs last, after the room's own event and the signal about the player.
  auto count = [this] {
    _info->ActiveUsersCount = int(_client->Players().size());
    if (OnCountsChanged) OnCountsChanged();
  };
  _listening.push_back(client.PlayerJoined.Add([this, count](Player& player) {
    PlayerJoined.SendToAll(player);
    Signal::Announce(Signals::PlayerJoinedRoom{&player, this});
    count();
  }));
  _listening.push_back(client.PlayerLeft.Add([this, count](Player& player) {
    PlayerLeft.SendToAll(player);
    Signal::Announce(Signals::PlayerLeftRoom{&player, this});
    count();
  }));
  client.OnSpectatorCount = [this, count](uint32_t spectators) {
    _info->SpectatorCount = int(spectators);
    count();
  };
  client.OnLoading = [this](int scene) { ShowLoading(scene); };
  client.OnLoaded = [this] {
    UseSettings();
    Signal::Dispatch(Signals::WorldLoaded());
  };
  // Only noted, since this runs within a call of the client; OnUpdate acts on it from outside.
  // What is neither a WebSocketException nor a WorldTooLargeException counts as Failed.
  client.OnLost = [this](const auto& error) {
    _end = ErrorAs<WebSocketException>(error)       ? End::Lost
           : ErrorAs<WorldTooLargeException>(error) ? End::TooLarge
                                                    : End::Failed;
  };
  client.OnRemoved = [this] { _end = End::Removed; };
}

// How far one is heard.
void WorldRoom::UseSettings() {
  Owner().GetScene().Root().ForEachBelow<WorldSettings>([this](auto& settings) {
    const float least = settings.proximityChatMinVolumeDistance, most = settings.proximityChatMaxVolumeDistance;
    // If either distance is negative, neither is taken over.
    if (least < 0 || most < 0) return;
    ProximityChatMinVolumeDistance = least;
    ProximityChatMaxVolumeDistance = most;
  }, true);
}

void WorldRoom::ShowLoading(int scene) {
  auto info = std::make_shared<LoadingInfo>(LoadingInfo::Of(*_info));
  const auto& pictures = _client->Scenes().LoadingScreens();
  // The index may be negative or beyond the pictures; then the info keeps what LoadingInfo::Of
  // gave it.
  if (scene >= 0 && size_t(scene) < pictures.size()) info->ImageTexture = pictures[size_t(scene)];
  Signal::Dispatch(Signals::WorldLoading{std::move(info)});
}

void WorldRoom::Dispose() {
  if (IsDisposed()) return;
  // Cut before Leave: whatever that sets off finds nobody here who would count players, show
  // loading or note an end.
  _listening.clear();
  OnCountsChanged = nullptr;
  const auto client = _client.get();
  client->OnLoading = nullptr;
  client->OnLost = nullptr;
  client->OnRemoved = nullptr;
  client->OnSpectatorCount = nullptr;
  client->Leave();  // its scripts end with the scene, once nobody is in a call of theirs
  Room::Dispose();
}

// --- Each frame

// Whoever is sent away, or has lost the server, is in no world any more, as soon as they have come in.
void WorldRoom::OnUpdate() {
  Room::OnUpdate();
  if (!IsLoaded() || IsDisposed()) return;
  // Releases the Hold of WorldManager::InstantiateRoom. _hasBegun makes it happen once, in the
  // first update after loading.
  if (!std::exchange(_hasBegun, true)) _client->GoOn();  // the screens are there now
  FollowEmote();
  // An end that comes before this is the current room stays in _end and is dealt with once it is.
  if (_end == End::None || Room::Current() != this) return;
  // Taken into a local copy, since this room may be gone after UnloadRoom; nothing below that call
  // uses a member. A lost connection unloads the room without a message from here, and a user who
  // was sent away is led to the home room.
  const auto end = std::exchange(_end, End::None);
  if (end == End::TooLarge) Settings::ReconnectInfo.Set(std::nullopt);  // nobody is asked back
  Module::Get<ICurrentRoom>().UnloadRoom(false);
  if (end == End::Failed) Signal::Dispatch(Signals::GenericError{Strings::error_room_join_title});
  if (end == End::TooLarge) Signal::Dispatch(Signals::GenericError{Strings::error_world_too_large});
  if (end != End::Removed) return;
  Signal::Dispatch(Signals::UserKicked());
  ScheduleCommand(RouteToHomeRoom());
}

// Its scripts choose the camera, and it stays theirs while nobody looks.
void WorldRoom::OnLateUpdate() {
  if (IsDisposed()) return;
  // May be null while the world has no main camera; the rest of the frame's work is then left out
  // if Camera() is null too.
  if (auto* camera = _client->MainCamera(); camera != Camera()) SetCamera(camera);
  Room::OnLateUpdate();
  auto* main = Camera();
  if (!main) return;
  _client->World().Part<ViewBesideSheets>().Update(*main, Covered());
  if (const auto* player = LocalPlayer(); player && Room::Current() == this) {
    // Heard from where the player is, but turned as the camera looks, so that left and right fit
    // the picture.
    _client->World().Part<Lua::AudioService>().ListenFrom(player->VoicePosition(), main->Owner().Rotation());
  }
  for (auto* other : Owner().GetScene().Cameras()) {  // they draw into the same picture
    // Cameras that stand in the scene but don't belong to the world keep their own target.
    if (other == main || !_client->World().Has(*other)) continue;
    other->settings.target = main->settings.target;
    // They stop as soon as the main camera doesn't draw or has no target.
    other->draws = main->draws && main->settings.target;
  }
}

void WorldRoom::LetDraw(Engine::SceneCamera& camera, bool draws) { camera.draws = draws; }

// --- Who and what is there

VirtualWorld::IPlayer* WorldRoom::LocalPlayer() const { return _client->LocalPlayer().get(); }

std::vector<VirtualWorld::IPlayer*> WorldRoom::Players() const {
  // Borrowed from the client's list: the pointers are good as long as the players are.
  std::vector<VirtualWorld::IPlayer*> players;
  for (auto& player : _client->Players()) players.push_back(player.get());
  return players;
}

void WorldRoom::UpdateWorldBounds() {
  // The box starts from 0 to 10 and can only grow, so an empty world gets the centre 5, 5, 5 and
  // half sizes of 5. A renderer from -20 to 4 along x stretches that side to -20 to 10: centre -5,
  // half size 15.
  Vector3 min{}, max{10, 10, 10};
  Owner().GetScene().Root().ForEachBelow<Engine::Renderer>([&](auto& renderer) {
    const auto bounds = renderer.WorldBounds();
    const auto low = bounds.Min(), high = bounds.Max();
    min = {std::min(min.x, low.x), std::min(min.y, low.y), std::min(min.z, low.z)};
    max = {std::max(max.x, high.x), std::max(max.y, high.y), std::max(max.z, high.z)};
  });
  WorldBounds = {(min + max) * 0.5f, (max - min) * 0.5f};
}

std::unique_ptr<IGestureHandler> WorldRoom::CreateGestureHandler() {
  return _client->World().Part<InputService>().Listen(*this);
}

// --- What the user does

float WorldRoom::IndicatorOpacity() const {
  const auto& color = _client->World().Part<ChatService>().DefaultBackground;
  // Opaque as long as no background colour has been set.
  return color ? color->a : 1;
}

bool WorldRoom::SendChat(const Ref<User>&, const Ref<User>& to, std::string message) {
  // The sender isn't passed on, and the answer is that of the ChatService.
  return _client->World().Part<ChatService>().HandleSendChat(message, to.get());
}

void WorldRoom::PlayEmote(const Ref<EmoteItem>& item, bool loop, bool) {
  if (!item) return;
  EmoteSelected.SendToAll(item->DescriptorId(), loop);
  // Remembered so that FollowEmote can take it back once the character has stopped.
  if (loop) _loopingEmote = item;
  Signal::Dispatch(Signals::LoopingEmoteChanged{item, _client->SessionId()});
}

void WorldRoom::StopEmote(bool) {
  // An empty id tells the listeners that no emote is chosen.
  EmoteSelected.SendToAll("", false);
  _loopingEmote = nullptr;
  Signal::Dispatch(Signals::LoopingEmoteChanged{nullptr, _client->SessionId()});
}

// Whoever walks has stopped it, and may choose it again.
void WorldRoom::FollowEmote() {
  const auto player = _client->LocalPlayer();
  const auto* character = player ? player->Character() : nullptr;
  const bool plays = character && character->State() == CharacterState::Emote;
  // Goes on only in the update in which the playing stops. Between PlayEmote and the start of the
  // character's emote both the old and the new value are false, so the choice isn't dropped too
  // early. Having no player or character counts as not playing.
  if (!std::exchange(_playsEmote, plays) || plays || !_loopingEmote) return;
  _loopingEmote = nullptr;
  Signal::Dispatch(Signals::LoopingEmoteChanged{nullptr, _client->SessionId()});
}

void WorldRoom::SidebarPlayerTapped(VirtualWorld::IPlayer& player) {
  // Looked up by id, because the event takes the client's own Player; for somebody who has left
  // meanwhile nothing is sent.
  if (const auto found = _client->FindPlayer(player.Id())) PlayerTapped.SendToAll(*found);
}

}  // namespace Vaziza
