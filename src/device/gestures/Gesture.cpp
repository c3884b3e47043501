#include "device/gestures/Gesture.h"

#include "device/gestures/GestureRecognizer.h"
#include "engine/FrameLoop.h"

namespace Vaziza {

void Gesture::Reset() {
  _startFrame = 0;
  _state = GestureState::Possible;
}

void Gesture::NoteStart() { _startFrame = Engine::FrameLoop::Current().Time().frame; }

Ref<Engine::VisualElement> Gesture::Target() const { return _recognizer ? _recognizer->Target() : nullptr; }

void Gesture::SetEnabled(bool enabled) {
  if (std::exchange(_isEnabled, enabled) != enabled) OnEnabled(enabled);
}

}  // namespace Vaziza
