/*
 * Connects the tween system to the inline styles of elements. TweenKind tells how two values of a
 * style type are mixed, StyleProvider reads and writes one property, and StyleOf names the style
 * as the target. TweenStyle puts these together for a property chosen at compile time, and the
 * named functions below it are shortcuts for particular properties. Tweens of an image's tint have
 * the image as their target instead.
 */
#pragma once
#include "core/tween/Tween.h"
#include "engine/ui/VisualElement.h"

// Tweens of the inline style of an element. A start that is not given is what the inline style says, and 0 or none if
// it says nothing. Tween::Stop(StyleOf(element)) stops them, but not those of the element's own members.
namespace Vaziza {

namespace Engine {
// Declared only, since references are enough here; code that calls members of Image needs its
// header.
class Image;
}

// The Ref points at the style but shares ownership with the element, because the style is a part
// of it and has no count of its own.
inline TweenTargetOf<Engine::InlineStyle> StyleOf(Engine::VisualElement& element) {
  return Ref<Engine::InlineStyle>(element.Share(), &element.Style());
}

// These specializations have to be declared before anything that would instantiate TweenKind for
// the same types, such as a call of TweenStyle.
template <>
struct TweenKind<Engine::StyleFloat> {
  using Options = NoOptions;
  static Engine::StyleFloat Mix(Engine::StyleFloat from, Engine::StyleFloat to, float t, Options);
};
template <>
struct TweenKind<Engine::StyleLength> {  // in the unit of the end
  using Options = NoOptions;
  static Engine::StyleLength Mix(Engine::StyleLength from, Engine::StyleLength to, float t, Options);
};
// The one style type here with options: a tween can leave out some channels, which Ignore settles
// after the colours are unwrapped.
template <>
struct TweenKind<Engine::StyleColor> {
  using Options = ColorOptions;
  static Engine::StyleColor Mix(Engine::StyleColor from, Engine::StyleColor to, float t, Options);
  static Engine::StyleColor Ignore(Engine::StyleColor value, Engine::StyleColor current, Options options);
};
template <>
struct TweenKind<Engine::StyleRotate> {  // degrees
  using Options = NoOptions;
  static Engine::StyleRotate Mix(Engine::StyleRotate from, Engine::StyleRotate to, float t, Options);
};
template <>
struct TweenKind<Engine::StyleScale> {
  using Options = NoOptions;
  static Engine::StyleScale Mix(Engine::StyleScale from, Engine::StyleScale to, float t, Options);
};
template <>
struct TweenKind<Engine::StyleTranslate> {  // pixels
  using Options = NoOptions;
  static Engine::StyleTranslate Mix(Engine::StyleTranslate from, Engine::StyleTranslate to, float t, Options);
};

// Has no state of its own: the style comes with each call, so one object serves every element.
template <Engine::StyleProperty P>
class StyleProvider final : public ValueProvider<Engine::InlineStyle, Engine::StyleValueOf<P>> {
 public:
  // Being constexpr, it lets the shared object below be ready before other static objects are
  // built.
  constexpr StyleProvider() = default;
  Engine::StyleValueOf<P> GetValue(Engine::InlineStyle& style) const override { return style.Get<P>(); }
  void SetValue(Engine::InlineStyle& style, const Engine::StyleValueOf<P>& value) const override {
    style.Set<P>(value);
  }
};
// One object for each property in the whole program, since it is inline. It outlives the function
// that starts a tween, so a tween may go on referring to it.
template <Engine::StyleProperty P>
inline const StyleProvider<P> TweenStyleMember;

// Any property that is a number, a length or a colour: TweenStyle<StyleProperty::Width>(*element, 0, 120)
template <Engine::StyleProperty P>
Tween TweenStyle(Engine::VisualElement& element, const Engine::StyleValueOf<P>& to,
                 typename TweenKind<Engine::StyleValueOf<P>>::Options options = {}) {
  // The caller names P, which fixes the types of the value and of the options. A plain 120 can
  // therefore convert to a length for a width.
  return Tween::To(TweenStyleMember<P>, StyleOf(element), to, options);
}
// The type of the third argument tells the two overloads apart: a style value here, options in the
// one above.
template <Engine::StyleProperty P>
Tween TweenStyle(Engine::VisualElement& element, const Engine::StyleValueOf<P>& from,
                 const Engine::StyleValueOf<P>& to,
                 typename TweenKind<Engine::StyleValueOf<P>>::Options options = {}) {
  return Tween::FromTo(TweenStyleMember<P>, StyleOf(element), from, to, options);
}

Tween TweenOpacity(Engine::VisualElement& element, float to);
Tween TweenOpacity(Engine::VisualElement& element, float from, float to);
Tween TweenTranslate(Engine::VisualElement& element, const Engine::StyleTranslate& to);
Tween TweenTranslate(Engine::VisualElement& element, const Engine::StyleTranslate& from,
                     const Engine::StyleTranslate& to);
Tween TweenTranslate(Engine::VisualElement& element, Vector3 to);  // pixels
Tween TweenTranslate(Engine::VisualElement& element, Vector3 from, Vector3 to);
Tween TweenScale(Engine::VisualElement& element, const Engine::StyleScale& to);
Tween TweenScale(Engine::VisualElement& element, const Engine::StyleScale& from, const Engine::StyleScale& to);
// The same factor for x and y.
Tween TweenScale(Engine::VisualElement& element, float to);
Tween TweenScale(Engine::VisualElement& element, float from, float to);
Tween TweenRotate(Engine::VisualElement& element, const Engine::StyleRotate& to);
Tween TweenRotate(Engine::VisualElement& element, const Engine::StyleRotate& from, const Engine::StyleRotate& to);

Tween TweenColor(Engine::Image& image, Color to);  // of the tint
Tween TweenColor(Engine::Image& image, Color from, Color to);
// Red, green and blue of the tint stay out of the tween.
Tween TweenAlpha(Engine::Image& image, float to);
Tween TweenAlpha(Engine::Image& image, float from, float to);

}  // namespace Vaziza
