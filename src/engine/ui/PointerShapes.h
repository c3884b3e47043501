#pragma once
#include "engine/window/Window.h"

namespace Vaziza::Engine {

class Panel;
class VisualElement;

// How the mouse looks over the element and all in it that has no shape of its own. An arrow is none.
void SetPointerShape(VisualElement& element, PointerShape shape);
PointerShape PointerShapeOf(const VisualElement& element);  // its own, whatever it stands in
void ShowPointerShape(const Panel& panel, Window& window);  // for where the mouse is now

}  // namespace Vaziza::Engine
