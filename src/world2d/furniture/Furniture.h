#pragma once
#include "core/signals/Types.h"
#include "core/tween/Tween.h"
#include "world/Entity.h"
#include "world/INavManager.h"
#include "world/VirtualCamera.h"
#include "world2d/AnchorTapHandler.h"
#include "world2d/furniture/FurnitureAsset.h"
#include "world2d/furniture/FurnitureRenderer.h"

namespace Vaziza {

class WireBuilder;

namespace Engine {
class BoxCollider;
class MeshCollider;
class MeshRenderer;
}  // namespace Engine

namespace VirtualWorld {

class Anchor2D;
class IsoMeshBuilder;
class Room2D;

// Where a teleporter leads.
struct TeleportConfiguration {
  std::string RoomId, EntityId;
};

// What the room designer has done with a piece since the last save.
enum class FurnitureDesignerState { None, Adding, Added, Deleted };

// One piece of furniture in a two-dimensional room: something to sit on, a panel of a wall, a picture on it, a tile of
// the floor. Its position is the corner of its footprint nearest to the viewer.
class Furniture final : public Entity, public INavGridSurface, public ITappable, public IRenderBounds {
 public:
  // How a piece is to stand in a room.
  struct Placement {
    ObjectId Id{};
    Vector3 WorldPosition{};
    std::string State{FurnitureState::Default};
    IsoDirection Direction = IsoDirection::FrontRight;
    bool IsAccountBound = false;
    std::string OwnerId{};
  };

  // Its kind has to be loaded: throws AssetNotFoundException otherwise.
  static Furniture& Instantiate(Room2D& room, const FurnitureDescriptor& descriptor, const Placement& placement);
  static Furniture& Instantiate(Room2D& room, const fbs::furniture::FurnitureEntity& entity,
                                const FurnitureDescriptor& descriptor);
  // Loads it first.
  static Task<Engine::Handle<Furniture>> InstantiateAsync(Engine::Handle<Room2D> room,
                                                          Ref<const FurnitureDescriptor> descriptor,
                                                          Placement placement);

  const Ref<FurnitureAsset>& Asset() const { return _asset; }
  const FurnitureDescriptor& Descriptor() const { return *_asset->Descriptor; }
  RenderLayer Layer() const { return Descriptor().RenderLayer; }
  bool IsFloor() const { return Layer() == RenderLayer::Floor; }
  bool IsWallOrDecor() const { return Layer() == RenderLayer::Wall || Layer() == RenderLayer::WallDecor; }
  bool CanRotate() const { return !IsWallOrDecor(); }
  bool IsAccountBound() const { return _isAccountBound; }
  bool IsUsable() const { return Descriptor().HasUseAction() || HasIndicatorAction(); }
  bool CanBeDesigned(fbs::furniture::FurnitureDesignAction action) const { return Descriptor().Action.Allows(action); }
  bool IsOwner(const User* user) const;

  // --- How it looks
  const Ref<const FurnitureState>& State() const { return _state; }  // none: its content has not even a default one
  void SetState(Ref<const FurnitureState> state);
  void SetState(std::string_view name, IsoDirection direction);  // the default one if there is none of that name
  void SetState(std::string_view name) { SetState(name, Direction()); }
  void SetDirection(IsoDirection direction);
  void RotateTo(Quaternion rotation) { SetDirection(ToIsoDirection(rotation)); }
  IsoDirection Direction() const { return _state ? _state->Direction : IsoDirection::FrontRight; }
  bool HasState(std::string_view name, IsoDirection direction) const {
    return _asset->GetState(name.empty() ? FurnitureState::Default : name, direction) != nullptr;
  }
  bool HasDirection(IsoDirection direction) const { return _state && HasState(_state->Name, direction); }
  void MoveTo(Vector3 worldPosition);
  Vector3 OriginPosition() const { return _originPosition; }  // where it was put, if it moves by itself

  float Height() const { return _height; }  // of what is seen
  Bounds RenderBounds() const override;
  float IndicatorHeight() const override { return Entity::IndicatorHeight() + _height; }
  bool RaycastMesh(const Ray& ray, bool detailed) override;
  std::optional<int> HitOrder() const override { return int(Layer()); }
  bool IsSelected() const { return _isSelected; }  // in the designer
  void SetSelected(bool selected);
  void SetSelectedColor(Color color);  // of all that is selected

