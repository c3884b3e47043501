/*
 * Lets scripts create images in their own world, set what they show and tint them. Creation goes
 * through WorldElements, and the tween methods pass what the engine's tween functions return
 * through StopAtEnd before a script gets it.
 */
#include "engine/ui/Image.h"

#include "core/tween/TweenStyle.h"
#include "engine/graphics/Texture.h"
#include "scripting/Binding.h"
#include "scripting/WorldElements.h"
#include "scripting/ScriptTweens.h"

namespace Vaziza::Lua {

namespace {

using namespace Engine;

// With one value a tween is told just where to end; with two, the first is the start. The setters
// are wrapped in lambdas that fix one parameter type and drop whatever the engine's setter
// returns.
const Bound image = Bind<Image, VisualElement>("Image")
    .New<[] { return WorldElements::Here().Make<Image>(); }>()
    .StaticProperty<"ussClassName", [] { return Image::UssClassName; }>()
    .Property<"image", &Image::GetTexture, &Image::SetTexture>()
    .Property<"sprite", &Image::GetSprite, &Image::SetSprite>()
    .Property<"sourceRect", &Image::SourceRect, [](Image& image, Rect rect) { image.SetSourceRect(rect); }>()
    .Property<"uv", &Image::Uv, [](Image& image, Rect uv) { image.SetUv(uv); }>()
    .Property<"tintColor", &Image::TintColor, [](Image& image, Color color) { image.SetTintColor(color); }>()
    .Method<"TweenAlpha", [](Image& image, float to) { return StopAtEnd(TweenAlpha(image, to)); },
            [](Image& image, float from, float to) { return StopAtEnd(TweenAlpha(image, from, to)); }>("__TweenAlpha")
    .Method<"TweenColor", [](Image& image, Color to) { return StopAtEnd(TweenColor(image, to)); },
            [](Image& image, Color from, Color to) { return StopAtEnd(TweenColor(image, from, to)); }>("__TweenColor");

}  // namespace

}  // namespace Vaziza::Lua
