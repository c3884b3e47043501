#pragma once
#include "engine/graphics/Picture.h"

namespace Engine {
class VisualElement;
}

namespace Vaziza {

// The next picture that the display gets, in its own size.
Task<Ref<const Engine::Picture>> CaptureScreen();

// Nothing of the panel is seen but these elements and what is in them, until it goes: no notice that has just come.
class OnlyVisible {
 public:
  explicit OnlyVisible(std::vector<Ref<Engine::VisualElement>> elements);
  OnlyVisible(const OnlyVisible&) = delete;
  ~OnlyVisible();

 private:
  const std::vector<Ref<Engine::VisualElement>> _elements;
  Ref<Engine::VisualElement> _root;
};

}  // namespace Vaziza
