/*
 * Turns panel gestures into the script events of a world. Each handler passes its event to Send,
 * which copies it into the kept event of that kind, maps places and ways from panel units to the
 * picture's, and calls the listeners. Copies are reused, so a listener sees its event change with
 * the next of the same kind. The wheel takes a shorter path and is sent by value.
 */
#include "world3d/InputService.h"

#include "device/input/InputManager.h"
#include "engine/Handle.h"
#include "engine/ui/Event.h"
#include "scripting/ScriptWorld.h"
#include "world/Room.h"
#include "world3d/WorldLinks.h"

namespace Vaziza {

bool InputService::IsAltPressed() const {
  auto* input = InputManager::Instance();
  return input && input->IsAltPressed();
}
bool InputService::IsMouseInput() const {
  auto* input = InputManager::Instance();
  // Without an input manager the answer is a mouse; with one, only ForceTouchInput makes it touch.
  return !input || !input->ForceTouchInput;
}

// Events arrive in units of the panel, from its top left.
class InputService::Gestures final : public IGestureHandler {
 public:
  Gestures(InputService& service, VirtualWorld::Room& room) : _service(service), _room(&room) {}

  void HandleTap(const TapEvent& event) override {
    // Noted before Send, so a listener that asks UserTouches finds this tap there already.
    // Pinches, drags and the wheel are not noted.
    Touch();
    Send(event, _service._tap, _service.Tapped);
  }
  void HandleLongPressBegan(const LongPressBeganEvent& event) override {
    Touch();
    Send(event, _service._longPressBegan, _service.LongPressBegan);
  }
  void HandleLongPressContinue(const LongPressContinueEvent& event) override {
    Send(event, _service._longPressContinue, _service.LongPressContinue);
  }
  void HandleLongPressEnded(const LongPressEndedEvent& event) override {
    Send(event, _service._longPressEnded, _service.LongPressEnded);
  }
  void HandlePinchBegan(const PinchGestureBegan& event) override {
    Send(event, _service._pinchBegan, _service.PinchOrDragBegan);
  }
  void HandlePinchChanged(const PinchGestureChanged& event) override {
    Send(event, _service._pinchChanged, _service.PinchOrDragChanged);
  }
  void HandlePinchEnded(const PinchGestureEnded& event) override {
    Send(event, _service._pinchEnded, _service.PinchOrDragEnded);
  }
  void HandleScrollWheel(const Engine::WheelEvent& event) override {
    if (_room) {
      // Only the place is mapped; the delta goes on as it came.
      _service.MouseWheel.SendToAll({{event.delta.x, event.delta.y}, ToPicture(event.mousePosition)});
    }
  }

 private:
  void Touch() { _service._world.Part<UserTouches>().Remember(); }
  Vector2 ToPicture(Vector2 position) const {
    const auto point = _room->PointAt(position);
    return {point.x, point.y};
  }
  // A way has no origin, so the mapped zero point is taken off again. If the mapping turned y into
  // 600 - y, a way of (0, 5) would become 595 - 600 = -5.
  Vector2 WayInPicture(Vector2 way) const { return ToPicture(way) - ToPicture({}); }

  template <class E>
  void Send(const E& event, const Kept<E>& kept, const Event<E&>& listeners) {
    if (!_room) return;
    // The handler's event stays as it was, since all changes below go into the copy.
    auto& copy = event.CloneInto(*kept.event);
    // Only pinch events have a Scale, which tells them apart here without naming their types.
    const bool isPinch = requires { copy.Scale; };
    if (!isPinch || _service._world.IsAPIVersionOrLater({1, 13, 0})) {  // older worlds turn those places themselves
      copy.Position = ToPicture(copy.Position);
      if constexpr (requires { copy.StartPosition; }) copy.StartPosition = ToPicture(copy.StartPosition);
    }
    // Ways are mapped for worlds of all versions, unlike the places above.
    if constexpr (requires { copy.DeltaPosition; }) copy.DeltaPosition = WayInPicture(copy.DeltaPosition);
    if constexpr (requires { copy.Direction; }) copy.Direction = WayInPicture(copy.Direction);
    if constexpr (requires { copy.Velocity; }) copy.Velocity = WayInPicture(copy.Velocity);
    listeners.SendToAll(copy);
  }

  InputService& _service;
  const Engine::Handle<VirtualWorld::Room> _room;
};

std::unique_ptr<IGestureHandler> InputService::Listen(VirtualWorld::Room& room) {
  return std::make_unique<Gestures>(*this, room);
}

}  // namespace Vaziza
