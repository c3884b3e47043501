#pragma once
#include "engine/scene/Node.h"

namespace Vaziza {

// Around what the renderers of the node and of all below it cover in the world; without any, no size at its place.
Bounds GetMaxRendererBounds(const Engine::Node& node);

}  // namespace Vaziza
