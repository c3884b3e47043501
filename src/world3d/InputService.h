#pragma once
#include "device/gestures/DragPinchGesture.h"
#include "device/gestures/Gestures.h"
#include "device/gestures/IGestureHandler.h"

namespace Vaziza {

namespace Lua {
class ScriptWorld;
}
namespace VirtualWorld {
class Room;
}

// One step of a wheel, as scripts hear of it.
struct WorldWheelEvent {
  Vector2 delta, position;
};

// What fingers do in a world, for its scripts: in pixels of the picture, from the bottom left. Those who keep an event
// find the next one of its kind in it.
class InputService {
 public:
  explicit InputService(Lua::ScriptWorld& world) : _world(world) {}

  Event<TapEvent&> Tapped;
  Event<LongPressBeganEvent&> LongPressBegan;
  Event<LongPressContinueEvent&> LongPressContinue;
  Event<LongPressEndedEvent&> LongPressEnded;
  Event<PinchGestureBegan&> PinchOrDragBegan;
  Event<PinchGestureChanged&> PinchOrDragChanged;
  Event<PinchGestureEnded&> PinchOrDragEnded;
  Event<WorldWheelEvent> MouseWheel;

  bool IsAltPressed() const;
  bool IsMouseInput() const;  // the user points with a mouse

  std::unique_ptr<IGestureHandler> Listen(VirtualWorld::Room& room);  // of the element that shows the room

 private:
  class Gestures;
  template <class E>
  struct Kept {
    Ref<E> event = std::make_shared<E>();
  };

  Lua::ScriptWorld& _world;
  Kept<TapEvent> _tap;
  Kept<Vaziza::LongPressBeganEvent> _longPressBegan;
  Kept<Vaziza::LongPressContinueEvent> _longPressContinue;
  Kept<Vaziza::LongPressEndedEvent> _longPressEnded;
  Kept<PinchGestureBegan> _pinchBegan;
  Kept<PinchGestureChanged> _pinchChanged;
  Kept<PinchGestureEnded> _pinchEnded;
};

}  // namespace Vaziza
