/*
 * Keeps a pointer shape on an element as a user property and finds the one to show by climbing
 * from the picked element through its physical parents. The nearest shape other than an arrow
 * wins; if none is found, the window gets the arrow.
 */
#include "engine/ui/PointerShapes.h"

#include "engine/ui/Panel.h"
#include "engine/ui/VisualElement.h"
#include "engine/window/InputQueue.h"

namespace Vaziza::Engine {

constexpr std::string_view ShapeKey = "pointer-shape";

void SetPointerShape(VisualElement& element, PointerShape shape) {
  element.SetUserProperty(ShapeKey, shape == PointerShape::Arrow ? std::any() : shape);
}

PointerShape PointerShapeOf(const VisualElement& element) {
  const auto* shape = element.GetUserProperty(ShapeKey);
  return shape ? std::any_cast<PointerShape>(*shape) : PointerShape::Arrow;
}

static PointerShape ShapeOver(const VisualElement* element) {
  // A disabled element shows the arrow at once, even if something above it has a shape.
  if (!element || !element->EnabledInHierarchy()) return PointerShape::Arrow;
  for (; element; element = element->PhysicalParent()) {
    if (const auto shape = PointerShapeOf(*element); shape != PointerShape::Arrow) return shape;
  }
  return PointerShape::Arrow;
}

void ShowPointerShape(const Panel& panel, Window& window) {
  const auto place = panel.Space().ToPanel(InputQueue::Current().PointerPosition());
  window.SetPointerShape(ShapeOver(panel.Pick({place.x, place.y})));
}

}  // namespace Vaziza::Engine
