#pragma once
#include "engine/graphics/Texture.h"

namespace Vaziza::Engine {

// Colours and depth of a picture, into another one of the same size, which has a depth, too.
void CopyWithDepth(const Ref<RenderTexture>& from, const Ref<RenderTexture>& to);

}  // namespace Vaziza::Engine
