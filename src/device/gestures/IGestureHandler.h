#pragma once

namespace Vaziza {

namespace Engine {
struct WheelEvent;
}
struct LongPressBeganEvent;
struct LongPressContinueEvent;
struct LongPressEndedEvent;
struct PinchGestureBegan;
struct PinchGestureChanged;
struct PinchGestureEnded;
struct TapEvent;

// A room or a world that the user touches. Positions are on the panel of the element that shows it.
class IGestureHandler {
 public:
  virtual ~IGestureHandler() = default;
  virtual void HandlePinchBegan(const PinchGestureBegan& event) = 0;
  virtual void HandlePinchChanged(const PinchGestureChanged& event) = 0;
  virtual void HandlePinchEnded(const PinchGestureEnded& event) = 0;
  virtual void HandleScrollWheel(const Engine::WheelEvent& event) = 0;
  virtual void HandleTap(const TapEvent& event) = 0;
  virtual void HandleLongPressBegan(const LongPressBeganEvent& event) = 0;
  virtual void HandleLongPressContinue(const LongPressContinueEvent& event) = 0;
  virtual void HandleLongPressEnded(const LongPressEndedEvent& event) = 0;
};

}  // namespace Vaziza
