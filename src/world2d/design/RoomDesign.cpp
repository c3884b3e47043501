/*
 * Lets a user rearrange a copy of a room and sends what differs to the servers. OpenAsync builds
 * the copy and replays what was saved by others meanwhile; edits then become Commands in _history,
 * which Undo and Redo step through. Whether and where a piece may stand is worked out by BoxOf,
 * Fits and FindPlace, with _grid holding the boxes of active pieces that don't hang on walls. A
 * piece therefore leaves the grid before its box changes and returns after. SaveAsync and
 * FollowAsync both compare a piece's group index with _savedGroupIndex to tell unsaved pieces from
 * the rest.
 */
#include "world2d/design/RoomDesign.h"

#include "content/ShippedPictures.h"
#include "core/Async.h"
#include "core/Log.h"
#include "core/SpellId.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "items/AskServer.h"
#include "items/GameItem.h"
#include "items/IDescriptors.h"
#include "items/InventoryManager.h"
#include "items/InventorySignals.h"
#include "items/Item.h"
#include "items/Spending.h"
#include "net/Envelope.h"
#include "net/WireRead.h"
#include "rooms/RoomInfo.h"
#include "social/User.h"
#include "world2d/BackPlanes.h"

namespace Vaziza::VirtualWorld {

namespace service = fbs::networking::socket::room::iso;
using fbs::furniture::FurnitureDesignAction;
using flatbuffers::GetString;

namespace {

constexpr float HeightStep = 0.25f;

bool IsUp(Vector3 normal) { return normal.y > 0.999f; }
float HeightOf(const Furniture& floor) { return floor.State() ? floor.State()->Bounds.y : 0; }  // rugs lie on tiles
float StepDown(float height) { return std::floor(height / HeightStep + 0.001f) * HeightStep; }

// What has no back of its own looks the same when it is turned away.
bool LookAlike(const FurnitureState& one, const FurnitureState& other) {
  using enum IsoDirection;
  const auto isMirrored = [](IsoDirection side) { return side == FrontLeft || side == BackRight; };
  // Parts are compared by what they draw and where, not by pointer. A change of mirroring counts
  // as a visible difference even if the parts are equal.
  return isMirrored(one.Direction) == isMirrored(other.Direction) &&
         std::ranges::equal(one.Parts, other.Parts, [](auto& part, auto& same) {
           return part->AtlasRect == same->AtlasRect && part->Position == same->Position;
         });
}

// The user's own pieces go back to the inventory when they are taken down; those of others are not the user's business.
void MoveToInventory(const Furniture& piece, bool isAdded) {
  auto* inventory = InventoryManager::Instance();
  if (!inventory || !piece.IsOwner(User::Local().get())) return;
  const auto item = GameItem::Of(piece.Asset()->Descriptor, {.IsAccountBound = piece.IsAccountBound()});
  isAdded ? inventory->AddItem(*item) : inventory->RemoveItem(*item);
}

}  // namespace

// One change. Pieces remember the group of their last one: those of another group than the last save have to be saved.
class RoomDesign::Command final : public Design::UndoCommand {
 public:
  Command(std::function<void(bool isUndo)> change, Furniture* piece, bool isDestructive)
      : Piece(piece), IsDestructive(isDestructive), _change(std::move(change)),
        _previousGroupIndex(piece ? piece->ModifiedGroupIndex : 0) {}

  const Engine::Handle<Furniture> Piece;  // none: it is about the room
  const bool IsDestructive;

 private:
  void Apply() override {
    // Undoing gives the piece back its older group index. If a piece went from group 2 to 5 and 5
    // was saved, undoing makes it 2 again, which differs from the saved 5, so the next save sends
    // it.
    if (Piece) Piece->ModifiedGroupIndex = IsUndo() ? _previousGroupIndex : GroupIndex();
    _change(IsUndo());
  }

