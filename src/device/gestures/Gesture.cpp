/*
 * Holds what gestures have in common: the frame in which they began, their state, their target and
 * whether they are enabled.
 */
#include "device/gestures/Gesture.h"

#include "device/gestures/GestureManager.h"
#include "engine/FrameLoop.h"

namespace Vaziza {

void Gesture::Reset() {
  _startFrame = 0;
  _state = GestureState::Possible;
}

void Gesture::NoteStart() { _startFrame = Engine::FrameLoop::Current().Time().frame; }

void Gesture::NoteClick(const Touch& touch) const {
  auto* manager = GestureManager::Instance();
  if (const auto target = Target(); manager && target) manager->LastClicked.Note(*target, touch.Position());
}

Ref<Engine::VisualElement> Gesture::Target() const { return _recognizer ? _recognizer->Target() : nullptr; }

void Gesture::SetEnabled(bool enabled) {
  // OnEnabled hears of changes only, and the flag has its new value by then.
  if (std::exchange(_isEnabled, enabled) != enabled) OnEnabled(enabled);
}

}  // namespace Vaziza