  // Its pictures that the room has to have ready, now and as it changes.
  std::vector<FurnitureRenderer::Request> GetAtlasParts(bool isDesigning) const;
  void UpdateParts();  // once they are there, in other places, or when the room has turned

  struct Part {
    Ref<const FurniturePart> Source{};
    Engine::MeshRenderer* Renderer = nullptr;
    Engine::MeshCollider* Collider = nullptr;
    Vector3 Position{};  // in the furniture's space, before the room gives it its place in the order
  };
  std::span<const Part> Parts() const { return _parts; }  // of the present state

  // --- Where people go
  Bounds SurfaceBounds() const override { return WorldBounds(); }
  bool IsWalkable() const override {
    return IsFloor() || (Layer() == RenderLayer::Furniture && Descriptor().IsWalkable);
  }
  bool IgnoredByPathFinding() const override {  // it is where it is only for a moment
    return Descriptor().MovePattern == MovePattern::BackAndForth || Descriptor().MovePattern == MovePattern::StraightLine;
  }
  bool IsProjectile() const override { return !_thrownBy.IsEmpty(); }
  ObjectId CollisionId() const { return IsProjectile() ? _thrownBy : Id(); }  // used by who walks into it

  // --- What servers say of it, and hear
  void UpdateProperties(const fbs::furniture::FurnitureEntity* entity = nullptr);
  const std::optional<TeleportConfiguration>& Teleport() const { return _teleport; }
  void SetTeleport(TeleportConfiguration teleport) { _teleport = std::move(teleport); }
  int32_t Cadence = 0, Speed = 0;
  FurnitureDesignerState DesignerState = FurnitureDesignerState::None;
  int32_t ModifiedGroupIndex = 0;  // the designer's
  Vector3 ServerPosition() const;  // where they have it: what moves by itself does so here alone
  flatbuffers::Offset<fbs::furniture::FurnitureEntity> Serialize(WireBuilder& builder) const;

  // --- Moving by itself (FurnitureMotion.cpp)
  void InitializeMovePattern();
  void StartMovePattern();
  void StopMovePattern();

 protected:
  void OnDispose() override;

 private:
  struct Way {  // over the floor, from the first free cell to the last
    Vector3 start, end;
    int cells = 0;
  };

  Room2D& GetRoom() const { return *_room2D; }
  void SetUp(Room2D& room, Ref<FurnitureAsset> asset, const Placement& placement);
  void ShowState();
  Vector3 GetPartPosition(const FurniturePart& part, const IsoMeshBuilder& view) const;
  void UpdateAnchors();
  void AddIndicator(const fbs::furniture::FurnitureEntity* entity);
  void AddModifiers(const fbs::furniture::FurnitureModifiers& modifiers);

  void BeginBackAndForth();
  Engine::Routine CycleStates(double seconds);
  Engine::Routine FireProjectiles(double seconds);
  void Fire(Vector3Int gridStart);
  Furniture& AddProjectile();
  bool PrepareFlight(IsoDirection direction, Vector3Int gridStart);
  bool IsMovablePosition(Vector3Int cell) const;
  std::optional<Way> GetFurthestInDirection(Vector3Int origin, Vector3Int step) const;

  Engine::Handle<Room2D> _room2D;
  Ref<FurnitureAsset> _asset;
  Ref<const FurnitureState> _state;
  bool _isAccountBound = false, _isSelected = false;
  std::vector<Part> _parts;
  float _height = 0;
  Bounds _renderBounds;  // along the camera's axes
  std::vector<Engine::Handle<Anchor2D>> _anchors;  // by their index; some may never have been needed
  Engine::Handle<Engine::BoxCollider> _collisionAction;  // tells when somebody walks into it
  ObjectId _thrownBy;  // empty: it stands here by itself
  std::optional<TeleportConfiguration> _teleport;

  Vector3 _originPosition;
  float _lift = 0;  // by which flat things lie over the floor; nobody else counts it
  float _animationDurationMultiplier = 10;
  Connection _movePattern;
  Tween _movement;
  std::vector<Engine::Handle<Furniture>> _projectiles;
  size_t _nextProjectile = 0;
};

}  // namespace VirtualWorld

}  // namespace Vaziza
