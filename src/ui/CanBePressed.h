#pragma once

namespace Vaziza {

namespace Engine {
class VisualElement;
}

namespace UI {

// Whether a press on the element itself does something, rather than keep touches from what lies behind.
bool CanBePressed(const Engine::VisualElement& element);

}  // namespace UI

}  // namespace Vaziza
