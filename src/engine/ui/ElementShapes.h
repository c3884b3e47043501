#pragma once
#include "engine/ui/ElementInternals.h"
#include "engine/ui/InterfaceAssets.h"

namespace Vaziza::Engine {

// Background, picture and border as the style says. What the element paints itself is not in it.
void AddStyledBox(InterfaceShapes& shapes, const ElementInternals& element, const MeshPurpose& purpose,
                  InterfaceAssets& assets);
CornerRadii RadiiOf(const BoxStyle& style, Vector2 size);

}  // namespace Vaziza::Engine
