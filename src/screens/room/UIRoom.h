#pragma once
#include "device/gestures/IGestureHandler.h"
#include "engine/Handle.h"
#include "screens/room/RoomStops.h"
#include "ui/UIView.h"
#include "ui/pages/ITabsUpdater.h"

namespace Vaziza {

namespace Engine {
class Image;
class Node;
struct Picture;
}  // namespace Engine
namespace VirtualWorld {
class IPlayer;
class Room;
}

namespace UI {

class UIWorld;

// The room in which the user is, with what people in it say. What fingers, wheel and mouse do goes to the room.
class UIRoom : public UIView, public ITabsUpdater {
  VIEW(UIRoom)

 public:
  void ShowVirtualWorld();  // while it does not, nothing of the room is drawn
  void HideVirtualWorld();
  // What lies over the room: at one edge, and above.
  void KeepWordsOff(std::vector<Weak<VisualElement>> columns, const Ref<VisualElement>& buttons);
  // The same room in another view: what people have said stays over their heads.
  void LetGo();
  void TakeOver(const UIRoom& before);
  bool HasIndicators() const;  // words and signs over the room
  // What the screen shows of the room, without the interface around it; with the speech and the signs in the room, or
  // without.
  Task<Ref<const Engine::Picture>> Snapshot(bool includeIndicators);
  bool SetTabsToNoLightmode() const override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;
  void OnWillDispose() override;
  void OnDispose() override;

 private:
  void AddWorld();
  void KeepWordsInSight();
  void ListenToGestures();
  void SetRoom(VirtualWorld::Room* room);
  void OnTap(const TapEvent& tap);
  void ListenToSpeech();
  void ShowIfBusy(VirtualWorld::IPlayer* player);
  template <class E>
  void ShowAt(Engine::Node* place, const E& event);

  BIND(Engine::Image, _view);
  BIND(Engine::VisualElement, _stops);
  BIND(Engine::VisualElement, _indicators);
  RoomStops _roomStops;
  std::vector<Weak<VisualElement>> _columns;
  Weak<VisualElement> _buttons;
  Ref<UIWorld> _world;
  Engine::Handle<VirtualWorld::Room> _room;
  std::unique_ptr<IGestureHandler> _gestureHandler;
  std::optional<Clock::Utc> _lastTap;  // that was not the second of two
  std::vector<Connection> _listening;
  Vector2 _size;  // when it was last seen: the room was fitted into it
};

}  // namespace UI

}  // namespace Vaziza
