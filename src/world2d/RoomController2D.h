#pragma once
#include "engine/ScreenSpace.h"
#include "net/Envelope.h"
#include "world/RoomController.h"
#include "world2d/TapIndicator.h"
#include "world2d/characters/Avatar2D.h"
#include "world2d/characters/LongPress.h"

namespace Vaziza::Signals {
struct AvatarCollisionEvent;
struct RoomTip;
}

namespace Vaziza::VirtualWorld {

class Furniture;

// Drives an isometric room while the user visits it.
class RoomController2D final : public RoomController {
 public:
  explicit RoomController2D(Room2D& room);
  ~RoomController2D() override;

  // A finger, or the mouse, on the room. What lies nearest and can be used takes it; otherwise the avatar walks there.
  void HandleTap(Engine::DisplayPoint point);
  bool HandleTap(Entity& entity, Vector3 position);  // of one that lies there; false: what is behind it has its turn
  void CenterCamera();  // on the user's avatar; who only watches sees the whole room
  bool HandleIndicatorAction(Entity& entity);  // goes there and does what its sign offers; false: there is no way
  bool Visit(Entity& entity, std::function<void()> onArrival);  // false: there is no way
  bool IsAsking() const;  // the servers, for something that the user wants to do
  std::exception_ptr TakeRefusal() { return std::exchange(_refusal, nullptr); }  // of a step or a seat, if any
  void HandleLongPressBegan(Engine::DisplayPoint point);
  void HandleLongPressContinue() { _longPress.Continue(); }
  void HandleLongPressEnded(bool successful) { _longPress.End(successful); }
  void Press(Entity& entity);  // with a key, which does what is most useful: a tap, or with people a long press

  Ref<EmoteItem> LoopingEmote() const override { return _loopingEmote; }
  void PlayEmote(const Ref<EmoteItem>& item, bool loop, bool userSelected) override;
  void StopEmote(bool userSelected) override;
  void SendChat(const Ref<User>& from, const Ref<User>& to, std::string message) override;
  void SendLeaveRoomRequest() override;
  static void SendLeaveRoomRequest(const std::string& roomId);  // also for a room that never came to be
  void CenterCameraOnPlayer(IPlayer& player) override;

 private:
  template <class T>
  void Listen(void (RoomController2D::*handle)(const T& event)) {
    _listening.push_back(Signal::AddListener<ServerMessage<T>>([this, handle](auto& message) {
      Guarded([&] { (this->*handle)(*message.Content); });
    }));
  }
  void OnFloorHit(const fbs::networking::socket::room::iso::FloorHitEvent& event);
  void OnAnchorHit(const fbs::networking::socket::room::iso::AnchorHitEvent& event);
  void OnFurnitureUse(const fbs::networking::socket::room::iso::FurnitureUseEventV2& event);
  void OnChat(const fbs::networking::socket::room::VWChatEvent& event);
  void OnIndicator(const fbs::networking::socket::room::SetIndicatorEvent& event);
  void OnEmote(const fbs::networking::socket::room::AvatarEmoteEvent& event);
  void OnIdleAnimation(const fbs::networking::socket::room::IdleAnimationChangedEvent& event);
  void OnReaction(const fbs::networking::socket::room::SentReactionEvent& event);
  void OnTip(const Signals::RoomTip& tip);
  void OnRoomBoosted(const fbs::networking::socket::room::RoomBoostedEvent& event);
  void OnCollision(const Signals::AvatarCollisionEvent& collision);
  void OnAvatarChanged(const fbs::networking::socket::room::AvatarChangedEvent& event);

  Avatar2D* LocalAvatar() const;
  void ShowWay(Avatar2D& avatar, Vector3 destination);
  bool MoveTo(Avatar2D& avatar, Vector3 position);
  bool TryAnchor(Avatar2D& avatar, Entity& entity, Vector3 position);
  bool TryFurniture(Avatar2D& avatar, Furniture& furniture, Vector3 position);
  bool IsTaken(const Avatar2D& avatar, Vector3 place) const;  // by somebody else
  Ref<const INavPath> FindPlaceAt(Avatar2D& avatar, const Furniture& furniture, Ref<const INavPath> path) const;
  Ref<const INavPath> StopNearEnd(Avatar2D& avatar, Ref<const INavPath> path, float reach) const;
  bool TryTip(Entity& entity);
  bool TryTurn(Avatar2D& avatar, const RoomRaycastHit& hit);
  Task<> UseFurniture(std::string id, fbs::furniture::FurnitureVWAction action, bool isInstant);
  void SendFloorHit(Vector3 position, Vector3 direction);
  void ReturnToGranted(Avatar2D& avatar);
  static void Lead(Avatar2D& avatar, Vector3 position, std::optional<Vector3> direction = {});
  static void Lead(Avatar2D& avatar, Anchor2D& anchor);
  void LeadToSeat(Avatar2D& avatar, ObjectId piece, int index);
  void KeepRefusal();
  void SendIdleAnimation(std::string animation);
  void Run(std::function<Task<>()> work);  // ends with the room

  Room2D& _room;
  Ref<EmoteItem> _loopingEmote;
  Engine::Handle<TapIndicator> _tapIndicator;
  Engine::Handle<Anchor2D> _ownAnchor;  // which the server gave the user last
  std::deque<Vector3> _steps;           // of the user, which the server may tell the room
  int _lastStep = 0;
  std::map<ObjectId, std::pair<ObjectId, int>> _seatsToCome;  // of people who sit on what still loads here
  struct Standpoint {
    Vector3 place;
    Engine::Handle<Anchor2D> seat;  // none: on the floor
  };
  std::optional<Standpoint> _granted;  // where the others see the user
  std::exception_ptr _refusal;
  LongPress _longPress{[this](Entity& entity) { HandleIndicatorAction(entity); }};
  std::vector<Ref<AsyncContext>> _running;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::VirtualWorld
