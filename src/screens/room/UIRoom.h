#pragma once
#include "ui/UIView.h"
#include "world2d/RoomGestureHandler.h"

namespace Vaziza {

namespace Engine {
class Image;
}
namespace VirtualWorld {
struct ChatEvent;
}

namespace UI {

class UIWorld;

// The room in which the user is, with what people in it say. Taps, drags and the wheel go to the room.
class UIRoom : public UIView {
  VIEW(UIRoom)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDispose() override { SetRoom(nullptr); }

 private:
  void SetRoom(VirtualWorld::Room2D* room);
  void OnTap(Vector2 position);
  void OnChat(const VirtualWorld::ChatEvent& event);

  BIND(Engine::Image, _view);
  BIND(UIWorld, _world);
  VirtualWorld::Room2D* _room = nullptr;
  std::optional<VirtualWorld::RoomGestureHandler> _gestureHandler;
  std::vector<Connection> _listening;
};

}  // namespace UI

}  // namespace Vaziza
