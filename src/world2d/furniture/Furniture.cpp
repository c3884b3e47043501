/*
 * Builds a piece of furniture from a loaded asset and a placement, shows its present state as one
 * mesh per part, and reads and writes its wire form. SetUp stores room and asset first, since all
 * later steps read them, and then picks a state; collision boxes, parts and anchors follow from
 * that state. UpdateParts makes the meshes from the room's pictures and camera, and both a new
 * state and MoveTo run it again. UpdateProperties belongs after SetUp: it sets signs and modifiers
 * on the finished piece and restarts its motion.
 */
#include "world2d/furniture/Furniture.h"

#include "avatar/IsoDirections.h"
#include "commands/DeepLinkBuilder.h"
#include "core/Constants.h"
#include "core/SpellId.h"
#include "core/signals/RoomSignals.h"
#include "device/FeatureManager.h"
#include "engine/EngineLog.h"
#include "engine/MissingArgument.h"
#include "engine/scene/Collider.h"
#include "engine/scene/Renderer.h"
#include "engine/scene/SceneCamera.h"
#include "net/WireBuilder.h"
#include "rooms/WireConversions.h"
#include "social/User.h"
#include "world/IIndicatorManager.h"
#include "world/IPlayer.h"
#include "world2d/Anchor2D.h"
#include "world2d/Room2D.h"
#include "world2d/furniture/FurnitureManager.h"
#include "world2d/furniture/IsoMeshBuilder.h"

