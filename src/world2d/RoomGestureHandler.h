#pragma once
#include "ui/gestures/DragPinchGesture.h"

namespace Vaziza::VirtualWorld {

class Room2D;

// Moves the view of a room: fingers drag and spread it, the wheel zooms, and with the Alt key a drag turns it where that
// is possible. Positions are on the panel of the element that shows the room.
class RoomGestureHandler {
 public:
  RoomGestureHandler(Room2D& room, const Engine::VisualElement& element) : _room(room), _element(element) {}

  void HandlePinchBegan();
  void HandlePinchChanged(const PinchFields& pinch);
  void HandlePinchEnded(const PinchEndedFields& pinch);
  void HandleScrollWheel(float delta);
  void HandleTap(Vector2 position);

 private:
  static constexpr float MaxVelocity = 400;  // of a fling, in units a second

  Engine::DisplayPoint ToDisplay(Vector2 position) const;
  Vector3 ToWorld(Vector2 position) const;  // on the room's floor
  Vector2 AdjustValueForRoomBounds(Vector2 delta) const;
  bool DragShouldRotateTheCamera() const;
  void ResetZoomStartValues();

  Room2D& _room;
  const Engine::VisualElement& _element;
  float _scale = 1, _startZoom = 1;  // since two fingers began to spread
  bool _wasPinching = false;
};

}  // namespace Vaziza::VirtualWorld
