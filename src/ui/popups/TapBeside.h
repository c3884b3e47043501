#pragma once
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

// What a press on the ground around something does. It has to begin there: a finger may slide off what lies on it, and
// a mouse that marks a text may let go anywhere.
inline void BindPressBeside(Engine::VisualElement& ground, std::function<void()> close) {
  const auto isBeside = std::make_shared<bool>(false);
  ground.RegisterCallback<Engine::PointerDownEvent>([isBeside, &ground](Engine::PointerDownEvent& down) {
    *isBeside = down.Target().get() == &ground;
  }).Keep();
  BindPress(ground, [isBeside, close = std::move(close)] {
    if (*isBeside) close();
  }, {.effect = PressEffect::NONE, .sound = false});
}

// For what closes with a tap beside it: whoever opened it with two clicks doesn't close it with the second one.
inline std::function<void()> UnlessJustOpened(std::function<void()> close) {
  return [close = std::move(close), openedAt = Clock::Current().Seconds()] {
    if (Clock::Current().Seconds() - openedAt > 0.4) close();
  };
}

}  // namespace Vaziza::UI