  const std::function<void(bool isUndo)> _change;
  const int _previousGroupIndex;
};

// --- The copy

Task<std::unique_ptr<RoomDesign>> RoomDesign::OpenAsync(Engine::Handle<Room2D> original) {
  // Events that arrive while the copy is being built would be missing from it, as it is made from
  // the state serialized below. They are collected from before that point and replayed once the
  // design exists.
  std::vector<Received<Room2D::ChangedEvent>> meanwhile;
  const auto hearing = Signal::AddListener<ServerMessage<Room2D::ChangedEvent>>(
      [&](auto& message) { meanwhile.push_back(message.Content); });
  WireBuilder builder;
  const auto table = original->SerializeForEditor(builder);
  const auto bytes = std::move(builder).Finish(table);
  const auto prefab = Engine::DataAsset::Load<VirtualSceneTemplate>("scenes/Room");
  const auto room = co_await Room2D::InstantiateAsync(ReadBuffer<Room2D::Wire>(bytes), prefab, true);
  Ref<Engine::Texture> grid;
  try {
    grid = co_await ShippedPictures::FindAsync("DesignGrid");
    // It would stand before nothing until then. The picture is mostly there: the original has it.
    constexpr double patience = 1;
    // The wait ends after a second even if the backdrop is still loading, so a slow picture delays
    // the editor but doesn't keep it from opening.
    const double limit = Clock::Current().Seconds() + patience;
    while (room && room->IsBackdropLoading() && Clock::Current().Seconds() < limit) co_await Async::Yield();
    // Either room can go away during the waits above, and the code below uses both.
    if (!room || !original) throw AsyncCancelException();
  } catch (...) {
    // Until a design owns the copy, nobody else disposes it, so a failed picture or a cancellation
    // has to do it here.
    if (room) room->Dispose();
    throw;
  }
  grid->SetWrap(Engine::TextureWrap::Repeat);
  auto material = std::make_shared<Engine::Material>("Sprite");
  material->SetMainTexture(grid);
  float wallsEnd = 0;
  for (auto* piece : room->Entities().OfType<Furniture>()) {
    if (piece->Layer() != RenderLayer::Wall || !piece->State()) continue;
    // The highest top edge of the wall panels, in the room's own coordinates: a panel that starts
    // at 2 and is 1 high gives 3. Without panels it stays 0.
    wallsEnd = std::max(wallsEnd, room->Owner().ToLocal(piece->OriginPosition()).y + piece->State()->Bounds.y);
  }
  auto& planes = room->Owner().AddChild("BackPlanes").Add<BackPlanes>(std::move(material));
  planes.Create(*room->Layout, Room2D::MaxHeight, wallsEnd);
  room->Info()->Owner = original->Info()->Owner;
  room->MarkLoaded();
  std::unique_ptr<RoomDesign> design(new RoomDesign(original, room));
  for (auto& event : meanwhile) design->Follow(event);
  co_return design;
}

RoomDesign::RoomDesign(Engine::Handle<Room2D> original, Engine::Handle<Room2D> room)
    : _roomId(original->Id()), _room(room),
      _grid(Bounds::FromMinMax({}, {float(room->Layout->Size().x), Room2D::MaxHeight, float(room->Layout->Size().y)})),
      _savedBackdrop(room->Backdrop()) {
  // Fills the grid with what the copy starts out with. Later changes keep it in step through Place
  // and TakeOut.
  for (auto* piece : _room->Entities().OfType<Furniture>()) Place(*piece);
  // The servers don't know yet what has been put up or taken down here.
  _listening = Signal::AddListener<Signals::InventoryUpdated>([this](auto& update) {
    if (update.Initial) ExchangeUnsaved(true);
  });
  _hearing = Signal::AddListener<ServerMessage<Room2D::ChangedEvent>>([this](auto& message) { Follow(message.Content); });
}

RoomDesign::~RoomDesign() {
  // The order matters. Callbacks and listeners go first, so that nothing calls into a design that
  // is half gone or exchanges the inventory again. ExchangeUnsaved goes through the pieces of the
  // room and has to come before the room is disposed.
  OnChanged = nullptr;
  OnOthersChanged = nullptr;
  _history.Clear();
  _listening.Close();
  _hearing.Close();
  _following.Cancel();
  ExchangeUnsaved(false);
  if (_isUnsure) ReloadInventory();
  if (_room) _room->Dispose();
}

// With the inventory: what was put up is not there, what was taken down is; or the other way round.
void RoomDesign::ExchangeUnsaved(bool isInUse) {
  if (!_room) return;
  for (auto* piece : _room->Entities().OfType<Furniture>()) {
    if (piece->DesignerState == FurnitureDesignerState::Deleted) MoveToInventory(*piece, isInUse);
    if (piece->DesignerState == FurnitureDesignerState::Added) MoveToInventory(*piece, !isInUse);
  }
}

// --- What others save

void RoomDesign::Follow(Received<Room2D::ChangedEvent> event) {
  (void)_following.InTurn("room", [this, event, own = _beingSaved] { return FollowAsync(event, own); });
}

Task<> RoomDesign::FollowAsync(Received<Room2D::ChangedEvent> event, std::set<ObjectId> own) {
  // This copy of the handle outlives the design. After a co_await the members may be gone, and
  // since the destructor disposes the room, an empty handle tells so without touching them.
  const auto room = _room;
  if (!room) co_return;
  RememberDescriptors(event->descriptors());
  const auto backdrop = FurnitureEntity::Read(event->backdrop());
  // Has to be worked out before _savedBackdrop is overwritten, as it asks whether the user had
  // changed the backdrop since the last save. If so, theirs stays on show and counts as unsaved
  // against the new one.
  const bool isOwnBackdrop = room->Backdrop() != _savedBackdrop;
  _savedBackdrop = backdrop;
  if (!isOwnBackdrop && room->Backdrop() != backdrop) room->SetBackdrop(backdrop);

  auto idOf = [](auto& entity) { return ObjectId::FromText(GetString(entity.id())); };
  std::vector<const fbs::furniture::FurnitureEntity*> others;
  for (auto* entity : Entries(event->changed_furniture())) {
    const auto id = idOf(*entity);
    // The set was copied when the event arrived, not when its turn came, because SaveAsync may
    // have emptied _beingSaved by then.
    if (own.contains(id)) continue;
    auto* piece = room->Entities().TryGet<Furniture>(id);
    if (!piece) {
      if (entity->position()) others.push_back(entity);
    } else if (!entity->position()) {
      // Its owner has it back already, whether or not this design is saved.
      if (piece->DesignerState == FurnitureDesignerState::Deleted) piece->DesignerState = FurnitureDesignerState::None;
      // An inactive piece is already out of the grid and stays in the room for the history. With
      // the state None it now counts as never there, and SaveAsync doesn't send it.
      if (!piece->Owner().IsActive()) continue;
      TakeOut(*piece);
      piece->Dispose();
    } else if (piece->ModifiedGroupIndex == _savedGroupIndex && piece->Owner().IsActive()) {
      // Reached just by pieces without unsaved changes; one the user has changed keeps their
      // version. The old box has to leave the grid before position and state change, since it is
      // computed from them.
      TakeOut(*piece);
      piece->MoveTo(room->Owner().ToWorld(room->ServerToClient(entity->position())));
      if (auto* state = entity->render_state()) piece->SetState(GetString(state->state()), state->iso_direction());
      piece->UpdateProperties(entity);
      PlaceFirst(*piece);
    }
  }
  if (OnOthersChanged) OnOthersChanged();
  if (others.empty()) co_return;
  std::vector<std::pair<const fbs::furniture::FurnitureEntity*, Ref<FurnitureAsset>>> loaded;
  for (auto* entity : others) {
    try {
      const auto descriptor = co_await LoadDescriptor<FurnitureDescriptor>(GetString(entity->descriptor_id()));
      loaded.emplace_back(entity, co_await FurnitureAsset::LoadAsync(descriptor));
    } catch (const OperationCancelled&) {
      throw;
    } catch (...) {  // the room itself can't show it either
      Log::Warning("Failed to load furniture: {}", Describe(std::current_exception()));
    }
  }
  if (!room) co_return;  // and no design either
  std::vector<Furniture*> added;
  for (auto& [entity, asset] : loaded) {
    auto& piece = *added.emplace_back(&Furniture::Instantiate(*room, *entity, *asset->Descriptor));
    // Counts as saved from the start, so it isn't sent back and PlaceFirst doesn't push it aside
    // for later arrivals.
    piece.ModifiedGroupIndex = _savedGroupIndex;
    PlaceFirst(piece);
  }
  co_await room->BuildAtlasesAsync(added);
  if (room && OnOthersChanged) OnOthersChanged();
}

// Two who furnish a room often have the same place in mind. What is not saved yet makes room.
void RoomDesign::PlaceFirst(const Furniture& piece) {
  // All unsaved pieces in the grid step out first, so that the saved one gets its place whatever
  // they occupy. They then return one by one, each checked against those already back.
  std::vector<Furniture*> unsaved = _room->Entities().OfType<Furniture>();
  std::erase_if(unsaved, [&](auto* other) {
    return other == &piece || other->ModifiedGroupIndex == _savedGroupIndex || !other->Owner().IsActive() ||
           other->IsWallOrDecor();
  });
  for (auto* other : unsaved) TakeOut(*other);
  Place(piece);
  for (auto* other : unsaved) {
    // Empty in two cases: the piece still fits where it is, or no other place was found. Either
    // way it goes back into the grid where it stands.
    const auto place = Fits(*other, {}) ? std::nullopt : FindPlace(*other, BoxOf(*other).center);
    if (place) Move(*other, *place);
    else Place(*other);
  }
}

bool RoomDesign::IsModified() const {
  // The backdrop is compared on its own because others can change the saved one without any step
  // in the history here.
  return _history.CurrentGroupIndex() != _savedGroupIndex || _room->Backdrop() != _savedBackdrop;
}

// What changes while the servers answer is not saved yet.
Task<> RoomDesign::SaveAsync() {
  struct Sent {
    Engine::Handle<Furniture> piece;
    FurnitureDesignerState state;
    int groupIndex;
  };
  std::vector<Sent> saved;
  std::vector<flatbuffers::Offset<fbs::furniture::FurnitureEntity>> structures;
  WireBuilder builder;
  for (auto* piece : _room->Entities().OfType<Furniture>()) {
    if (piece->DesignerState == FurnitureDesignerState::Adding) continue;  // still in the user's hand
    // A new piece whose adding was undone, or one whose removal is saved already, has the state
    // None and is inactive. The servers need not hear of it, but it is still listed below so that
    // its group index is brought up to date.
    const bool wasNeverThere = piece->DesignerState == FurnitureDesignerState::None && !piece->Owner().IsActive();
    if (piece->ModifiedGroupIndex != _savedGroupIndex && !wasNeverThere) structures.push_back(piece->Serialize(builder));
    saved.push_back({piece, piece->DesignerState, piece->ModifiedGroupIndex});
  }
  _beingSaved.clear();
  for (auto& each : saved) {
    // FollowAsync skips events about these ids, as they echo this very save.
    if (each.groupIndex != _savedGroupIndex) _beingSaved.insert(each.piece->Id());
  }
  // Taken before the wait: a change or undo made while the servers answer moves the history on,
  // and IsModified then stays true after the save.
  const int groupIndex = _history.CurrentGroupIndex();
  const auto backdrop = _room->Backdrop();
  const auto id = builder.Text(_roomId);
  const auto all = builder->CreateVector(structures);
  const auto behind = backdrop ? backdrop->Serialize(builder) : flatbuffers::Offset<fbs::furniture::FurnitureEntity>();
  const auto request = service::CreateDeployRoomStructuresRequest(builder, id, all, behind);
  try {
    co_await AskServer<service::DeployRoomStructuresResponse>(std::move(builder), request);
  } catch (const NoAnswerException&) {
    // Without an answer the save may have gone through or not. _beingSaved is kept, so that a late
    // event about these pieces is still taken for our own, and the inventory is reloaded after the
    // next successful save or when the design closes.
    _isUnsure = true;
    throw;
  } catch (...) {
    _beingSaved.clear();
    throw;
  }
  _beingSaved.clear();
  if (std::exchange(_isUnsure, false)) ReloadInventory();
  _savedGroupIndex = groupIndex;
  _savedBackdrop = backdrop;
  for (auto& [piece, state, index] : saved) {
    if (!piece) continue;
    // Whoever turns a new piece meanwhile changes one that the servers have already.
    if (piece->DesignerState == state) piece->DesignerState = FurnitureDesignerState::None;
    // A piece changed during the wait has another index by now and keeps it, so it is sent with
    // the next save.
    if (piece->ModifiedGroupIndex == index) piece->ModifiedGroupIndex = groupIndex;
    // What was somebody else's they have got back: it can't be put up again from here.
    const bool isGone = state == FurnitureDesignerState::Deleted && !piece->Owner().IsActive();
    if (isGone && !piece->OwnerId().empty() && !piece->IsOwner(User::Local().get())) piece->Dispose();
  }
  TellChange();
}

// --- Where a piece may stand

FurnitureTransform RoomDesign::TransformOf(const Furniture& piece) const {
  return {_room->Owner().ToLocal(piece.OriginPosition()), piece.Direction()};
}

Bounds RoomDesign::BoxOf(const Furniture& piece, const FurnitureTransform& transform) const {
  // What the transform leaves open is taken from the piece as it stands, so an empty transform
  // gives the present box. The position is the lowest corner, not the middle.
  const auto now = TransformOf(piece);
  const auto state = piece.Asset()->GetState(piece.State() ? piece.State()->Name : FurnitureState::Default,
                                             transform.Direction.value_or(*now.Direction));
  const Vector3 corner = transform.Position.value_or(*now.Position);
  Vector3 size = state ? state->Bounds : Vector3();
  if (piece.IsFloor()) size.y = 0;
  // Wall pieces are made flat across their wall: facing FrontLeft they run along z and lose their
  // x, otherwise they lose their z. Floors lose their height above, which is why HeightOf is
  // compared separately wherever rugs and tiles must be told apart.
  if (piece.IsWallOrDecor()) (transform.Direction.value_or(*now.Direction) == IsoDirection::FrontLeft ? size.x : size.z) = 0;
  return Bounds::FromMinMax(corner, corner + size);
}

bool RoomDesign::IsInside(const Bounds& box) const {
  constexpr float tolerance = 0.001f;
  return _grid.IsValid(box) && box.Min().y > -tolerance && box.Min().y <= Room2D::MaxHeight;
}

// What is on the floor or on walls besides a piece, and what hides that. Other furniture has the grid.
RoomDesign::Neighbours RoomDesign::NeighboursOf(const Furniture& piece) const {
  Neighbours neighbours;
  // Boxes are computed once here, so that FindPlace can try every tile without building them again
  // each time.
  if (piece.Layer() == RenderLayer::Furniture) return neighbours;
  for (auto* other : _room->Entities().OfType<Furniture>()) {
    const bool matters = other->Layer() == RenderLayer::Furniture || other->Layer() == piece.Layer();
    if (matters && other != &piece && other->Owner().IsActive()) neighbours.push_back({other, BoxOf(*other)});
  }
  return neighbours;
}

bool RoomDesign::Fits(const Furniture& piece, const FurnitureTransform& transform) const {
  // Fits reads the neighbours for floors alone, so the list isn't built for anything else.
  return Fits(piece, transform, piece.IsFloor() ? NeighboursOf(piece) : Neighbours());
}

bool RoomDesign::Fits(const Furniture& piece, const FurnitureTransform& transform, const Neighbours& neighbours) const {
  const Bounds box = BoxOf(piece, transform);
  if (piece.IsWallOrDecor()) {
    const bool isAlongX = transform.Direction.value_or(piece.Direction()) != IsoDirection::FrontLeft;
    // Uncorrected, SnapToWall yields a place just where there is wall at both ends of the piece.
    // Other pieces hanging there don't matter to Fits; IsFree looks at those.
    return SnapToWall(piece, {box.Min(), isAlongX ? Vector3{0, 0, -1} : Vector3{-1, 0, 0}}, {}, false).has_value();
  }
  if (!IsInside(box)) return false;
  if (piece.IsFloor()) {
    const auto cell = _grid.WorldToCell(box.Min());
    return std::ranges::none_of(neighbours, [&](const Neighbour& other) {
      // Two floors clash if they start in the same cell and are equally high. A rug may thus lie
      // over a tile, but a tile not where another one is.
      return other.Piece->IsFloor() && HeightOf(*other.Piece) == HeightOf(piece) && _grid.WorldToCell(other.Box.Min()) == cell;
    });
  }
  const Cell self{piece.Id(), box};
  return !_grid.Overlap(self);
}

std::optional<FurnitureTransform> RoomDesign::Snap(const Furniture& piece, const Surface& surface, Vector2 offset,
                                                   bool isPushed) const {
  if (piece.IsWallOrDecor()) return SnapToWall(piece, surface, offset, true);
  Vector3 corner{std::floor(surface.Position.x), surface.Position.y, std::floor(surface.Position.z)};
  if (piece.IsFloor()) corner.y = 0;
  else if (!IsUp(surface.Normal)) corner.y = StepDown(corner.y);
  if (isPushed && !piece.IsFloor()) {
    const Vector3 size = BoxOf(piece).Size();
    // A piece extends from its corner towards greater x, y and z, so against a side facing -x or
    // -z it would reach into what it touches. For a side at x = 4 facing -x and a piece 2 wide,
    // the dot product is -2 and the corner moves from 4 to 2. Sides facing the other way give 0
    // and no push.
    const float depth = std::min(Dot(size, surface.Normal), 0.0f);  // of the piece in what it touches
    corner = corner - surface.Normal * depth;
  }
  const FurnitureTransform transform{corner, std::nullopt};
  return IsInside(BoxOf(piece, transform)) ? std::optional(transform) : std::nullopt;
}

// The tiles of a wall are those before it. Corrected: pushed along until all of the piece is on the wall.
std::optional<FurnitureTransform> RoomDesign::SnapToWall(const Furniture& piece, const Surface& surface, Vector2 offset,
                                                         bool isCorrected) const {
  // Walls face -z or -x; any other surface, such as a floor or the top of a table, holds no wall
  // piece.
  const bool isAlongX = surface.Normal.z < -0.999f;
  if (!isAlongX && surface.Normal.x >= -0.999f) return std::nullopt;
  const auto direction = isAlongX ? IsoDirection::FrontRight : IsoDirection::FrontLeft;
  const auto state = piece.Asset()->GetState(piece.State() ? piece.State()->Name : FurnitureState::Default, direction);
  if (!state) return std::nullopt;
  const float width = isAlongX ? state->Bounds.x : state->Bounds.z;
  float height = surface.Position.y + offset.y;
  if (!isCorrected && height < -0.001f) return std::nullopt;
  const float size = state->Bounds.y;
  // With panels 1.5 high, a height of 2 is 1.33 rows and becomes 1.5, so panels stack without
  // gaps.
  if (isCorrected && piece.Layer() == RenderLayer::Wall && size > 0) height = std::round(height / size) * size;  // in rows
  height = std::max(height, 0.0f);

  const float line = isAlongX ? surface.Position.z : surface.Position.x;
  auto isWall = [&](float place) {
    // The wall is a property of the tile in front of it, one less across than its line: a wall at
    // z = 5 belongs to the tiles with z = 4.
    const int along = int(std::floor(place)), across = int(std::lround(line)) - 1;
    return isAlongX ? _room->Layout->IsWallX(along, across) : _room->Layout->IsWallZ(across, along);
  };
  float place = (isAlongX ? surface.Position.x : surface.Position.z) + offset.x;
  if (piece.Layer() == RenderLayer::Wall) place = std::floor(place + 0.001f);
  constexpr float margin = 0.01f;
  bool isOnTiles = piece.Layer() == RenderLayer::Wall;
  for (int tries = 0; float(tries) < width;) {
    const bool begins = isWall(place + margin), ends = isWall(place + width - margin);
    if (begins && ends) break;
    if (!isCorrected) return std::nullopt;
    // Before a free-hanging piece is pushed by whole tiles, it is aligned to them, which isn't
    // counted as a try. With wall on tiles 0 to 4, a piece 2 wide at 3.6 would end at 5.6; aligned
    // to 3 it ends at 5 and fits.
    if (!std::exchange(isOnTiles, true)) {
      place = std::floor(place);
      continue;
    }
    // If the beginning is on the wall, the end sticks out and the piece goes back by one tile;
    // otherwise it goes forward.
    place += begins ? -1 : 1;
    ++tries;
  }
  return FurnitureTransform{isAlongX ? Vector3{place, height, line} : Vector3{line, height, place}, direction};
}

std::optional<FurnitureTransform> RoomDesign::SnapTo(const Furniture& piece, Vector2 corner, IsoDirection direction) const {
  FurnitureTransform transform{Vector3{corner.x, BoxOf(piece).Min().y, corner.y}, direction};
  if (!piece.IsWallOrDecor()) {
    const Cell self{piece.Id(), {}};
    const Vector3 above{corner.x + 0.5f, Room2D::MaxHeight, corner.y + 0.5f};
    // Furniture is set on top of what the grid finds below the middle of its corner tile, looking
    // down from the greatest height. Wall pieces keep their present height.
    transform.Position->y = piece.IsFloor() ? 0 : _grid.SnapToClosestTop(above, {}, &self).y;
  }
  return Fits(piece, transform) ? std::optional(transform) : std::nullopt;
}

// Nothing hangs there, or there is a floor all below it.
bool RoomDesign::IsFree(const Furniture& piece, const FurnitureTransform& transform, const Neighbours& neighbours) const {
  constexpr float tolerance = 0.01f;
  const Bounds box = BoxOf(piece, transform);
  const Vector3 min = box.Min(), max = box.Max();
  if (!piece.IsWallOrDecor()) {
    for (int x = int(min.x); float(x) < max.x - tolerance; ++x) {
      for (int z = int(min.z); float(z) < max.z - tolerance; ++z) {
        if (_room->Layout->GetTile(x, z) == RoomLayout::Empty) return false;
      }
    }
    return true;
  }
  const bool isAlongX = transform.Direction != IsoDirection::FrontLeft;
  const auto along = [=](Vector3 point) { return isAlongX ? point.x : point.z; };
  const auto line = [=](Vector3 point) { return isAlongX ? point.z : point.x; };
  // Two pieces clash if they hang on the same wall line and their rectangles overlap by more than
  // the tolerance, so those that merely touch are fine. The transform has to carry a direction
  // here: an empty one equals none, and every place would seem free.
  return std::ranges::none_of(neighbours, [&](const Neighbour& other) {
    const Bounds& taken = other.Box;
    return other.Piece->Layer() == piece.Layer() && other.Piece->Direction() == transform.Direction &&
           std::abs(line(taken.Min()) - line(min)) < tolerance &&
           along(taken.Min()) < along(max) - tolerance && along(taken.Max()) > along(min) + tolerance &&
           taken.Min().y < max.y - tolerance && taken.Max().y > min.y + tolerance;
  });
}

// So far back along x and z the camera sees nothing behind what is 1 high.
static bool Hides(const Bounds& box, Vector3 point) {
  constexpr float shadow = 1.3f;
  const Vector3 from = box.Min() - point, to = box.Max() - point;
  // Follows a line from the point towards the camera, which goes back 1.3 along x and z for each 1
  // it rises, and asks whether it passes through the box. For a box from 0 to 1 on all axes, the
  // point (1.5, 0, 1.5) gives 0.5 < 1.3 and is hidden; (3, 0, 3) gives 2 < 1.3 and is not.
  return std::max({-to.x, -to.z, from.y * shadow, 0.0f}) < std::min({-from.x, -from.z, to.y * shadow});
}

// For what lies on the floor or hangs on a wall, places are farther where it would share the floor with rugs, and
// farthest where something hides at least half of it.
float RoomDesign::WayTo(const Furniture& piece, const Bounds& box, Vector3 nearby, const Neighbours& neighbours) const {
  constexpr float farther = 100, farthest = 1000;
  const float way = Length(box.center - nearby);
  if (piece.Layer() == RenderLayer::Furniture) return way;
  const auto middles = [](float from, float to) {  // of its parts, each 1 long at most
    // From 0 to 2 this gives 0.5 and 1.5. A side without length still gets one part, so a flat box
    // has parts to count and the division at the end is never by 0.
    std::vector<float> all(std::max(size_t(std::ceil(to - from - 0.01f)), size_t(1)));
    for (size_t i = 0; i < all.size(); ++i) all[i] = std::lerp(from, to, (float(i) + 0.5f) / float(all.size()));
    return all;
  };
  const Vector3 min = box.Min(), max = box.Max();
  const float height = HeightOf(piece);
  int parts = 0, shared = 0, hidden = 0;
  for (float x : middles(min.x, max.x)) {
    for (float y : middles(min.y, max.y)) {
      for (float z : middles(min.z, max.z)) {
        bool isShared = false, isHidden = false;
        for (auto& [other, taken] : neighbours) {
          const Vector3 from = taken.Min(), to = taken.Max();
          if (other->Layer() == RenderLayer::Furniture) {
            isHidden |= Hides(taken, {x, y, z});
          } else if (piece.IsFloor() && x > from.x && x < to.x && z > from.z && z < to.z) {
            // A higher floor piece covers a lower one. Sharing counts between two that both have a
            // height, so a rug isn't held off by the tiles beneath it.
            isHidden |= HeightOf(*other) > height;
            isShared |= height > 0 && HeightOf(*other) > 0;
          }
        }
        ++parts, shared += isShared, hidden += isHidden;
      }
    }
  }
  // Of 4 parts, 1 shared and 2 hidden add 25 and 1000 to the way. Such places are still found, but
  // after any that is clearly better.
  return way + farther * float(shared) / float(parts) + (2 * hidden >= parts ? farthest : 0);
}

std::optional<FurnitureTransform> RoomDesign::FindPlace(const Furniture& piece, Vector3 nearby) const {
  constexpr float eyes = 1.5f;  // where pictures hang
  std::optional<FurnitureTransform> nearest;
  float distance = std::numeric_limits<float>::max();
  const auto neighbours = NeighboursOf(piece);
  auto consider = [&](const std::optional<FurnitureTransform>& place) {
    if (!place) return;
    const float way = WayTo(piece, BoxOf(piece, *place), nearby, neighbours);
    // The way is compared first, which spares the other checks for places that couldn't win. Of
    // equally near places the first one stays.
    if (way >= distance || !Fits(piece, *place, neighbours) || !IsFree(piece, *place, neighbours)) return;
    nearest = place, distance = way;
  };
  auto forEachTile = [&](auto call) {
    const Vector2Int size = _room->Layout->Size();
    for (int x = 0; x < size.x; ++x) {
      for (int z = 0; z < size.y; ++z) call(float(x), float(z), _room->Layout->GetTile(x, z));
    }
  };
  if (piece.IsWallOrDecor()) {
    const bool isPanel = piece.Layer() == RenderLayer::Wall && piece.State() && piece.State()->Bounds.y > 0;
    const float row = isPanel ? piece.State()->Bounds.y : 2 * eyes;
    forEachTile([&](float x, float z, int tile) {
      // Panels are tried in rows from the floor up: with a height of 1, at 0, 1 and 2. Anything
      // else is tried once per wall tile, at eye height, as the next step of 3 already ends the
      // loop.
      for (float y = isPanel ? 0 : eyes; y < 2 * eyes; y += row) {
        if (tile & RoomLayout::WallX) consider(SnapToWall(piece, {{x, y, z + 1}, {0, 0, -1}}, {}, true));
        if (tile & RoomLayout::WallZ) consider(SnapToWall(piece, {{x + 1, y, z}, {-1, 0, 0}}, {}, true));
      }
    });
    return nearest;
  }
  forEachTile([&](float x, float z, int) { consider(Snap(piece, {{x, 0, z}, {0, 1, 0}})); });
  // The floor comes first, in the direction the piece has now. Only if nothing is free there are
  // the tops of other furniture tried.
  if (nearest) return nearest;
  forEachTile([&](float x, float z, int) { consider(SnapTo(piece, {x, z}, piece.Direction())); });
  return nearest;
}

float RoomDesign::FindTopBelow(const Furniture& piece) const {
  const Bounds box = BoxOf(piece);
  const Cell self{piece.Id(), box};
  return _grid.SnapToClosestTop(box.Min() + Vector3{0.5f, 0, 0.5f}, {}, &self).y;
}

void RoomDesign::Place(const Furniture& piece) {
  // Inactive pieces are skipped here and in TakeOut, so a piece must be made active before it is
  // placed and taken out before it is made inactive. Both compute the box from the piece as it is
  // at that moment; changing it in between would leave the old box in the grid.
  if (!piece.IsWallOrDecor() && piece.Owner().IsActive()) _grid.Add({piece.Id(), BoxOf(piece)});
}
void RoomDesign::TakeOut(const Furniture& piece) {
  if (!piece.IsWallOrDecor() && piece.Owner().IsActive()) _grid.Remove({piece.Id(), BoxOf(piece)});
}

// --- While a finger has a piece

void RoomDesign::Move(Furniture& piece, const FurnitureTransform& transform) {
  TakeOut(piece);
  if (transform.Direction) piece.SetDirection(*transform.Direction);
  if (transform.Position) piece.MoveTo(_room->Owner().ToWorld(*transform.Position));
  // A new piece is inactive until its first Move, so the TakeOut above did nothing for it. From
  // here on it is in the grid, although it isn't part of the design until Show.
  if (piece.DesignerState == FurnitureDesignerState::Adding) piece.Owner().SetActive(true);
  Place(piece);
}

Task<Engine::Handle<Furniture>> RoomDesign::InstantiateAsync(Ref<const FurnitureDescriptor> descriptor, bool isAccountBound) {
  const auto room = _room;
  const auto piece = co_await Furniture::InstantiateAsync(
      room, descriptor, {.Id = Entity::GenerateId(), .WorldPosition = room->Owner().Position(),
                         .IsAccountBound = isAccountBound, .OwnerId = User::Local() ? User::Local()->Id : std::string()});
  piece->DesignerState = FurnitureDesignerState::Adding;
  piece->Owner().SetActive(false);  // until it has a place
  co_await room->BuildAtlasesAsync({piece.Get()});
  // The design may have been closed while the atlases were built, and the piece went with its
  // room.
  if (!piece) throw AsyncCancelException();
  co_return piece;
}

void RoomDesign::GiveDestination(Furniture& piece) {
  if (piece.Teleport() || !piece.CanBeDesigned(FurnitureDesignAction::SetTeleportDestination)) return;
  for (auto* door : _room->Entities().OfType<Furniture>()) {
    // Takes the first door that is on show. Without one the piece stays without a destination.
    if (door->Descriptor().FurnitureType != FurnitureType::Door || !door->Owner().IsActive()) continue;
    return piece.SetTeleport({.RoomId = _roomId, .EntityId = SpellId(door->Id())});
  }
}

// --- Changes

void RoomDesign::Do(Furniture& piece, std::function<void(Furniture&, bool)> change, bool isDestructive,
                    bool isPartOfLast) {
  // The history can outlive a piece, since what others take down is disposed. The handle turns
  // such a step into one that does nothing.
  auto apply = [change = std::move(change), piece = Engine::Handle(&piece)](bool isUndo) {
    if (piece) change(*piece, isUndo);
  };
  _history.Do(std::make_unique<Command>(std::move(apply), &piece, isDestructive), isPartOfLast);
  if (OnChanged) OnChanged(isDestructive ? nullptr : &piece);
}

void RoomDesign::Undo() {
  _history.Undo();
  TellChange();
}
void RoomDesign::Redo() {
  _history.Redo();
  TellChange();
}
void RoomDesign::TellChange() {
  const auto* last = static_cast<const Command*>(_history.UndoTop());
  // After an undo this is the piece of the step before, not of the one undone. A removal as the
  // last step names no piece, as its piece is no longer on show.
  if (OnChanged) OnChanged(last && !last->IsDestructive ? last->Piece.Get() : nullptr);
}

void RoomDesign::Show(Furniture& piece) {
  if (piece.DesignerState != FurnitureDesignerState::Adding) {
    piece.Owner().SetActive(true);
    Place(piece);
  }
  // Deleted means the servers still have the piece, so showing it again leaves nothing to save
  // about its presence. Anything else is new to them and becomes Added, including a piece whose
  // removal has been saved since. Hide is the mirror image: an Added piece goes back to None, any
  // other becomes Deleted.
  const bool wasSaved = piece.DesignerState == FurnitureDesignerState::Deleted;
  piece.DesignerState = wasSaved ? FurnitureDesignerState::None : FurnitureDesignerState::Added;
  MoveToInventory(piece, false);
}
void RoomDesign::Hide(Furniture& piece) {
  TakeOut(piece);
  piece.Owner().SetActive(false);
  const bool wasSaved = piece.DesignerState != FurnitureDesignerState::Added;
  piece.DesignerState = wasSaved ? FurnitureDesignerState::Deleted : FurnitureDesignerState::None;
  MoveToInventory(piece, true);
}

void RoomDesign::Add(Furniture& piece) {
  Do(piece, [this](Furniture& piece, bool isUndo) { isUndo ? Hide(piece) : Show(piece); });
}
void RoomDesign::Remove(Furniture& piece) {
  Do(piece, [this](Furniture& piece, bool isUndo) { isUndo ? Show(piece) : Hide(piece); }, true);
}

bool RoomDesign::Replace(Furniture& piece, Vector3 nearby) {
  if (piece.Layer() != RenderLayer::Wall && !piece.IsFloor()) return false;
  Furniture* nearest = nullptr;
  float distance = std::numeric_limits<float>::max();
  const auto neighbours = NeighboursOf(piece);
  for (auto& [other, box] : neighbours) {
    if (other->Layer() != piece.Layer() || other->Descriptor().Id == piece.Descriptor().Id) continue;
    const Bounds own = BoxOf(piece, TransformOf(*other));
    // The boxes of floors have no height, so a rug and a tile of the same size would pass the
    // comparison below without this.
    const bool isAsHigh = !piece.IsFloor() || HeightOf(*other) == HeightOf(piece);
    const float way = WayTo(piece, box, nearby, neighbours);
    if (isAsHigh && Length(box.Size() - own.Size()) < 0.01f && way < distance) nearest = other, distance = way;
  }
  if (!nearest) return false;
  const auto place = TransformOf(*nearest);
  Remove(*nearest);
  Move(piece, place);
  // Joined to the removal above as part of the same group, so one undo takes this piece down and
  // brings the old one back. Move has activated and placed it already.
  Do(piece, [this](Furniture& piece, bool isUndo) { isUndo ? Hide(piece) : Show(piece); }, false, true);
  return true;
}

void RoomDesign::Transform(Furniture& piece, FurnitureTransform transform) {
  // The step keeps the transform that isn't in use and swaps it with the present one at each run,
  // so undo and redo are the same action. A transform with just a direction becomes a full one
  // after the first run.
  Do(piece, [this, transform](Furniture& piece, bool) mutable {  // there and back
    Move(piece, std::exchange(transform, TransformOf(piece)));
  });
}

std::optional<IsoDirection> RoomDesign::NextSideOf(const Furniture& piece) const {
  if (!piece.CanRotate() || !piece.State()) return std::nullopt;
  std::optional<IsoDirection> next;
  bool isSeen = false;
  for (auto state = piece.Asset()->GetNextDirection(piece.State()); state && state != piece.State();
       state = piece.Asset()->GetNextDirection(state)) {
    if (!Fits(piece, {.Direction = state->Direction})) continue;
    // The first side that fits is the next one, even if it looks the same as now, as long as some
    // fitting side looks different: turning on will reach that one. If none does, rotating isn't
    // offered at all.
    if (!next) next = state->Direction;
    isSeen |= !LookAlike(*state, *piece.State());
  }
  return isSeen ? next : std::nullopt;
}

bool RoomDesign::Rotate(Furniture& piece) {
  const auto side = NextSideOf(piece);
  if (side) Transform(piece, {.Direction = *side});
  return side.has_value();
}

bool RoomDesign::ChangeState(Furniture& piece) {
  for (auto state = piece.Asset()->GetNextState(piece.State()); state && state != piece.State();
       state = piece.Asset()->GetNextState(state)) {
    const Vector3 corner = *TransformOf(piece).Position;
    const Cell self{piece.Id(), Bounds::FromMinMax(corner, corner + state->Bounds)};
    // Another state can be larger. For furniture, states that would leave the room or run into
    // something are passed over and the one after is tried; wall pieces and floors take the next
    // state as it comes.
    if (!piece.IsWallOrDecor() && !piece.IsFloor() && (!IsInside(self.WorldBounds) || _grid.Overlap(self))) continue;
    Do(piece, [this, name = state->Name](Furniture& piece, bool) mutable {
      TakeOut(piece);
      // Works like Transform: the name of the state not in use is kept and swapped at each run.
      // The piece leaves the grid first, because its box depends on its state.
      const std::string next = std::exchange(name, piece.State()->Name);
      piece.SetState(next);
      Place(piece);
    });
    return true;
  }
  return false;
}

void RoomDesign::SetTeleport(Furniture& piece, TeleportConfiguration configuration) {
  const auto before = piece.Teleport().value_or(TeleportConfiguration());
  Do(piece, [=](Furniture& piece, bool isUndo) { piece.SetTeleport(isUndo ? before : configuration); });
}
void RoomDesign::SetCadence(Furniture& piece, int32_t cadence) {
  Do(piece, [cadence, before = piece.Cadence](Furniture& piece, bool isUndo) { piece.Cadence = isUndo ? before : cadence; });
}
void RoomDesign::SetSpeed(Furniture& piece, int32_t speed) {
  Do(piece, [speed, before = piece.Speed](Furniture& piece, bool isUndo) { piece.Speed = isUndo ? before : speed; });
}

void RoomDesign::SetBackdrop(std::optional<FurnitureEntity> backdrop) {
  // Holds the room by handle instead of the design, and does nothing once the room is gone. The
  // step has no piece, so no group index changes; IsModified and SaveAsync look at the backdrop
  // itself.
  auto change = [room = _room, backdrop, before = _room->Backdrop()](bool isUndo) {
    if (room) room->SetBackdrop(isUndo ? before : backdrop);
  };
  _history.Do(std::make_unique<Command>(std::move(change), nullptr, false));
  if (OnChanged) OnChanged(nullptr);
}

}  // namespace Vaziza::VirtualWorld
