#pragma once
#include "engine/graphics/Picture.h"

namespace Vaziza {

// The next picture that the display gets, in its own size.
Task<Ref<const Engine::Picture>> CaptureScreen();

}  // namespace Vaziza
