/*
 * Registers the enumerations of styles and elements for scripts, each by one BindEnum call that
 * runs while the static array is built.
 */
#include "engine/ui/StyleValues.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using namespace Engine;

// The text is the name that scripts use, so changing it breaks those that rely on it, even if the
// C++ type stays. Engine::Wrap is written in full to pick the engine's type whatever else Wrap may
// mean here.
const Bound enumerations[] = {
    BindEnum<Align>("Align"),
    BindEnum<AngleUnit>("AngleUnit"),
    BindEnum<BackgroundPositionKeyword>("BackgroundPositionKeyword"),
    BindEnum<BackgroundSizeType>("BackgroundSizeType"),
    BindEnum<DisplayStyle>("DisplayStyle"),
    BindEnum<FlexDirection>("FlexDirection"),
    BindEnum<FontStyle>("FontStyle"),
    BindEnum<Justify>("Justify"),
    BindEnum<Overflow>("Overflow"),
    BindEnum<OverflowClipBox>("OverflowClipBox"),
    BindEnum<PickingMode>("PickingMode"),
    BindEnum<Position>("Position"),
    BindEnum<Repeat>("Repeat"),
    BindEnum<StyleKeyword>("StyleKeyword"),
    BindEnum<TextAnchor>("TextAnchor"),
    BindEnum<TextOverflow>("TextOverflow"),
    BindEnum<TextOverflowPosition>("TextOverflowPosition"),
    BindEnum<TrickleDown>("TrickleDown"),
    BindEnum<Visibility>("Visibility"),
    BindEnum<WhiteSpace>("WhiteSpace"),
    BindEnum<Engine::Wrap>("Wrap"),
};

}  // namespace

}  // namespace Vaziza::Lua
