#pragma once
#include "device/gestures/IGestureHandler.h"

namespace Vaziza {
struct PinchFields;
}

namespace Vaziza::VirtualWorld {

class Room2D;
class RoomController2D;

// Moves the view of a room: fingers drag and spread it, the wheel zooms, and with the Alt key a drag turns it where that
// is possible. Taps and long presses go to the room's controller.
class RoomGestureHandler final : public IGestureHandler {
 public:
  explicit RoomGestureHandler(Room2D& room) : _room(room) {}

  void HandlePinchBegan(const PinchGestureBegan& pinch) override;
  void HandlePinchChanged(const PinchGestureChanged& pinch) override;
  void HandlePinchEnded(const PinchGestureEnded& pinch) override;
  void HandleScrollWheel(const Engine::WheelEvent& event) override;
  void HandleTap(const TapEvent& tap) override;
  void HandleLongPressBegan(const LongPressBeganEvent& press) override;
  void HandleLongPressContinue(const LongPressContinueEvent& press) override;
  void HandleLongPressEnded(const LongPressEndedEvent& press) override;

 private:
  static constexpr float MaxVelocity = 400;  // of a fling, in units a second

  Vector3 ToWorld(Vector2 position) const;  // on the room's floor
  Vector2 AdjustValueForRoomBounds(Vector2 delta) const;
  RoomController2D* Controller() const;
  bool DragShouldRotateTheCamera() const;
  void Drag(const PinchFields& pinch);
  void KeepMiddle(float zoomed) const;

  Room2D& _room;
  float _startZoom = 1;  // when two fingers began to spread
  bool _wasPinching = false;
};

}  // namespace Vaziza::VirtualWorld
