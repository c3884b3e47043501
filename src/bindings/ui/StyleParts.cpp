/*
 * Binds the small values that make up transforms, backgrounds and text shadows. BindPart gives
 * each type equality, a text form and an Equals method, and the statement that calls it then adds
 * constructors and members. Most members are plain fields, so a write changes just the script's
 * object until that is assigned to a style again.
 */
#include "engine/ui/StyleValues.h"
#include "scripting/Binding.h"

// What transforms, backgrounds and shadows are made of.
namespace Vaziza::Lua {

namespace {

using namespace Engine;
using L = Engine::Length;

// Serves the == operator, which takes both sides by value; Equals below is the method form, whose
// first parameter is the object it is called on.
template <class T>
bool AreEqual(T a, T b) {
  return a == b;
}
template <class T>
bool Equals(T& a, T b) {
  return a == b;
}
template <class T>
std::string TextOf(T& value) {
  return ToString(value);
}

// Starts every binding in this file, so a part bound through it needs ==, Equals and ToString for
// its type. The binding is returned by value for the caller to go on chaining.
template <class T>
Binding<T> BindPart(const char* name) {
  auto binding = Bind<T>(name);
  binding.template Operator<"__eq", &AreEqual<T>>().template Text<&TextOf<T>>().template Method<"Equals", &Equals<T>>();
  return binding;
}

const Bound rotate = BindPart<Rotate>("Rotate")
    .New<[](Angle angle) { return Rotate{angle}; }>()
    .Static<"None", &Rotate::None>()
    .Field<"angle", &Rotate::angle>();

// Takes a Vector2 or a Vector3, and Scale's own constructors decide what becomes of the third
// number.
const Bound scale = BindPart<Scale>("Scale")
    .New<[](Vector2 value) { return Scale(value); }, [](Vector3 value) { return Scale(value); }>()
    .Static<"None", &Scale::None>()
    .Field<"value", &Scale::value>();

const Bound translate = BindPart<Translate>("Translate")
    .New<[](L x, L y) { return Translate{x, y}; }, [](L x, L y, float z) { return Translate{x, y, z}; }>()
    .Static<"None", &Translate::None>()
    .Field<"x", &Translate::x>().Field<"y", &Translate::y>().Field<"z", &Translate::z>();

const Bound transformOrigin = BindPart<TransformOrigin>("TransformOrigin")
    .New<[](L x, L y) { return TransformOrigin{x, y}; }, [](L x, L y, float z) { return TransformOrigin{x, y, z}; }>()
    .Static<"Initial", [] { return TransformOrigin(); }>()
    .Field<"x", &TransformOrigin::x>().Field<"y", &TransformOrigin::y>().Field<"z", &TransformOrigin::z>();

// With a keyword alone, the offset is a default Length.
const Bound backgroundPosition = BindPart<BackgroundPosition>("BackgroundPosition")
    .New<[](BackgroundPositionKeyword keyword) { return BackgroundPosition{keyword, {}}; },
         [](BackgroundPositionKeyword keyword, L offset) { return BackgroundPosition{keyword, offset}; }>()
    .Field<"keyword", &BackgroundPosition::keyword>().Field<"offset", &BackgroundPosition::offset>();

const Bound backgroundRepeat = BindPart<BackgroundRepeat>("BackgroundRepeat")
    .New<[](Repeat x, Repeat y) { return BackgroundRepeat{x, y}; }>()
    .Field<"x", &BackgroundRepeat::x>().Field<"y", &BackgroundRepeat::y>();

// Either a size type or two lengths make one. Members go through accessors here, not fields, so
// BackgroundSize itself handles a change from one form to the other.
const Bound backgroundSize = BindPart<BackgroundSize>("BackgroundSize")
    .New<[](BackgroundSizeType type) { return BackgroundSize(type); }, [](L x, L y) { return BackgroundSize(x, y); }>()
    .Property<"sizeType", &BackgroundSize::SizeType, &BackgroundSize::SetSizeType>()
    .Property<"x", &BackgroundSize::X, &BackgroundSize::SetX>()
    .Property<"y", &BackgroundSize::Y, &BackgroundSize::SetY>();

const Bound textShadow = BindPart<TextShadow>("TextShadow")  // scripts get one from a StyleTextShadow
    .Field<"offset", &TextShadow::offset>().Field<"blurRadius", &TextShadow::blurRadius>()
    .Field<"color", &TextShadow::color>();

}  // namespace

}  // namespace Vaziza::Lua