namespace Vaziza::VirtualWorld {

// --- How it comes into a room

Furniture& Furniture::Instantiate(Room2D& room, const FurnitureDescriptor& descriptor, const Placement& placement) {
  auto asset = FurnitureAsset::TryGet(descriptor);
  if (!asset) throw AssetNotFoundException(AssetType::Furniture, descriptor.Id);
  auto& furniture = Entity::Instantiate<Furniture>(room.FurnitureTransform(), placement.Id, placement.OwnerId);
  furniture.SetUp(room, std::move(asset), placement);
  return furniture;
}

Furniture& Furniture::Instantiate(Room2D& room, const fbs::furniture::FurnitureEntity& entity,
                                  const FurnitureDescriptor& descriptor) {
  // The position goes through two conversions, from the server's coordinates to the room's and
  // from there to the world's, as a Placement holds world positions.
  Placement placement{.Id = ObjectId::FromText(entity.id()->string_view()),
                      .WorldPosition = room.Owner().ToWorld(room.ServerToClient(entity.position())),
                      .IsAccountBound = entity.account_bound(),
                      .OwnerId = flatbuffers::GetString(entity.owner_id())};
  // Without a render state the placement keeps its own defaults: the default state, facing
  // FrontRight.
  if (auto* state = entity.render_state()) {
    placement.State = flatbuffers::GetString(state->state());
    placement.Direction = state->iso_direction();
  }
  auto& furniture = Instantiate(room, descriptor, placement);
  furniture.UpdateProperties(&entity);
  return furniture;
}

Task<Engine::Handle<Furniture>> Furniture::InstantiateAsync(Engine::Handle<Room2D> room,
                                                            Ref<const FurnitureDescriptor> descriptor,
                                                            Placement placement) {
  try {
    const auto asset = co_await FurnitureAsset::LoadAsync(descriptor);  // kept until the piece has it
    // The room can go away while the asset loads, so the handle is tested again after the wait.
    if (!room) throw AsyncCancelException();
    auto& furniture = Instantiate(*room, *descriptor, placement);
    furniture.UpdateProperties();
    co_return Engine::Handle(&furniture);
  } catch (const OperationCancelled&) {
    // Cancelling passes through unchanged. Any other failure is logged and wrapped, with its cause
    // kept inside.
    throw;
  } catch (...) {
    Engine::LogWarning("Failed to load furniture asset " + descriptor->Id);
    throw AssetLoadException(AssetType::Furniture, descriptor->Id, std::current_exception());
  }
}

void Furniture::SetUp(Room2D& room, Ref<FurnitureAsset> asset, const Placement& placement) {
  _room2D = &room;
  _asset = std::move(asset);
  _isAccountBound = placement.IsAccountBound;
  _originPosition = placement.WorldPosition;
  Owner().SetPosition(placement.WorldPosition);
  // The trigger has to exist before SetState below, which gives it its size and switches it on or
  // off.
  if (!Descriptor().Action.Collision.empty() && !_asset->States.empty()) {
    auto& trigger = Owner().AddChild("Collision").Add<Engine::BoxCollider>();
    trigger.onEntered = [this](Engine::Collider& body) {
      auto* player = body.Owner().GetAbove<IPlayer>();
      if (player && player->IsLocal()) Signal::Dispatch(Signals::AvatarCollisionEvent{this});
    };
    _collisionAction = &trigger;
  }
  // RaycastMesh looks for this handler, too: a piece that has it can be hit before its pictures
  // are there.
  if (!_asset->Anchors.empty()) Owner().GetOrAdd<AnchorTapHandler>();
  // Sets LocalBounds, which the test for flatness below reads.
  SetState(placement.State, placement.Direction);
  const float threshold = FurnitureManager::FlatFurnitureThreshold();
  if (Layer() == RenderLayer::Furniture && LocalBounds.Size().y < threshold) {
    // The lift is the whole threshold, not what the piece lacks to reach it. MoveTo then applies
    // it and brings parts and anchors along, while the origin stays without it.
    _lift = threshold;
    MoveTo(placement.WorldPosition);
  }
}

bool Furniture::IsOwner(const User* user) const { return user && user->Id == OwnerId(); }

void Furniture::OnDispose() {
  StopMovePattern();
  // The list is emptied before the first one is disposed of, so nothing that happens meanwhile can
  // change what the loop goes through.
  for (auto& projectile : std::exchange(_projectiles, {})) {
    if (projectile) projectile->Dispose();
  }
  if (_room2D) GetRoom().MarkFurnitureChanged();
}

// --- How it looks

void Furniture::SetState(std::string_view name, IsoDirection direction) {
  direction = KnownDirection(direction);
  // Tries the name in this direction, then the default state in the same direction; it never turns
  // to another side to find a match. If both are missing, the piece keeps the state it had and
  // only a warning is logged.
  auto state = name.empty() ? nullptr : _asset->GetState(name, direction);
  if (!state) state = _asset->GetState(FurnitureState::Default, direction);
  if (state) return SetState(std::move(state));
  const auto side = EnumNameIsoDirection(direction);
  Engine::LogWarning(fmt::format("Furniture `{}` does not contain a state for `{}` / `{}` nor a default / {} state",
                                 Descriptor().Id, name, side, side));
}

void Furniture::SetDirection(IsoDirection direction) { SetState(_state ? _state->Name : std::string(), direction); }

void Furniture::SetState(Ref<const FurnitureState> state) {
  if (!state) throw Engine::MissingArgument("state");
  // States are compared by identity. Setting the present one again costs nothing, but it also
  // refreshes nothing: for that, UpdateParts has to be called.
  if (state == _state) return;
  _state = std::move(state);
  const Vector3 bounds = _state->Bounds;
  if (_collisionAction) {
    // The trigger is narrower than the piece, so that brushing its edge doesn't count. A width of
    // 1 leaves 0.6, from 0.2 to 0.8; widths up to 0.4 leave 0. Low pieces still get a height of
    // 0.5, enough for a body to enter.
    constexpr float padding = 0.2f, minHeight = 0.5f;
    _collisionAction->Owner().SetActive(_state->IsActive);
    const float height = std::max(bounds.y, minHeight);
    const Vector3 size{std::max(bounds.x - 2 * padding, 0.0f), height, std::max(bounds.z - 2 * padding, 0.0f)};
    _collisionAction->SetBox({{bounds.x / 2, height / 2, bounds.z / 2}, size * 0.5f});
  }
  // A floor has no height in LocalBounds, while the collider in the next line keeps the full
  // bounds of the state.
  LocalBounds = Bounds::FromMinMax({}, {bounds.x, IsFloor() ? 0 : bounds.y, bounds.z});
  Owner().GetOrAdd<Engine::BoxCollider>().SetBox(Bounds::FromMinMax({}, bounds));
  ShowState();
  UpdateAnchors();
}

void Furniture::ShowState() {
  // Nodes are used again: some pieces change several times a second.
  while (_parts.size() < _state->Parts.size()) {
    auto& node = Owner().AddChild("Part");
    auto& renderer = node.Add<Engine::MeshRenderer>();
    _parts.push_back({.Renderer = &renderer, .Collider = &node.Add<Engine::MeshCollider>()});
  }
  _height = 0;
  // Goes through all nodes, even those the state has no part for. These lose their source, by
  // which UpdateParts knows to switch them off.
  for (size_t i = 0; i < _parts.size(); ++i) {
    auto& part = _parts[i];
    part.Source = i < _state->Parts.size() ? _state->Parts[i] : nullptr;
    if (!part.Source || part.Source->IsTop) continue;  // those count from the nearest tile
    // The share of the picture given by its pivot, in world units. A picture 200 pixels high with
    // pivot 0.75 and scale 1 counts as 150 pixels; the highest part decides.
    const float pixels = part.Source->AtlasRect.height * part.Source->AtlasPivot.y * part.Source->Scale;
    _height = std::max(_height, pixels * Constants::PixelToWorldUnits);
  }
  // Passes the value of Entity, without _height, because the override in this class adds _height
  // whenever it is asked.
  SetIndicatorHeight(Entity::IndicatorHeight());  // signs over it go along
  UpdateParts();
}

Vector3 Furniture::GetPartPosition(const FurniturePart& part, const IsoMeshBuilder& view) const {
  const float height = Owner().Position().y - GetRoom().Owner().Position().y;
  // A mirrored piece has its two floor axes exchanged: a part at x 2, z 1 goes to x 1, z 2.
  const Vector3 tile = IsMirrored(_state->Direction) ? Vector3{part.Position.z, 0, part.Position.x} : part.Position;
  // The node hangs below the piece and so is already raised by its height. That is taken off at
  // the end, and the view's own offsets for this height stand in for it.
  return tile + view.CalculateIsoHeightOffset(height) - view.CalculateHeightDepthOffset(height) - Vector3{0, height, 0};
}

void Furniture::UpdateParts() {
  auto* camera = GetRoom().Camera();
  // Without a camera there is no view to build meshes for. The parts stay as they are until a
  // later call.
  if (!_state || !camera) return;
  const Quaternion rotation = camera->Owner().Rotation();
  const IsoMeshBuilder view(rotation);
  const Vector3 right = rotation * Vector3{1, 0, 0}, up = rotation * Vector3{0, 1, 0};
  const auto& pictures = GetRoom().Pictures();
  std::optional<Bounds> seen;
  for (auto& part : _parts) {
    auto& node = part.Renderer->Owner();
    // A picture that isn't in the room's atlas yet hides its part. It appears with the first call
    // after the picture has arrived.
    const auto* place = part.Source ? pictures.Find(*part.Source) : nullptr;
    node.SetActive(place != nullptr);
    if (!place) continue;
    auto mesh = view.CreateIso2DMesh({.atlasRect = ToRect(place->Rect),
                                      .pivot = part.Source->AtlasPivot,
                                      .scale = part.Source->Scale,
                                      .isMirrored = IsMirrored(_state->Direction),
                                      .isTop = part.Source->IsTop,
                                      .extrusionPixels = IsFloor() ? FurnitureManager::FloorExtrusionPixels() : 0},
                                     pictures.GetAtlasSize(*place));
    part.Position = GetPartPosition(*part.Source, view);
    node.SetLocalPosition(part.Position);
    for (auto& corner : mesh->Quad()) {
      const Vector3 point = part.Position + corner.position;
      const Vector3 flat{Dot(point, right), Dot(point, up), 0};
      // The first corner starts the bounds. Starting from an empty box at zero would draw the
      // origin in, even where no picture covers it.
      if (!seen) seen = Bounds{flat, {}};
      seen->Encapsulate(flat);
    }
    part.Renderer->SetMesh(mesh);
    part.Renderer->SetMaterial(pictures.GetMaterial(*part.Source, _isSelected));
    // Renderer and collider share one mesh, so a hit's texture coordinates fit the picture that is
    // seen. It is moved here because this is its last use.
    part.Collider->SetMesh(std::move(mesh));
  }
  _renderBounds = seen.value_or(Bounds());
  GetRoom().MarkFurnitureChanged();
}

// Takes the position without the lift and adds that itself; callers must not include it. Parts are
// built anew because their offsets depend on the height, and anchors because they are placed in
// world coordinates.
void Furniture::MoveTo(Vector3 worldPosition) {
  _originPosition = worldPosition;
  Owner().SetPosition(worldPosition + Vector3{0, _lift, 0});
  UpdateParts();
  UpdateAnchors();
}

Bounds Furniture::RenderBounds() const { return {Owner().Position() + _renderBounds.center, _renderBounds.extents}; }

bool Furniture::RaycastMesh(const Ray& ray, bool detailed) {
  bool isTested = false;
  for (auto& part : _parts) {
    if (!part.Source || !part.Renderer->Owner().IsActive()) continue;
    // Parts without a hit mask are left out and don't count as tested.
    const auto mask = GetRoom().Pictures().GetHitMask(*part.Source);
    if (!mask) continue;
    isTested = true;
    const auto hit = part.Collider->Raycast(ray, Room::HitTestLength);
    // Unless `detailed` is set, the mesh alone decides. With it, a ray through a transparent spot
    // of one part may still hit another.
    if (hit && (!detailed || mask->IsHit(hit->uv))) return true;
  }
  if (isTested) return false;
  // Reached only if no part could be tested, for example before the pictures are there. The ray
  // itself isn't looked at then: the piece counts as hit while designing, if one can walk on it,
  // or if it has places for people.
  return GetRoom().IsDesigning() || IsWalkable() || Owner().Get<AnchorTapHandler>();
}

void Furniture::SetSelected(bool selected) {
  if (selected == std::exchange(_isSelected, selected)) return;
  static const Engine::PropertyId startTime("_StartTime");
  for (auto& part : _parts) {
    auto material = part.Source ? GetRoom().Pictures().GetMaterial(*part.Source, selected) : nullptr;
    if (!material) continue;
    // Set only when the selection changes, so later updates of the parts don't begin the effect
    // again.
    if (selected) material->SetFloat(startTime, float(Engine::FrameLoop::Current().Time().now));
    part.Renderer->SetMaterial(std::move(material));
  }
}

void Furniture::SetSelectedColor(Color color) {
  // An unselected piece shows its ordinary material, which must not take on the colour of the
  // selection.
  if (!_isSelected) return;
  for (auto& part : _parts) {
    if (auto& material = part.Renderer->GetMaterial()) material->SetMainColor(color);
  }
}

std::vector<FurnitureRenderer::Request> Furniture::GetAtlasParts(bool isDesigning) const {
  std::vector<FurnitureRenderer::Request> requests;
  auto add = [&](const Ref<FurnitureAsset>& asset, const FurnitureState& state) {
    for (auto& part : state.Parts) requests.push_back({asset, part});
  };
  if (IsProjectile() || !_state) return requests;
  const bool changesState = Descriptor().MovePattern == MovePattern::CycleStates || Descriptor().HasUseAction();
  const bool isRecoloured = isDesigning && CanBeDesigned(fbs::furniture::FurnitureDesignAction::ChangeState);
  for (auto& state : _asset->States) {
    // With two states in four directions, a piece at rest needs one of the eight. If it changes by
    // itself or by use, it needs both states in its present direction; while designing, the
    // present state in all four, so that it can be turned. All eight are needed if the designer
    // may change its state.
    const bool isNeeded = state == _state || isRecoloured ||
                          (isDesigning ? state->Name == _state->Name
                                       : changesState && state->Direction == _state->Direction);
    if (isNeeded) add(_asset, *state);
  }
  // The child asset is asked for in all its states and directions, but not while designing.
  if (!isDesigning && _asset->ChildAsset) {
    for (auto& state : _asset->ChildAsset->States) add(_asset->ChildAsset, *state);
  }
  return requests;
}

// --- Places for people

void Furniture::UpdateAnchors() {
  auto* camera = GetRoom().Camera();
  if (_asset->Anchors.empty() || !camera) return;
  const Vector3 up = camera->Owner().Rotation() * Vector3{0, 1, 0};
  // All are switched off first; the loop below switches on those of the present state. Anchors are
  // kept and bound anew instead of being created at each change.
  for (auto& anchor : _anchors) {
    if (anchor) anchor->Owner().SetActive(false);
  }
  for (auto& definition : _asset->Anchors) {
    if (definition.State != _state) continue;
    const auto index = size_t(definition.Index);
    // Indexes may leave gaps: if the first one needed is 2, the list grows to three and the first
    // two stay empty. Loops over it have to test each handle.
    if (index >= _anchors.size()) _anchors.resize(index + 1);
    if (!_anchors[index])
      _anchors[index] = &Entity::Instantiate<Anchor2D>(Owner(), {}, {}, fmt::format("anchor_{}", index));
    auto& anchor = *_anchors[index];
    anchor.Bind(definition);
    const Vector3 position = definition.Position;
    // The height of an anchor goes along the camera's up axis, not the world's, to match the
    // picture. Only x and z lie on the floor.
    anchor.Owner().SetPosition(Owner().Position() + Vector3{position.x, 0, position.z} + up * position.y);
    anchor.Owner().SetRotation(ToRotation(definition.AvatarDirection));
    anchor.Owner().SetActive(true);
  }
}

// --- What servers say of it

void Furniture::UpdateProperties(const fbs::furniture::FurnitureEntity* entity) {
  // Motion and projectiles of the former properties end before new ones are read;
  // InitializeMovePattern begins afresh at the end.
  StopMovePattern();
  for (auto& projectile : std::exchange(_projectiles, {})) {
    if (projectile) projectile->Dispose();
  }
  _nextProjectile = 0;
  Guarded([&] { AddIndicator(entity); });
  _animationDurationMultiplier = 10;
  if (auto* modifiers = entity ? entity->modifiers() : nullptr) {
    AddModifiers(*modifiers);
    // Speed 3 gives 8 and speed 10 gives 1, where it stays for anything higher. Without modifiers
    // it is 10, as with speed 1.
    _animationDurationMultiplier = float(std::max(11 - Speed, 1));  // a faster one would change in every frame
  }
  InitializeMovePattern();
}

void Furniture::AddModifiers(const fbs::furniture::FurnitureModifiers& modifiers) {
  // Only both ids together make a destination; with one missing, the present one stays.
  if (modifiers.teleport_room_id() && modifiers.teleport_entity_id()) {
    _teleport = {modifiers.teleport_room_id()->str(), modifiers.teleport_entity_id()->str()};
  }
  Cadence = modifiers.cadence();
  Speed = modifiers.speed();
}

void Furniture::AddIndicator(const fbs::furniture::FurnitureEntity* entity) {
  auto* indicators = Module::TryGet<IIndicatorManager>();
  if (!indicators) return;
  const auto& local = User::Local();
  const bool isOwned = IsOwner(local.get());
  const auto* indicator = entity ? entity->indicator() : nullptr;
  // An indicator sent with the entity goes before those that follow from the kind of furniture,
  // and returns even if its content is of neither type here. Without a local user, only the kind
  // counts.
  if (indicator && local) {
    if (auto* grab = indicator->content_as_UserGrabIndicator()) {
      const auto* modifiers = entity->modifiers();
      const auto* id = modifiers ? modifiers->user_grab_id() : nullptr;
      indicators->SetUserGrabIndicator(*this, {flatbuffers::GetString(id), grab->can_claim(), grab->can_spin(),
                                               isOwned, grab->is_enabled()});
    } else if (auto* action = indicator->content_as_ActionIndicator()) {
      std::string link = flatbuffers::GetString(action->link());
      if (link.contains("featured-grabs")) link = DeepLinkBuilder::BuildFeaturedGrabsLink();
      indicators->SetActionIndicator(*this, flatbuffers::GetString(action->icon()), link);
    }
    return;
  }
  // Only the owner gets the sign for setting it up.
  if (Descriptor().FurnitureType == FurnitureType::UserGrab && isOwned) {
    indicators->SetSetupIndicator(*this);
  } else if (Descriptor().FurnitureType == FurnitureType::Door) {
    auto* features = FeatureManager::Instance();
    if (features && features->IsEnabled(FeatureManager::Feature::LeaveRoomIndicatorsFeature)) {
      indicators->SetLeaveIndicator(*this);
    }
  } else if (Descriptor().FurnitureType == FurnitureType::Tipjar) {
    indicators->SetTipJarIndicator(*this);
  }
}

Vector3 Furniture::ServerPosition() const {
  const bool isMoving = Descriptor().MovePattern == MovePattern::BackAndForth;
  // What moves back and forth is reported where it was put, not where it is at this moment. For
  // all others the lift is taken off again: it exists only in this scene, and sending it would
  // raise the piece with each save and load.
  const Vector3 position = isMoving ? _originPosition : Owner().Position() - Vector3{0, _lift, 0};
  return GetRoom().ClientToServer(position - GetRoom().Owner().Position());
}

// Strings and inner tables are finished before the table that refers to them, as FlatBuffers
// doesn't allow nesting them while one is being built. A deleted piece goes out without position
// and state; its id and descriptor remain.
flatbuffers::Offset<fbs::furniture::FurnitureEntity> Furniture::Serialize(WireBuilder& builder) const {
  const bool isThere = DesignerState != FurnitureDesignerState::Deleted;
  const auto where = isThere ? ToVec3(ServerPosition(), builder) : flatbuffers::Offset<fbs::geometry::Vec3>();
  const auto id = builder.Text(SpellId(Id())), descriptor = builder.Text(Descriptor().Id);
  flatbuffers::Offset<fbs::entity::RenderState> state;
  if (isThere && _state) {
    state = fbs::entity::CreateRenderState(builder, builder.Text(_state->Name), _state->Direction);
  }
  const auto owner = builder.Text(OwnerId()), ownerName = builder.Text("");
  flatbuffers::Offset<flatbuffers::String> teleportRoom, teleportEntity;
  if (_teleport) {
    teleportRoom = builder.Text(_teleport->RoomId);
    teleportEntity = builder.Text(_teleport->EntityId);
  }
  const auto modifiers =
      fbs::furniture::CreateFurnitureModifiers(builder, teleportRoom, teleportEntity, Speed, Cadence);
  return fbs::furniture::CreateFurnitureEntity(builder, id, descriptor, 0, where, state, owner, ownerName,
                                               DesignerState == FurnitureDesignerState::Added, 0, modifiers,
                                               _isAccountBound);
}

}  // namespace Vaziza::VirtualWorld
