/*
 * Turns drags, pinches and the wheel into movements of the room's AvatarCamera, and hands taps and
 * long presses on to the controller. A pinch gesture passes through began, changed and ended, and
 * _wasPinching and _startZoom carry its zoom from one change to the next. The beginning has to
 * come first: it puts the avatar camera to use, stops a fling that is still running and clears
 * _wasPinching.
 */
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
  // Asked anew at each step of a drag, so pressing Alt halfway changes from moving to turning.
  auto* input = InputManager::Instance();
  return _room.CanRotate() && input && input->IsAltPressed();
}

// What is in the middle of what can be seen stays there, also beside a sheet.
void RoomGestureHandler::KeepMiddle(float zoomed) const {
  // The factor is the new zoom divided by the old one. From zoom 5 to 4 it is 0.8, and an offset.x
  // of 2 becomes 1.6.
  const Vector3 offset = _room.AvatarCamera->Offset();
  _room.AvatarCamera->SetOffset({offset.x * zoomed, offset.y * zoomed, offset.z});
}

// What would take the room further out of sight does not count.
Vector2 RoomGestureHandler::AdjustValueForRoomBounds(Vector2 delta) const {
  const auto camera = _room.Camera()->Now();
  const Vector3 c = _room.WorldBounds.center, e = _room.WorldBounds.extents;
  auto at = [&](float x, float y, float z) { return camera.WorldToViewport({c.x + x, c.y + y, c.z + z}); };
  // Corners are compared in viewport units, where 0 to 1 is visible. With left.x at 1.2 the whole
  // room is past the right edge, so a delta.x of 5 becomes 0 while one of -5 still brings it back.
  // The signs for y are the other way round, because delta.y grows downwards.
  const Vector3 left = at(-e.x, -e.y, e.z), right = at(e.x, e.y, -e.z);
  const Vector3 low = at(-e.x, -e.y, -e.z), high = at(e.x, e.y, e.z);
  if ((left.x > 1 && delta.x > 0) || (right.x < 0 && delta.x < 0)) delta.x = 0;
  if ((low.y > 1 && delta.y < 0) || (high.y < 0 && delta.y > 0)) delta.y = 0;
  return delta;
}

void RoomGestureHandler::HandlePinchBegan(const PinchGestureBegan& pinch) {
  _room.UseAvatarCamera();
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
    // Both points are projected with the same camera, and the target goes the opposite way, so
    // that the floor follows the finger. Without height in it, the target stays on its level.
    Vector3 way = ToWorld(pinch.Position) - ToWorld(pinch.Position - AdjustValueForRoomBounds(pinch.DeltaPosition));
    way.y = 0;
    if (Dot(way, way) > 1e-10f) camera.Pan(camera.BlendedTarget(), way * -1, 0);
  }
}

void RoomGestureHandler::HandlePinchChanged(const PinchGestureChanged& pinch) {
  auto& camera = *_room.AvatarCamera;
  const Vector3 target = camera.BlendedTarget();
  Drag(pinch);
  if (pinch.IsPinching) {
    // Each Scale applies to the zoom at which the pinch began, not to that of the last frame, or
    // the factors would pile up.
    if (!_wasPinching) _startZoom = camera.Zoom();
    const float before = camera.Zoom();
    camera.ZoomScaled(_startZoom, pinch.Scale, 0);
    // A smaller zoom is nearer. From 5 to 4, zoomed is 0.8, so a target 10 away from the fingers
    // moves 2 towards them.
    const float zoomed = camera.Zoom() / before;
    KeepMiddle(zoomed);
    // What lies between the fingers stays there.
    camera.SetTarget(camera.BlendedTarget() - (target - ToWorld(pinch.Position)) * (1 - zoomed), 0);
    _room.HandleCameraZoomed();
  }
  _wasPinching = pinch.IsPinching;
}

void RoomGestureHandler::HandlePinchEnded(const PinchGestureEnded& pinch) {
  // A turn ends without a fling.
  if (DragShouldRotateTheCamera()) return;
  Vector2 velocity = AdjustValueForRoomBounds(pinch.Velocity);
  velocity = {std::clamp(velocity.x, -MaxVelocity, MaxVelocity), std::clamp(velocity.y, -MaxVelocity, MaxVelocity)};
  _room.AvatarCamera->ApplyInertia(ToWorld(pinch.Position) - ToWorld(pinch.Position + velocity));
}

void RoomGestureHandler::HandleScrollWheel(const Engine::WheelEvent& event) {
  if (event.delta.y == 0) return;  // it was moved sideways
  auto& camera = *_room.AvatarCamera;
  const float before = camera.Zoom();
  if (event.delta.y < 0) camera.ZoomIn(0);
  else camera.ZoomOut(0);
  KeepMiddle(camera.Zoom() / before);
  _room.HandleCameraZoomed();
}

// Null while the room has no controller or one of another kind; taps and presses then do nothing.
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
