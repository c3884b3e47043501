#pragma once
#include "device/gestures/IGestureHandler.h"
#include "engine/ScreenSpace.h"
#include "rooms/RoomBoost.h"
#include "world/Entity.h"
#include "world/IRoom.h"
#include "world/VirtualScene.h"

namespace Vaziza {

class WireBuilder;

namespace Engine {
class Collider;
class VisualElement;
}  // namespace Engine

namespace VirtualWorld {

class INavManager;
class RoomController;

// What a ray meets in a room.
struct RoomRaycastHit {
  Engine::Handle<VirtualWorld::Entity> Entity{};  // none: something that is no part of the room's life
  Vector3 Position{}, Normal{};
  float Distance = 0;
  bool MeshHit = false;  // what is seen of it, not only the space around
  Engine::Handle<Engine::Collider> Collider{};
};

struct RoomRaycastOptions {
  std::optional<uint32_t> Layers{};  // all but the preview layer
  bool IsDetailed = true;            // holes in pictures are holes
  const Entity* Ignored = nullptr;
};

// A scene in which avatars stand, of whatever kind: a two-dimensional room, a three-dimensional world, the closet.
class Room : public VirtualScene, public IRoom {
 public:
  static constexpr int PreviewLayer = 31;  // of what is only there to be photographed
  static constexpr float HitTestLength = 300;

  static Room* Current();  // the one that the user has joined; may be none

  explicit Room(const VirtualSceneSettings& settings = {});
  ~Room() override;

  // --- What is known of it
  Engine::SceneCamera* Camera() const override { return VirtualScene::Camera(); }
  Ref<RoomInfo> Info() const override { return _info; }
  std::string Id() const;          // empty until there is info
  std::string InstanceId() const;  // by which servers know this room, in requests and pushes
  virtual bool Is3D() const { return false; }
  virtual bool CanRotate() const { return Is3D(); }
  bool IsOwner(const User* user) const;
  bool IsModerator(const IPlayer* player) const;
  virtual bool CanDesign() const { return _canDesign; }
  virtual bool CanModerate() const { return _canModerate; }
  virtual bool IsDesigning() const { return false; }
  bool IsLoaded() const { return _loadedAt.has_value(); }
  bool IsAnybodyDressing();  // what they wear has yet to come
  std::optional<Clock::Utc> LoadedAt() const { return _loadedAt; }
  void MarkLoaded() { _loadedAt = Clock::Current().UtcNow(); }
  Task<> HandlePostRoomJoinAsync();  // once the user is in; never fails
  std::vector<Ref<const RoomBoost>> Boosts() const override;  // that go on, the one that ends last first
  void AddBoost(Ref<const RoomBoost> boost) { _boosts.push_back(std::move(boost)); }

  // --- Who and what is in it
  EntityCollection& Entities() { return _entities; }
  virtual Engine::Node& CharacterTransform() { return Owner(); }  // below which avatars and pets stand
  virtual void RemoveEntity(Entity& entity);  // throws for one that is elsewhere
  RoomController* Controller() const { return _controller.get(); }
  virtual INavManager* NavManager() const;  // may be none
  virtual void BuildNavigation() = 0;
  Bounds WorldBounds;

  // --- Places
  virtual Vector3 ClientToServer(Vector3 position) const { return position; }  // both are local to the room
  virtual Vector3 ServerToClient(Vector3 position) const { return position; }
  flatbuffers::Offset<fbs::geometry::Vec3> ClientToServer(Vector3 position, WireBuilder& builder) const;
  Vector3 ServerToClient(const fbs::geometry::Vec3* position) const;

  // --- Its cameras
  Engine::Handle<VirtualCamera> AvatarCamera, FocusCamera;
  void UseFocusCamera();
  void UseAvatarCamera();
  virtual void FitInto(Vector2) {}  // a display of that size, as it is seen best
  // What the avatar camera looks at stays in sight beside those parts of the screen, which something covers: at the
  // right, or the left if that is negative, and below.
  void LeaveFree(Vector2 covered, float blendTime = 0.3f);
  void HandlePinchBegin();
  virtual void HandlePinchUpdate(float scale);

  // --- What a ray meets, in the order in which a tap means it
  std::vector<RoomRaycastHit> Raycast(const Ray& ray, const RoomRaycastOptions& options = {});
  std::vector<RoomRaycastHit> Raycast(Engine::DisplayPoint point, const RoomRaycastOptions& options = {});

  // --- For screens and chat
  Ref<EmoteItem> LoopingEmote() const override;
  const std::string& OwnedRoomId() const override { return _ownedRoomId; }
  float IndicatorOpacity() const override { return 1; }
  virtual void SetIndicatorContainer(const Ref<Engine::VisualElement>&) {}
  virtual std::unique_ptr<IGestureHandler> CreateGestureHandler() { return nullptr; }  // none if nothing in it answers
  bool SendChat(const Ref<User>& from, const Ref<User>& to, std::string message) override;
  void PlayEmote(const Ref<EmoteItem>& item, bool loop, bool userSelected) override;
  void StopEmote(bool userSelected) override;
  void SidebarPlayerTapped(IPlayer& player) override;
  float ProximityChatMaxVolumeDistance = 7, ProximityChatMinVolumeDistance = 10;

  void Dispose() override;

 protected:
  virtual void UpdateWorldBounds() = 0;
  Vector2 Covered() const { return _covered; }

  Ref<RoomInfo> _info;
  std::vector<std::string> _moderatorIds;
  std::string _ownedRoomId;
  bool _canModerate = false, _canDesign = false;
  std::unique_ptr<RoomController> _controller;

 private:
  EntityCollection _entities;
  std::optional<Clock::Utc> _loadedAt;
  std::vector<Ref<const RoomBoost>> _boosts;
  float _pinchZoomStart = 0;
  Vector2 _covered;
};

}  // namespace VirtualWorld

}  // namespace Vaziza
