/*
 * Blends two style values into one in between, and starts tweens of an element's opacity,
 * translation, scale and rotation and of an image's tint. The blends take the plain numbers out of
 * both values, mix them and wrap the result as a style value again. The element functions turn
 * plain numbers into style values and pass them to TweenStyle, which works on the inline style.
 * The image functions hand the image itself to Tween, so StyleOf does not name their target.
 */
#include "core/tween/TweenStyle.h"

#include "engine/ui/Image.h"

namespace Vaziza {

using namespace Engine;

namespace {

// From 10 to 20 at 0.25 this gives 12.5. t is not clamped: at 1.2 it gives 22, beyond the end.
float Mix(float from, float to, float t) { return (to - from) * t + from; }

StyleTranslate Pixels(Vector3 offset) { return Translate{offset.x, offset.y, offset.z}; }
StyleScale SameScale(float scale) { return Scale(Vector2{scale, scale}); }

const auto& Tint = TweenMember<&Image::TintColor, &Image::SetTintColor>;
// The cast needs no test at run time, since the argument is already known to be an Image.
Ref<Image> Share(Image& image) { return std::static_pointer_cast<Image>(image.Share()); }

}  // namespace

StyleFloat TweenKind<StyleFloat>::Mix(StyleFloat from, StyleFloat to, float t, Options) {
  // The namespace has to be named: inside this class the member Mix hides the free function.
  return Vaziza::Mix(from.Value(), to.Value(), t);
}

StyleLength TweenKind<StyleLength>::Mix(StyleLength from, StyleLength to, float t, Options) {
  // A copy of the end keeps the end's unit, and only its number is replaced. The start's number is
  // not converted: from 50 pixels to 100 percent, the middle is 75 percent.
  auto length = to.Value();
  length.SetValue(Vaziza::Mix(from.Value().Value(), length.Value(), t));
  return length;
}

StyleColor TweenKind<StyleColor>::Mix(StyleColor from, StyleColor to, float t, Options) {
  // The options are not used for mixing; they take effect in Ignore.
  return TweenKind<Color>::Mix(from.Value(), to.Value(), t, {});
}
StyleColor TweenKind<StyleColor>::Ignore(StyleColor value, StyleColor current, Options options) {
  return TweenKind<Color>::Ignore(value.Value(), current.Value(), options);
}

StyleRotate TweenKind<StyleRotate>::Mix(StyleRotate from, StyleRotate to, float t, Options) {
  // Mixes the bare numbers and does not look for the shorter way round: from 350 to 10 the middle
  // is 180.
  return Rotate{{Vaziza::Mix(from.Value().angle.value, to.Value().angle.value, t)}};
}

StyleScale TweenKind<StyleScale>::Mix(StyleScale from, StyleScale to, float t, Options) {
  return Scale(Lerp(from.Value().value, to.Value().value, t));
}

StyleTranslate TweenKind<StyleTranslate>::Mix(StyleTranslate from, StyleTranslate to, float t, Options) {
  const auto a = from.Value(), b = to.Value();
  // x and y are lengths but z is a plain number, so the three are gathered in a vector to be mixed
  // together, and all count as pixels.
  return Pixels(Lerp(Vector3{a.x.Value(), a.y.Value(), a.z}, Vector3{b.x.Value(), b.y.Value(), b.z}, t));
}

Tween TweenOpacity(VisualElement& element, float to) { return TweenStyle<StyleProperty::Opacity>(element, to); }
Tween TweenOpacity(VisualElement& element, float from, float to) {
  return TweenStyle<StyleProperty::Opacity>(element, from, to);
}

Tween TweenTranslate(VisualElement& element, const StyleTranslate& to) {
  return TweenStyle<StyleProperty::Translate>(element, to);
}
Tween TweenTranslate(VisualElement& element, const StyleTranslate& from, const StyleTranslate& to) {
  return TweenStyle<StyleProperty::Translate>(element, from, to);
}
// Pixels returns a StyleTranslate, which selects the overload for style values, so this does not
// call itself.
Tween TweenTranslate(VisualElement& element, Vector3 to) { return TweenTranslate(element, Pixels(to)); }
Tween TweenTranslate(VisualElement& element, Vector3 from, Vector3 to) {
  return TweenTranslate(element, Pixels(from), Pixels(to));
}

Tween TweenScale(VisualElement& element, const StyleScale& to) { return TweenStyle<StyleProperty::Scale>(element, to); }
Tween TweenScale(VisualElement& element, const StyleScale& from, const StyleScale& to) {
  return TweenStyle<StyleProperty::Scale>(element, from, to);
}
Tween TweenScale(VisualElement& element, float to) { return TweenScale(element, SameScale(to)); }
Tween TweenScale(VisualElement& element, float from, float to) {
  return TweenScale(element, SameScale(from), SameScale(to));
}

Tween TweenRotate(VisualElement& element, const StyleRotate& to) {
  return TweenStyle<StyleProperty::Rotate>(element, to);
}
Tween TweenRotate(VisualElement& element, const StyleRotate& from, const StyleRotate& to) {
  return TweenStyle<StyleProperty::Rotate>(element, from, to);
}

Tween TweenColor(Image& image, Color to) { return Tween::To(Tint, Share(image), to); }
Tween TweenColor(Image& image, Color from, Color to) { return Tween::FromTo(Tint, Share(image), from, to); }
Tween TweenAlpha(Image& image, float to) {
  // The three zeros are fillers, not black: IgnoreRGB leaves those channels out, and only alpha
  // moves.
  return Tween::To(Tint, Share(image), {0, 0, 0, to}, ColorOptions::IgnoreRGB);
}
Tween TweenAlpha(Image& image, float from, float to) {
  return Tween::FromTo(Tint, Share(image), {0, 0, 0, from}, {0, 0, 0, to}, ColorOptions::IgnoreRGB);
}

}  // namespace Vaziza
