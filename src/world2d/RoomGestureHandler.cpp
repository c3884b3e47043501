#include "world2d/RoomGestureHandler.h"

#include "device/gestures/DragPinchGesture.h"
#include "device/gestures/GestureEvents.h"
#include "device/input/InputManager.h"
#include "engine/scene/SceneCamera.h"
#include "world2d/Room2D.h"
#include "world2d/RoomController2D.h"

namespace Vaziza::VirtualWorld {

Vector3 RoomGestureHandler::ToWorld(Vector2 position) const {
  return _room.AvatarCamera->ScreenPositionToWorldPoint(*_room.Camera(), _room.PointAt(position));
}

bool RoomGestureHandler::DragShouldRotateTheCamera() const {
  auto* input = InputManager::Instance();
  return _room.CanRotate() && input && input->IsAltPressed();
}

void RoomGestureHandler::ResetZoomStartValues() {
  _startZoom = _room.AvatarCamera->Zoom();
  _scale = 1;
}

// What would take the room further out of sight does not count.
Vector2 RoomGestureHandler::AdjustValueForRoomBounds(Vector2 delta) const {
  const auto camera = _room.Camera()->Now();
  const Vector3 c = _room.WorldBounds.center, e = _room.WorldBounds.extents;
  auto at = [&](float x, float y, float z) { return camera.WorldToViewport({c.x + x, c.y + y, c.z + z}); };
  const Vector3 left = at(-e.x, -e.y, e.z), right = at(e.x, e.y, -e.z);
  const Vector3 low = at(-e.x, -e.y, -e.z), high = at(e.x, e.y, e.z);
  if ((left.x > 1 && delta.x > 0) || (right.x < 0 && delta.x < 0)) delta.x = 0;
  if ((low.y > 1 && delta.y < 0) || (high.y < 0 && delta.y > 0)) delta.y = 0;
  return delta;
}

void RoomGestureHandler::HandlePinchBegan(const PinchGestureBegan& pinch) {
  _room.UseAvatarCamera();
  ResetZoomStartValues();
  _wasPinching = false;
  _room.AvatarCamera->ResetInertia();
  if (!pinch.IsPinching) Drag(pinch);  // in a slow frame, a finger goes far before it is known to drag
}

void RoomGestureHandler::Drag(const PinchFields& pinch) {
  auto& camera = *_room.AvatarCamera;
  if (DragShouldRotateTheCamera()) {
    const auto now = _room.PointAt(pinch.Position), before = _room.PointAt(pinch.Position - pinch.DeltaPosition);
    camera.Rotate(*_room.Camera(), {now.x - before.x, now.y - before.y});
  } else {
    Vector3 way = ToWorld(pinch.Position) - ToWorld(pinch.Position - AdjustValueForRoomBounds(pinch.DeltaPosition));
    way.y = 0;
    if (Dot(way, way) > 1e-10f) camera.Pan(camera.BlendedTarget(), way * -1, 0);
  }
}

void RoomGestureHandler::HandlePinchChanged(const PinchGestureChanged& pinch) {
  auto& camera = *_room.AvatarCamera;
  Drag(pinch);
  if (pinch.IsPinching) {
    if (!_wasPinching) ResetZoomStartValues();
    camera.ZoomScaled(_startZoom, pinch.Scale, 0);
    // What lies between the fingers stays there. Beside a sheet, the target isn't in the middle.
    const float zoomed = camera.Zoom() / _startZoom;
    const auto size = _room.Camera()->settings.PixelSize();
    const Vector3 middle = camera.ScreenPositionToWorldPoint(*_room.Camera(), {float(size.x) / 2, float(size.y) / 2});
    camera.SetTarget(camera.BlendedTarget() - (middle - ToWorld(pinch.Position)) * (_scale / zoomed - 1), 0);
    _scale = zoomed;
    _room.HandleCameraZoomed();
  }
  _wasPinching = pinch.IsPinching;
}

void RoomGestureHandler::HandlePinchEnded(const PinchGestureEnded& pinch) {
  if (DragShouldRotateTheCamera()) return;
  Vector2 velocity = AdjustValueForRoomBounds(pinch.Velocity);
  velocity = {std::clamp(velocity.x, -MaxVelocity, MaxVelocity), std::clamp(velocity.y, -MaxVelocity, MaxVelocity)};
  _room.AvatarCamera->ApplyInertia(ToWorld(pinch.Position) - ToWorld(pinch.Position + velocity));
}

void RoomGestureHandler::HandleScrollWheel(const Engine::WheelEvent& event) {
  if (event.delta.y == 0) return;  // it was moved sideways
  if (event.delta.y < 0) _room.AvatarCamera->ZoomIn(0);
  else _room.AvatarCamera->ZoomOut(0);
  _room.HandleCameraZoomed();
}

RoomController2D* RoomGestureHandler::Controller() const { return dynamic_cast<RoomController2D*>(_room.Controller()); }

void RoomGestureHandler::HandleTap(const TapEvent& tap) {
  if (auto* controller = Controller()) controller->HandleTap(_room.PointAt(tap.Position));
}
void RoomGestureHandler::HandleLongPressBegan(const LongPressBeganEvent& press) {
  if (auto* controller = Controller()) controller->HandleLongPressBegan(_room.PointAt(press.Position));
}
void RoomGestureHandler::HandleLongPressContinue(const LongPressContinueEvent&) {
  if (auto* controller = Controller()) controller->HandleLongPressContinue();
}
void RoomGestureHandler::HandleLongPressEnded(const LongPressEndedEvent& press) {
  if (auto* controller = Controller()) controller->HandleLongPressEnded(!press.Cancelled);
}

}  // namespace Vaziza::VirtualWorld
