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

}  // namespace Vaziza::UI
