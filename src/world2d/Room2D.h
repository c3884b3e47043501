#pragma once
#include "core/IndexPool.h"
#include "core/Newest.h"
#include "net/Changes.h"
#include "net/WireReader.h"
#include "world/Room.h"
#include "world/RoomController.h"
#include "world2d/NavGrid.h"
#include "world2d/furniture/FurnitureEntity.h"
#include "world2d/furniture/FurnitureRenderer.h"
#include "world2d/furniture/RoomLayout.h"

namespace Vaziza {
class ImageAsset;
}

namespace Vaziza::VirtualWorld {

class Avatar2D;
class Furniture;

// An isometric room. Its floor lies on the plane of x and z, one unit for each tile; the near corner is that of the
// smallest x and z, and walls stand on the far edges. Servers count z from the other end.
class Room2D final : public Room {
 public:
  using Wire = fbs::room::iso::Room;
  using ConnectRoomResponse = fbs::networking::socket::room::iso::ConnectRoomResponse;
  using ChangedEvent = fbs::networking::socket::room::iso::RoomChangedEventV2;
  using ModeratorsEvent = fbs::networking::socket::room::iso::RoomModeratorsUpdatedEvent;
  static constexpr int MaxHeight = 20;  // of what is built

  // The room of a table, with all that is in it. A designer gets one to furnish: nothing in it moves, nobody is there.
  static Task<Engine::Handle<Room2D>> InstantiateAsync(Received<Wire> table, Ref<const VirtualSceneTemplate> prefab,
                                                       bool designing = false,
                                                       Received<ConnectRoomResponse> response = nullptr);

  explicit Room2D(const VirtualSceneSettings& settings = {}) : Room(settings) {}

  void StartVisit(std::unique_ptr<RoomController> controller) { _controller = std::move(controller); }
  void UpdateRoom(Received<ChangedEvent> event);  // one after the other
  void UpdateRoom(const ModeratorsEvent& event);
  flatbuffers::Offset<Wire> SerializeForEditor(WireBuilder& builder) const;

  std::string LayoutName;
  Ref<const RoomLayout> Layout = RoomLayout::Create({}, {});
  BoundsInt DesignBounds() const { return {{}, {Layout->Size().x, MaxHeight, Layout->Size().y}}; }
  bool IsDesigning() const override { return _isDesigning; }
  void SetDesigning(bool designing) { _isDesigning = designing; }
  IPlayer* LocalPlayer() const override;
  void SetLocalAvatar(Avatar2D& avatar);
  std::vector<IPlayer*> Players() const override;
  Vector3 ClientToServer(Vector3 position) const override { return {position.x, position.y, Depth() - position.z}; }
  Vector3 ServerToClient(Vector3 position) const override { return ClientToServer(position); }
  using Room::ClientToServer;
  using Room::ServerToClient;

  // --- Furniture
  Engine::Node& FurnitureTransform() { return *_furnitureTransform; }
  Engine::Node& CharacterTransform() override { return *_characterTransform; }
  const FurnitureRenderer& Pictures() const { return _pictures; }
  Task<> BuildAtlasesAsync(std::vector<Furniture*> furniture);  // until it has ended the pieces can't be seen
  void MarkFurnitureChanged() { _isFurnitureChanged = true; }  // its place, its looks: the order may be another one

  // --- Where people go
  VirtualWorld::NavGrid& NavGrid() const { return *_navGrid; }
  INavManager* NavManager() const override { return _navGrid; }
  void BuildNavigation() override;
  IndexPool::Index GetIsoPlaneIndex() { return _isoPlaneIndices.Get(); }

  // --- What is behind it
  const std::optional<FurnitureEntity>& Backdrop() const { return _backdrop; }
  void SetBackdrop(std::optional<FurnitureEntity> backdrop);
  static Task<Ref<ImageAsset>> LoadBackdrop(FurnitureEntity backdrop, bool isWide);  // none if it has only colours
  void RenderBackdrop();       // again, when something else was shown meanwhile
  bool IsBackdropLoading() const { return _backdropLoad && !_backdropLoad->IsCompleted(); }
  void SetIndicatorContainer(const Ref<Engine::VisualElement>& container) override;
  std::unique_ptr<IGestureHandler> CreateGestureHandler() override;
  void FitInto(Vector2 display) override;
  void HandleCameraZoomed();  // it moves less the more is seen of the room

  void Photograph(Furniture& piece);  // as large as it fits

 protected:
  void OnLateUpdate() override;
  void OnRenderSizeChange(const Ref<Engine::RenderTexture>& picture) override;
  void UpdateWorldBounds() override;

 private:
  friend class Room2DTemplate;
  using WireFurniture = flatbuffers::Vector<flatbuffers::Offset<fbs::furniture::FurnitureEntity>>;

  float Depth() const { return float(Layout->Size().y); }
  Task<> SetUpAsync(Received<Wire> table, Received<ConnectRoomResponse> response);
  Task<> LaySubfloorAsync();
  using Pieces = std::vector<Received<fbs::furniture::FurnitureEntity>>;
  Task<> UpdateFurnitureAsync(Received<WireFurniture> entities);
  Task<> UpdateFurnitureAsync(Pieces pieces);
  Task<> FetchMissing();
  void UpdateFurniture(const fbs::furniture::FurnitureEntity& entity, const FurnitureDescriptor* descriptor);
  void ArrangeFurniture();
  void UseBackdropFor(Vector2 display);  // upright and wide ones have a picture each

  Engine::Node* _subfloorTransform = nullptr;
  Engine::Node* _furnitureTransform = nullptr;
  Engine::Node* _characterTransform = nullptr;
  mutable std::vector<IPlayer*> _players;  // asked for whenever a name is shown
  mutable size_t _playersAsOf = 0;
  VirtualWorld::NavGrid* _navGrid = nullptr;
  Engine::Handle<Avatar2D> _localAvatar;
  bool _isDesigning = false, _isFurnitureChanged = false;
  IndexPool _isoPlaneIndices;
  FurnitureRenderer _pictures;
  std::optional<FurnitureEntity> _backdrop;
  bool _isWide = false;  // the display
  Ref<AsyncContext> _backdropLoad;
  Changes _changes;
  std::map<ObjectId, Received<fbs::furniture::FurnitureEntity>> _missing;  // that nobody can show just now
  Newest _fetchingMissing;
};

// Builds an empty one, with its cameras.
class Room2DTemplate : public VirtualSceneTemplate {
 public:
  Room2DTemplate();
  VirtualCameraSettings avatarCamera, focusCamera;
  NavGridSettings navigation;
  bool isPreview = false;  // shows only what is to be photographed, before nothing

 protected:
  void ReadFields(Engine::DataReader& fields) override;
  void Build(Engine::Node& node) const override;
};

}  // namespace Vaziza::VirtualWorld
