#pragma once
#include "engine/graphics/Texture.h"

namespace Vaziza::Engine {

// Colours and depth of a picture, into another one of the same size, which has a depth, too.
void CopyWithDepth(const Ref<RenderTexture>& from, const Ref<RenderTexture>& to);

// The colours alone, half as high and wide, to a place in another picture. Each pixel there is the mean of four.
void CopyHalved(const Ref<RenderTexture>& from, const Ref<RenderTexture>& to, Vector2Int place);

}  // namespace Vaziza::Engine
