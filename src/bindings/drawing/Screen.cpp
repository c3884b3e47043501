/*
 * Tells scripts the size, density and safe area of the display, with fixed answers for the rest,
 * and works without a graphics device or a panel too.
 */
#include "device/Screen.h"

#include "engine/graphics/GraphicsDevice.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

struct ScreenKind {};  // scripts have none in their hands

// Without a graphics device the size is that of UnseenDisplay, so width, height and safe area
// still have an answer.
Vector2Int Size() {
  return Engine::GraphicsDevice::Exists() ? Engine::GraphicsDevice::Current().DisplaySize()
                                          : Engine::GraphicsDevice::UnseenDisplay;
}

Rect SafeArea() {  // in pixels from the bottom left
  const auto& covered = Screen::SafeArea();
  const auto panel = ScriptWorld::Here().Panel;
  const float scale = panel ? panel->ScaledPixelsPerPoint() : 1;
  const auto size = Size();
  // The covered edges come in points and are scaled to pixels. At a scale of 3, with 40 points
  // covered above and 20 below on a height of 2400, y is 60 and the height 2400 - 180 = 2220.
  return {covered.Left * scale, covered.Bottom * scale, float(size.x) - (covered.Left + covered.Right) * scale,
          float(size.y) - (covered.Top + covered.Bottom) * scale};
}

float Dpi() {
  const auto panel = ScriptWorld::Here().Panel;
  return panel ? panel->ScaledPixelsPerPoint() * panel->Settings()->referenceDpi : 163;
}

const Bound screen = Bind<ScreenKind>("Screen")
    .StaticProperty<"brightness", [] { return 1.0f; }>()
    .StaticProperty<"cutouts", [] { return std::vector<Rect>(); }>()
    .StaticProperty<"dpi", &Dpi>()
    .StaticProperty<"fullScreen", [] { return true; }>()
    .StaticProperty<"height", [] { return Size().y; }>().StaticProperty<"width", [] { return Size().x; }>()
    .StaticProperty<"safeArea", &SafeArea>()
    .StaticProperty<"sleepTimeout", [] { return -1; }>();  // it never sleeps

}  // namespace

}  // namespace Vaziza::Lua
