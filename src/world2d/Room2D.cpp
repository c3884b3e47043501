/*
 * Builds an isometric room from a server's table, keeps its furniture, backdrop and rights up to
 * date, and decides in which order flat pictures are drawn and how much of the room the camera
 * shows. Set-up lays the floor and then takes the same path as later changes: descriptors, assets,
 * pieces, atlases, bounds, navigation, backdrop. Changes to furniture wait for each other in one
 * queue, which the retries for pieces that could not be had join too. Much of this goes on across
 * waits during which the room may vanish, so coroutines hold a handle to it and look again before
 * they touch it. Sorting is put off to the late update and done there when something has marked
 * the furniture as changed.
 */
#include "world2d/Room2D.h"

#include "base/Numbers.h"
#include "content/ImageAsset.h"
#include "content/ShippedPictures.h"
#include "content/Unreachable.h"
#include "core/Log.h"
#include "core/signals/RoomSignals.h"
#include "device/Screen.h"
#include "engine/graphics/GraphicsDevice.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "items/IDescriptors.h"
#include "net/InBackground.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "world/IIndicatorManager.h"
#include "world/IPlayer.h"
#include "world/RoomController.h"
#include "world/Scenes.h"
#include "world/VirtualSceneSkyboxHandler.h"
#include "world2d/AvatarManager.h"
#include "world2d/BackPlanes.h"
#include "world2d/RoomGestureHandler.h"
#include "world2d/Subfloor.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/characters/PictureQuality.h"
#include "world2d/furniture/Furniture.h"

