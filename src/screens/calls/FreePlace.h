#pragma once

namespace Vaziza {

namespace Engine {
class VisualElement;
}

namespace UI {

// How far something that floats over everything has to move along its line from a place until it lies on no text, button
// or picture: the shortest way, 0 if there is room where it is, none if there is nowhere.
std::optional<float> WayToFreePlace(const Engine::VisualElement& element, Rect place);

}  // namespace UI

}  // namespace Vaziza