namespace Vaziza::VirtualWorld {

using flatbuffers::GetString;

// --- How a room is made

Task<Engine::Handle<Room2D>> Room2D::InstantiateAsync(Received<Wire> table, Ref<const VirtualSceneTemplate> prefab,
                                                      bool designing, Received<ConnectRoomResponse> response) {
  // A handle, not a reference, because the room can be destroyed while it is being set up.
  const Engine::Handle room(&VirtualScene::Instantiate<Room2D>(*prefab));
  room->_isDesigning = designing;
  try {
    co_await room->SetUpAsync(std::move(table), std::move(response));
    if (!room) throw AsyncCancelException();
  } catch (...) {
    // A room that is only half made is taken away again before the caller hears of the failure.
    if (room) room->Dispose();
    throw;
  }
  co_return room;
}

// Servers may have plans that this client doesn't know. Then there is floor wherever somebody or something stands.
static Ref<const RoomLayout> MakeLayout(const fbs::room::iso::Room& room) {
  // The floor starts at 12 by 12 and only grows, since the size so far is the lower bound of each
  // clamp. Something at x = 20 makes it 22 wide; something at x = 80 would need 82 and gets 64.
  constexpr int usual = 12, most = 64;
  constexpr float margin = 2;
  Vector2Int size{usual, usual};
  auto include = [&](const fbs::geometry::Vec3* place) {
    if (!place) return;
    size.x = std::clamp(Saturate<int>(place->x() + margin), size.x, most);
    size.y = std::clamp(Saturate<int>(place->z() + margin), size.y, most);
  };
  for (auto* piece : Entries(room.furniture())) include(piece->position());
  for (auto* avatar : Entries(room.remote_avatars())) include(avatar->position_as_geometry_Vec3());
  if (room.local_avatar()) include(room.local_avatar()->position_as_geometry_Vec3());
  return RoomLayout::Create("", size);
}

// The layout has to be known first: the size of the camera's box, the floor, and the turning round
// of z all rest on it.
Task<> Room2D::SetUpAsync(Received<Wire> table, Received<ConnectRoomResponse> response) {
  const Engine::Handle self(this);
  _info = std::make_shared<RoomInfo>(Needed(table->info()));
  LayoutName = flatbuffers::GetString(table->layout_name());
  Layout = RoomLayout::Find(LayoutName);
  if (!Layout) Layout = MakeLayout(*table);
  Owner().SetName(Id());
  _canModerate = table->can_moderate();
  _canDesign = table->can_design();
  for (auto* boost : Entries(table->room_boosts())) AddBoost(std::make_shared<RoomBoost>(RoomBoost::Read(*boost)));
  if (response) {
    _moderatorIds = Texts(response->moderator_ids());
    RememberDescriptors(response->descriptors());
  }
  if (AvatarCamera) {
    // For 12 by 12 tiles the box has its middle at 6, 0, 6, which is also where the camera looks
    // first.
    const Vector3 size{float(Layout->Size().x), 0, Depth()};
    AvatarCamera->ClampTargetTransform = &Owner();
    constexpr float anyHeight = 100;  // who looks at the middle of the walls doesn't leap to the floor by dragging
    AvatarCamera->SetTargetBox(size * 0.5f, size + Vector3{0, anyHeight, 0});
    AvatarCamera->SetTarget(Owner().ToWorld(size * 0.5f), 0);
  }
  co_await LaySubfloorAsync();
  if (!self) throw AsyncCancelException();
  // This and the backdrop must be set before the furniture is updated, because that ends by
  // rendering the backdrop in the shape chosen here.
  _isWide = Screen::IsLandscape();
  _backdrop = FurnitureEntity::Read(table->backdrop());
  co_await UpdateFurnitureAsync(Received<WireFurniture>(table, table->furniture()));
  if (self) HandleCameraZoomed();
}

// The bare floor is one mesh. Taps and paths see a tile each.
Task<> Room2D::LaySubfloorAsync() {
  const Engine::Handle self(this);
  const auto picture = co_await ShippedPictures::FindAsync("Subfloor");
  if (!self) throw AsyncCancelException();
  // The four corners of one tile, going round from the near one, with the whole picture stretched
  // over it.
  auto corners = [](float x, float z) {
    return std::array{Engine::MeshVertex{{x, 0, z}, {0, 0}}, Engine::MeshVertex{{x, 0, z + 1}, {0, 1}},
                      Engine::MeshVertex{{x + 1, 0, z + 1}, {1, 1}}, Engine::MeshVertex{{x + 1, 0, z}, {1, 0}}};
  };
  // One mesh at the origin serves the colliders of all tiles, as each tile's node is moved to its
  // place.
  const auto tile = Engine::Mesh::Create(corners(0, 0), {{0, 1, 2, 3, 0, 2}}, Engine::CpuCopy::Keep);
  std::vector<Engine::MeshVertex> vertices;
  std::vector<uint16_t> indices;
  for (int x = 0; x < Layout->Size().x; ++x) {
    for (int z = 0; z < Layout->Size().y; ++z) {
      // Holes in the plan get neither an entity to tap nor a piece of the visible mesh.
      if (Layout->GetTile(x, z) == RoomLayout::Empty) continue;
      auto& entity = Entity::Instantiate<Subfloor>(*_subfloorTransform, Entity::GenerateId());
      entity.Owner().SetLocalPosition({float(x), 0, float(z)});
      entity.Owner().Add<Engine::MeshCollider>().SetMesh(tile);
      // The indices go in before the corners, while the number of vertices is still that of this
      // tile's first corner. The second tile gets 4, 5, 6, 7, 4, 6: two triangles that share a
      // diagonal. A floor of 64 by 64 tiles has 16384 corners, which 16 bits can hold.
      for (int corner : {0, 1, 2, 3, 0, 2}) indices.push_back(uint16_t(vertices.size() + corner));
      std::ranges::copy(corners(float(x), float(z)), std::back_inserter(vertices));
    }
  }
  auto& renderer = _subfloorTransform->AddChild("SubFloor").Add<Engine::MeshRenderer>();
  auto material = std::make_shared<Engine::Material>("Furniture");
  material->SetMainTexture(picture);
  renderer.SetMesh(Engine::Mesh::Create(vertices, indices));
  renderer.SetMaterial(std::move(material));
  // The lowest order there is, so that nothing else is sorted below the bare floor.
  renderer.SetSortOrder(std::numeric_limits<int>::min());
}

// --- What servers change

void Room2D::UpdateRoom(Received<ChangedEvent> event) {
  // Info and rights count at once, while the furniture waits for its turn. An event without info
  // leaves the old one in place.
  if (event->room_info()) _info = std::make_shared<RoomInfo>(*event->room_info());
  _canModerate = event->can_moderate();
  _canDesign = event->can_design();
  RememberDescriptors(event->descriptors());
  (void)_changes.InTurn("furniture", [this, self = Engine::Handle(this), event]() -> Task<> {
    // The turn may come long after the event, when the room is already gone.
    if (!self) co_return;
    _backdrop = FurnitureEntity::Read(event->backdrop());
    co_await UpdateFurnitureAsync(Received<WireFurniture>(event, event->changed_furniture()));
    if (!self) co_return;
    // Told only after the furniture has been updated, so that listeners find the new state.
    Signal::Dispatch(Signals::RoomChanged{this});
    Signal::Dispatch(Signals::RoomCountsChanged{_info->ActiveUsersCount, _info->MaxCount, _info->SpectatorCount});
  });
}

void Room2D::UpdateRoom(const ModeratorsEvent& event) {
  // An event for another room, or for none, is ignored.
  if (event.room_id() && event.room_id()->string_view() == Id()) _moderatorIds = Texts(event.moderator_ids());
}

namespace {

struct LoadedAssets {
  std::vector<Ref<FurnitureAsset>> assets;
  std::set<std::string> unreachable;  // ids of those that may be had later
};

// All that can be had: a piece that can't is left out, not the room.
Task<LoadedAssets> LoadAssets(std::vector<Ref<const FurnitureDescriptor>> descriptors) {
  std::vector<Task<Ref<FurnitureAsset>>> loads;
  // Every load is created before the first is awaited, and they are awaited in the same order, so
  // the index of a failed load also finds its descriptor.
  for (auto& descriptor : descriptors) loads.push_back(FurnitureAsset::LoadAsync(descriptor));
  LoadedAssets loaded;
  for (size_t i = 0; i < loads.size(); ++i) {
    try {
      loaded.assets.push_back(co_await std::move(loads[i]));
    } catch (const OperationCancelled&) {
      // Being cancelled is no fault of a single asset and must end the whole update.
      throw;
    } catch (...) {
      // Remembered apart from other failures, because only these pieces are worth trying again.
      if (IsUnreachable(std::current_exception())) loaded.unreachable.insert(descriptors[i]->Id);
      Log::Warning("Failed to load furniture asset: {}\n{}", descriptors[i]->Id, Describe(std::current_exception()));
    }
  }
  co_return loaded;
}

}  // namespace

Task<> Room2D::UpdateFurnitureAsync(Received<WireFurniture> entities) {
  Pieces pieces;
  // Without a list the update still runs with no pieces, and so renews atlases, bounds, navigation
  // and backdrop.
  if (entities) {
    for (auto* entity : *entities) pieces.emplace_back(entities, entity);
  }
  return UpdateFurnitureAsync(std::move(pieces));
}

// Brings the given pieces into the room, in a fixed order: first all that has to be loaded, then
// the pieces themselves, then what depends on where they stand. Pieces that aren't in the list
// stay as they are.
Task<> Room2D::UpdateFurnitureAsync(Pieces pieces) {
  const Engine::Handle self(this);
  std::set<std::string> ids;
  for (auto& piece : pieces) {
    // Only pieces that aren't here yet need a descriptor from outside. Ten new chairs of one kind
    // put a single id into the set.
    const bool isNew = piece->descriptor_id() && !Entities().TryGet(ObjectId::FromText(GetString(piece->id())));
    if (isNew) ids.insert(piece->descriptor_id()->str());
  }
  // Servers that don't say what a piece is keep nobody out of the room.
  auto telling = LoadDescriptors<FurnitureDescriptor>({ids.begin(), ids.end()});
  const bool isTold = co_await InBackground("Room.Furniture", std::move(telling));
  std::vector<Ref<const FurnitureDescriptor>> descriptors;
  for (auto& id : ids) {
    if (auto descriptor = FindDescriptor<FurnitureDescriptor>(id)) descriptors.push_back(std::move(descriptor));
  }
  const auto loaded = co_await LoadAssets(descriptors);  // kept until the furniture has them
  // Much may have happened during the two waits, so both the task and the room are looked at
  // before anything is changed.
  Async::ThrowIfCancelled();
  if (!self) throw AsyncCancelException();
  for (auto& piece : pieces) {
    const auto id = GetString(piece->descriptor_id());
    const auto found =
        std::ranges::find(descriptors, id, [](auto& descriptor) -> std::string_view { return descriptor->Id; });
    const auto pieceId = ObjectId::FromText(GetString(piece->id()));
    // Whether a piece is missing is decided anew each time, so one that has come, or whose news
    // has changed, doesn't linger with its old data.
    _missing.erase(pieceId);
    // The servers gave no answer and this kind was asked for: the piece is kept for a later try
    // instead of failing as unknown.
    if (!isTold && found == descriptors.end() && ids.contains(id)) {
      _missing[pieceId] = piece;
      continue;
    }
    try {
      // Without a descriptor a piece that is already here can still be moved, changed or removed;
      // only making a new one needs it.
      UpdateFurniture(*piece, found == descriptors.end() ? nullptr : found->get());
    } catch (const AssetNotFoundException&) {  // the log has it already
      if (loaded.unreachable.contains(id)) _missing[pieceId] = piece;
    } catch (const std::exception&) {
      // One broken piece is logged and the others still get their turn.
      Log::Error("Room.Furniture: {}", Describe(std::current_exception()));
    }
  }
  // The retry loop calls this method itself, so a second loop must not be started while it runs.
  if (!_missing.empty() && !_fetchingMissing.IsRunning()) _fetchingMissing.Run([this] { return FetchMissing(); });
  co_await BuildAtlasesAsync(Entities().OfType<Furniture>());
  if (!self) throw AsyncCancelException();

  std::vector<Furniture*> moving;
  if (!_isDesigning) {
    // Moving pieces are halted while bounds and navigation are made anew, and begin their pattern
    // again afterwards. Projectiles go on undisturbed.
    for (auto* furniture : Entities().OfType<Furniture>()) {
      if (furniture->Descriptor().MovePattern == MovePattern::NONE || furniture->IsProjectile()) continue;
      furniture->StopMovePattern();
      moving.push_back(furniture);
    }
  }
  constexpr float wall = 3;
  // Taken before the bounds are renewed, to see how far the room has shrunk. From 12 down to 8 is
  // more than a wall and the view is fitted again; from 12 to 10 it stays where the user left it.
  const float top = WorldBounds.Max().y;
  UpdateWorldBounds();
  BuildNavigation();
  const bool isLookingAtNothing = !_isDesigning && top - WorldBounds.Max().y > wall;  // people have come down from there
  if (isLookingAtNothing) FitInto({Screen::DisplayWidth(), Screen::DisplayHeight()});
  for (auto* furniture : moving) {
    furniture->InitializeMovePattern();
    furniture->StartMovePattern();
  }
  RenderBackdrop();
}

// Until all are there, less and less often.
Task<> Room2D::FetchMissing() {
  constexpr int longestPause = 300'000;
  // The pause doubles from 5'000 to 160'000 and then stays at 300'000, as 320'000 would be beyond
  // the longest. The loop ends when an update has left nothing missing.
  for (int pause = 5'000; !_missing.empty(); pause = std::min(pause * 2, longestPause)) {
    co_await Async::Delay(pause);
    // It waits in the same queue as the servers' changes, so two updates never work on the
    // furniture at once.
    co_await Async::Wait(_changes.InTurn("furniture", [this] {
      Pieces pieces;
      // Copied when the turn comes, not before, so that pieces settled meanwhile aren't tried with
      // old data. The update also erases from this map while it goes through the list.
      for (auto& [id, piece] : _missing) pieces.push_back(piece);
      return UpdateFurnitureAsync(std::move(pieces));
    }));
    Signal::Dispatch(Signals::RoomChanged{this});
  }
}

// Creates, removes or changes one piece, depending on whether it is here and whether the message
// has a position. No position means that it is gone.
void Room2D::UpdateFurniture(const fbs::furniture::FurnitureEntity& entity, const FurnitureDescriptor* descriptor) {
  const auto id = ObjectId::FromText(GetString(entity.id()));
  // Without an id it could never be found again, so the message is refused; the caller logs it and
  // goes on.
  if (id.IsEmpty()) throw WireError("A piece of furniture without an id");
  auto* existing = Entities().TryGet<Furniture>(id);
  if (!existing) {
    if (!entity.position()) return;  // gone before it came
    if (!descriptor) throw Error(fmt::format("Descriptor not found [{}]", GetString(entity.descriptor_id())));
    Furniture::Instantiate(*this, entity, *descriptor);
    return;
  }
  if (!entity.position()) return existing->Dispose();
  // Servers count z from the other end: in a room 12 deep their z = 2 is 10 here.
  const Vector3 position = Owner().ToWorld(ServerToClient(entity.position()));
  // The way from the wire and back rounds a little, and such a difference shouldn't count as a
  // move.
  constexpr float same = 1e-5f;
  if (Length(position - existing->OriginPosition()) >= same) existing->MoveTo(position);
  // A message without a render state leaves the state and direction as they are.
  if (auto* state = entity.render_state()) existing->SetState(GetString(state->state()), state->iso_direction());
  existing->UpdateProperties(&entity);
}

void Room2D::BuildNavigation() {
  const Vector3 origin = Owner().Position();
  // The limits are those of the plan, from the floor up to MaxHeight, and must be set before the
  // grid is built.
  _navGrid->Limits = Bounds::FromMinMax(origin, origin + Vector3{float(Layout->Size().x), MaxHeight, Depth()});
  _navGrid->Build();
  // Only the new grid can tell whether a piece now stands where a character was.
  for (auto* character : Entities().OfType<Character2D>()) character->StandWhereItIsFree();
}

void Room2D::UpdateWorldBounds() {
  const Vector3 origin = Owner().Position();
  // Room for a person is added above every entity, as somebody may stand on it: with heads at 2, a
  // top at 5 makes 7. An empty room is still one person high. Sideways the plan alone counts.
  const float head = AvatarManager::MaxAvatarHeight();
  float top = origin.y + head;
  for (auto* entity : Entities()) top = std::max(top, entity->WorldBounds().Max().y + head);
  WorldBounds = Bounds::FromMinMax(origin, {origin.x + float(Layout->Size().x), top, origin.z + Depth()});
}

flatbuffers::Offset<Room2D::Wire> Room2D::SerializeForEditor(WireBuilder& builder) const {
  std::vector<flatbuffers::Offset<fbs::furniture::FurnitureEntity>> furniture;
  for (auto* piece : const_cast<Room2D*>(this)->Entities().OfType<Furniture>()) {
    // Projectiles are passing things and don't belong in a saved room.
    if (!piece->IsProjectile()) furniture.push_back(piece->Serialize(builder));
  }
  // All strings, vectors and inner tables must be finished before the RoomBuilder starts, since
  // FlatBuffers can't nest them in an open table.
  const auto info = _info->SerializeForEditor(builder);
  const auto layout = builder.Text(LayoutName);
  const auto all = builder->CreateVector(furniture);
  const auto backdrop =
      _backdrop ? _backdrop->Serialize(builder) : flatbuffers::Offset<fbs::furniture::FurnitureEntity>();
  fbs::room::iso::RoomBuilder room(builder);
  room.add_info(info);
  room.add_layout_name(layout);
  room.add_furniture(all);
  if (!backdrop.IsNull()) room.add_backdrop(backdrop);
  return room.Finish();
}

IPlayer* Room2D::LocalPlayer() const { return _localAvatar.Get(); }
void Room2D::SetLocalAvatar(Avatar2D& avatar) { _localAvatar = &avatar; }

std::vector<IPlayer*> Room2D::Players() const {
  const auto& entities = const_cast<Room2D*>(this)->Entities();
  // Collected again only when the count of changes differs from that of the last call. Callers get
  // a copy, so theirs stays as it is when people come or go.
  if (std::exchange(_playersAsOf, entities.Changes()) != entities.Changes()) _players = entities.OfType<IPlayer>();
  return _players;
}

// --- Pictures of furniture

namespace {

std::vector<FurnitureRenderer::Request> RequestsOf(std::span<Furniture* const> furniture, bool isDesigning) {
  std::vector<FurnitureRenderer::Request> requests;
  // Parts of all pieces go into one list, so that they can share atlases.
  for (auto* piece : furniture) std::ranges::move(piece->GetAtlasParts(isDesigning), std::back_inserter(requests));
  return requests;
}

}  // namespace

Task<> Room2D::BuildAtlasesAsync(std::vector<Furniture*> furniture) {
  // The plain pointers are good only until the wait; a piece that is disposed of meanwhile turns
  // into an empty handle and is skipped.
  const std::vector<Engine::Handle<Furniture>> pieces(furniture.begin(), furniture.end());
  co_await _pictures.BuildAtlasesAsync(RequestsOf(furniture, _isDesigning));
  for (auto& piece : pieces) {
    if (piece) piece->UpdateParts();
  }
}

// Everything is flat and faces the viewer, so to draw all of it from far to near is all that it takes. Floors, walls
// and what hangs on them come before all else, in an order of their own.
void Room2D::ArrangeFurniture() {
  struct Picture {
    const Furniture::Part* part;
    Engine::Node* owner;
    std::array<float, 3> place;  // drawn in this order
    // Settles ties in the order in which the pieces were met, so that equal places don't swap.
    size_t number;
  };
  std::vector<Picture> behind, standing;
  size_t number = 0;
  const Vector3 origin = Owner().Position();
  for (auto* furniture : Entities().OfType<Furniture>()) {
    const Vector3 position = furniture->Owner().Position() - origin;
    for (auto& part : furniture->Parts()) {
      if (!part.Renderer->IsActive()) continue;
      const bool isMirrored = IsMirrored(furniture->Direction());
      const Vector3 tile = part.Source->Position;
      // A mirrored piece has the x and z of its parts exchanged. A part at 1, 2 in a piece at 3, 4
      // lies at 4, 6, or at 5, 5 when mirrored.
      const float x = position.x + (isMirrored ? tile.z : tile.x), z = position.z + (isMirrored ? tile.x : tile.z);
      // The way along which things hide each other, in tiles: what stands higher on the same tile is nearer.
      const float far = x + z + (part.Source->IsTop ? 0.1f : 1) - 0.0016f * position.y;
      // At x = 3, z = 4 and height 0 a part is 8 far, or 7.1 as a top, so the top is drawn later
      // and lies over its base. The places hold the negative, because sorting puts the smallest
      // first.
      Picture picture{&part, &furniture->Owner(), {}, number++};
      // The first number keeps the groups behind apart: floors 0, walls 1, decor 2, doors 3.
      // Within a group the next numbers decide, and then the running number.
      switch (furniture->Layer()) {
        case RenderLayer::Floor: picture.place = {0, furniture->State()->Bounds.y, -far}; break;
        case RenderLayer::Wall: picture.place = {1, -far, 0}; break;
        case RenderLayer::WallDecor:
          picture.place = {furniture->Descriptor().FurnitureType == FurnitureType::Door ? 3.0f : 2.0f, 0, 0};
          break;
        case RenderLayer::Furniture:
          picture.place = {-far, x - z, 0};  // of those side by side the left one first
          // The jump to the next part keeps standing pictures out of the list below the switch.
          standing.push_back(picture);
          continue;
      }
      behind.push_back(picture);
    }
  }
  auto order = [](const Picture& picture) { return std::tuple(picture.place, picture.number); };
  std::ranges::sort(behind, {}, order);
  std::ranges::sort(standing, {}, order);
  for (size_t i = 0; i < behind.size(); ++i) {
    // With three pictures behind, the places are -4, -3 and -2, so -1 stays free.
    int place = int(i) - int(behind.size()) - 1;  // shadows come between them and the others
    const bool isGround = behind[i].place.front() < 2;
    // Floors and walls, whose first number is 0 or 1, are shifted by one common amount, which
    // keeps their order among themselves.
    if (isGround) place += BackPlanes::WallOrder;
    auto& renderer = *behind[i].part->Renderer;
    if (renderer.SortOrder() != place) renderer.SetSortOrder(place);
  }
  // Each of the others gets a depth of its own along the line of sight, a hair before the last: where two were equal,
  // rounding would decide anew in every frame which is drawn first.
  constexpr float hair = 5e-5f;
  const Vector3 forward = Camera()->Owner().Rotation() * Vector3{0, 0, 1};
  float last = std::numeric_limits<float>::infinity();
  for (auto& [part, owner, place, index] : standing) {
    // Measured from the part's own position, not from where the last arrangement pushed it, so the
    // shifts don't add up.
    const Vector3 corner = owner->ToWorld(part->Position) + part->Renderer->GetMesh()->Quad().front().position;
    const float depth = Dot(corner, forward);
    // Depths of 10, 10 and 9 become 10, 9.99995 and 9. One of 12 after a 10 is also pulled to
    // 9.99995: the sorted order wins over the true depth.
    last = std::min(depth, last - hair);
    // The shift goes along the line of sight, which an orthographic camera doesn't show.
    part->Renderer->Owner().SetLocalPosition(part->Position + forward * (last - depth));
    // All share one order, so that depth alone decides between them.
    if (part->Renderer->SortOrder() != 0) part->Renderer->SetSortOrder(0);
  }
}

void Room2D::OnLateUpdate() {
  Room::OnLateUpdate();
  // Without a camera there is no line of sight to sort along; the mark stays set until there is
  // one.
  if (!Camera()) return;
  // However often the furniture was marked in a frame, it is arranged once.
  if (std::exchange(_isFurnitureChanged, false)) ArrangeFurniture();
  FitPictureQuality(*this);
  if (_isDesigning && Engine::GraphicsDevice::Exists()) {  // what is selected shines
    static const Engine::PropertyId time("_Time");
    Engine::GraphicsDevice::Current().Globals().SetFloat(time, float(Engine::FrameLoop::Current().Time().now));
  }
}

void Room2D::Photograph(Furniture& piece) {
  if (AvatarCamera) AvatarCamera->LookAt = &piece.Owner();
  // Done at once instead of in the next late update, so that order and camera are right for a
  // picture taken straight away.
  ArrangeFurniture();
  UpdateVirtualCameras();
}

// --- What is behind the room

void Room2D::SetBackdrop(std::optional<FurnitureEntity> backdrop) {
  _backdrop = std::move(backdrop);
  RenderBackdrop();
}

// The backdrop is passed by value, as the coroutine may outlive what the caller holds.
Task<Ref<ImageAsset>> Room2D::LoadBackdrop(FurnitureEntity backdrop, bool isWide) {
  const auto descriptor = FindDescriptor<FurnitureDescriptor>(backdrop.DescriptorId);
  const auto* modifier = descriptor ? std::get_if<BackdropModifier>(&descriptor->Modifier) : nullptr;
  if (!modifier || !modifier->Colors.empty()) co_return nullptr;
  // A wide display without a picture of its own gets the upright one.
  const std::string url = isWide && !modifier->LandscapeUrl.empty() ? modifier->LandscapeUrl : modifier->PortraitUrl;
  co_return co_await ImageAsset::LoadAsync(url, {.resizeMode = ImageResizeMode::None, .cropArea = ImageCropArea::Full});
}

// Shows a plain colour when there is no backdrop, its colours at once if it has any, and otherwise
// its picture as soon as that is loaded. If the descriptor isn't known, what is shown already
// stays.
void Room2D::RenderBackdrop() {
  if (!_backdrop) {
    const auto* scenes = Scenes::Instance();
    return SkyboxHandler().SetBackgroundColor(scenes ? scenes->defaultSkyboxColor : Color::White());
  }
  const auto descriptor = FindDescriptor<FurnitureDescriptor>(_backdrop->DescriptorId);
  const auto* modifier = descriptor ? std::get_if<BackdropModifier>(&descriptor->Modifier) : nullptr;
  if (!modifier) return;
  if (!modifier->Colors.empty()) return SkyboxHandler().SetBackgroundColors(modifier->Colors);
  _backdropLoad = Async::Run([this, self = Engine::Handle(this), wanted = *_backdrop, isWide = _isWide]() -> Task<> {
    const auto picture = co_await LoadBackdrop(wanted, isWide);
    // While the picture was loading the room may have gone, another backdrop been chosen or the
    // display been turned; then a late picture must not cover the newer one.
    if (!picture || !self || _backdrop != wanted || _isWide != isWide || !Camera()) co_return;
    SkyboxHandler().SetBackgroundTexture(picture->Texture(), Camera()->Owner().Position());
    SkyboxHandler().SetBackgroundOverlay(0, 0, 0, 0, 0);
    SkyboxHandler().SetBackgroundZoomModifier(1);
    // The new background needs its parallax worked out for the present zoom.
    HandleCameraZoomed();
  });
}

void Room2D::OnRenderSizeChange(const Ref<Engine::RenderTexture>& picture) {
  Room::OnRenderSizeChange(picture);
  if (picture) UseBackdropFor({float(picture->Width()), float(picture->Height())});
}

void Room2D::UseBackdropFor(Vector2 display) {
  // A square display counts as upright.
  const bool isWide = display.x > display.y;
  // Called for every change of size, but renders again only when the shape has turned.
  if (std::exchange(_isWide, isWide) != isWide) RenderBackdrop();
}

void Room2D::SetIndicatorContainer(const Ref<Engine::VisualElement>& container) {
  if (auto* indicators = Module::TryGet<IIndicatorManager>()) indicators->SetContainer(*this, container);
}

std::unique_ptr<IGestureHandler> Room2D::CreateGestureHandler() { return std::make_unique<RoomGestureHandler>(*this); }

// People are as tall on every display; taller where a room would otherwise be lost in it, and smaller where it fits
// then, above all on upright telephones. What fits lies in the middle; of a larger room one sees where the user is.
void Room2D::FitInto(Vector2 display) {
  // Written this way round, the test also turns away sizes that aren't numbers.
  if (!AvatarCamera || !(display.x > 0 && display.y > 0)) return;
  UseBackdropFor(display);
  const auto& settings = AvatarCamera->Settings();
  // The angles come from the settings, not from the camera, which may still be on its way.
  const Quaternion rotation = Quaternion::Euler({settings.pitch, settings.yaw, 0});
  const Vector3 right = rotation * Vector3{1, 0, 0}, up = rotation * Vector3{0, 1, 0};
  // Flattens a point to where it is seen: how far right and how far up, in world units.
  auto see = [&](Vector3 point) { return Vector3{Dot(point, right), Dot(point, up), 0}; };
  const Vector3 middle = Owner().ToWorld(Vector3{float(Layout->Size().x), 0, Depth()} * 0.5f);
  const Vector3 start = _localAvatar ? _localAvatar->WorldBounds().center : middle, user = see(start);
  // Begins as a single point at the user, so that the user is inside even where there is neither
  // floor nor furniture.
  Bounds room{user, {}};
  for (auto* tile : Entities().OfType<Subfloor>()) {
    const Bounds floor = tile->WorldBounds();
    for (const float x : {floor.Min().x, floor.Max().x}) {
      for (const float z : {floor.Min().z, floor.Max().z}) room.Encapsulate(see({x, floor.center.y, z}));
    }
  }
  for (auto* piece : Entities().OfType<Furniture>()) {
    for (auto& part : piece->Parts()) {
      // Parts that aren't shown don't make the room larger.
      if (!part.Renderer->IsActive()) continue;
      const Vector3 place = piece->Owner().ToWorld(part.Position);
      for (auto& corner : part.Renderer->GetMesh()->Quad()) room.Encapsulate(see(place + corner.position));
    }
  }
  constexpr float usualHeight = 844, smallest = 0.65f, filledHeight = 0.9f;
  const float largest = display.x < display.y ? 1.65f : 1.27f;
  // The zoom is how much height is seen. With a setting of 10, a display 844 high shows 10 units
  // and one of 1688 shows 20, so a person takes up as many points on both.
  const float usual = settings.zoom * display.y / usualHeight, ratio = display.x / display.y;
  // The zoom that shows all of the room. One 8 high and 12 wide needs 8.9 for its height, but 24
  // for its width on a display half as wide as high.
  const float whole = std::max(room.Size().y / filledHeight, room.Size().x / ratio);
  const float nearest = smallest * std::min(usual, settings.zoom);  // on tall displays a room fills as much of them
  // On an upright display with a usual zoom of 10, a room that needs 24 is beyond 16.5 and is seen
  // in part at 10; one that needs 14 gets 14; one that needs 5 gets 6.5 and no closer.
  const float zoom = whole > usual * largest ? usual : std::max(whole, nearest);
  auto wayOf = [&](float Vector3::*axis, float filled) {  // from the user to what is in the middle of the view
    // Nothing is left over when the room fits, and the view goes to its middle. A room from 0 to
    // 30 seen through 10 lets the middle of the view go from 5 to 25, so for a user at 2 it moves
    // by 3.
    const float beyond = std::max(room.extents.*axis - filled / 2, 0.0f), center = room.center.*axis;
    return std::clamp(user.*axis, center - beyond, center + beyond) - user.*axis;
  };
  const Vector3 away = Normalized(Vector3{up.x, 0, up.z});  // over the floor
  // A step over the floor is seen foreshortened, so the way up the display is divided by how much
  // of it shows. With the template's pitch one unit up takes about 2.1 on the floor.
  const Vector3 way =
      right * wayOf(&Vector3::x, zoom * ratio) + away * (wayOf(&Vector3::y, zoom * filledHeight) / Dot(away, up));
  Tween::Stop(*AvatarCamera, 0, false);  // it may still come closer, as the last display wanted it
  AvatarCamera->Center(start + way, zoom, 0);
  LeaveFree(Covered(), 0);
  HandleCameraZoomed();
}

void Room2D::HandleCameraZoomed() {
  const auto* scenes = Scenes::Instance();
  // A camera that clears to a plain colour, as that of a preview does, has no sky to shift.
  if (!Camera() || !scenes || Camera()->settings.clear != Engine::CameraClear::Sky) return;
  const auto [from, to] = scenes->backdropParallaxModCameraRange;
  const float size = Camera()->settings.orthographicSize;
  // Runs from 1 at one end of the range to 0 at the other: between 4 and 20, a size of 8 gives
  // 0.75. A range without length gives 0 instead of a division by zero.
  SkyboxHandler().SetBackgroundParallaxModifier(from == to ? 0 : std::clamp((size - to) / (from - to), 0.0f, 1.0f));
}

// --- The template

DATA_CLASS(Room2DTemplate)

Room2DTemplate::Room2DTemplate() {
  // From there a tile looks twice as wide as high, as furniture is drawn.
  const float pitch = std::asin(91 / 192.0f) / DegreesToRadians;
  // A square tile turned by 45 degrees looks as high as the sine of the pitch times its width.
  // With 91 / 192, or about 28.3 degrees, it is 91 high where it is 192 wide.
  avatarCamera = {.blendTime = 0.5f, .zoom = 10, .pitch = pitch, .yaw = 45, .zoomMin = 4, .zoomMax = 20};
  focusCamera = avatarCamera;
  focusCamera.priority = -1;
}

void Room2DTemplate::ReadFields(Engine::DataReader& fields) {
  VirtualSceneTemplate::ReadFields(fields);
  FIELDS(avatarCamera, focusCamera, navigation, isPreview);
}

// Makes the nodes and components that the room refers to by plain pointers. They sit on the room's
// own node or below it, and must all be there before set-up uses them.
void Room2DTemplate::Build(Engine::Node& node) const {
  auto& room = node.Add<Room2D>(settings);
  auto& camera = node.AddChild("Camera").Add<Engine::SceneCamera>();
  camera.settings = {.orthographic = true, .near = -100, .far = 200};  // half of the room lies behind it
  if (isPreview) {
    // The ground stays transparent and one layer alone is drawn, so a picture holds just what was
    // put on that layer.
    camera.settings.clear = Engine::CameraClear::Color;
    camera.settings.background = Color::Clear();
    camera.settings.layers = 1u << Room::PreviewLayer;
  }
  room.SetCamera(&camera);
  room._subfloorTransform = &node.AddChild("Floor");
  room._furnitureTransform = &node.AddChild("Furniture");
  room._characterTransform = &node.AddChild("Characters");
  room._navGrid = &node.Add<NavGrid>(navigation);
  room.AvatarCamera = &node.AddChild("AvatarCamera").Add<VirtualCamera>(avatarCamera);
  room.FocusCamera = &node.AddChild("FocusCamera").Add<VirtualCamera>(focusCamera);
  // Comes last, as both virtual cameras must exist before one is chosen.
  room.UseAvatarCamera();
}

}  // namespace Vaziza::VirtualWorld
