/*
 * Binds the style values, which hold either a keyword or a real value. One template gives each of
 * them constructors, equality, a text form and the keyword and value properties; the table at the
 * end says which types each can be made from.
 */
#include "engine/ui/StyleValues.h"

#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using namespace Engine;

template <class S, class V>
S From(V value) {
  return S(value);
}
template <class S, class V>
bool AreEqual(S a, V b) {
  // The right side is turned into a style value first, so a StyleColor can be compared with a
  // plain Color.
  return a == S(b);
}
template <class S>
bool Equals(S& a, S b) {
  return a == b;
}
template <class S>
std::string TextOf(S& value) {
  const auto keyword = value.Keyword();
  // Undefined means that a real value is held. Any other keyword is printed by its name, or by its
  // number if it has none.
  if (keyword != StyleKeyword::Undefined) {
    const auto name = Vaziza::NameOf(keyword);
    return name.empty() ? fmt::to_string(int(keyword)) : std::string(name);
  }
  // Numbers have no ToString of their own here, so fmt prints them: a StyleInt of 5 gives "5".
  if constexpr (std::is_arithmetic_v<typename S::ValueType>) return fmt::to_string(value.Value());
  else return ToString(value.Value());
}

// V: what one can be made from, in the order in which that is tried.
template <class S, class... V>
Binding<S> BindStyleValue(const char* name) {
  auto binding = Bind<S>(name);
  // StyleColor alone gets a second overload, with the plain Color ahead of the style value.
  if constexpr (std::same_as<S, StyleColor>) {
    binding.template Operator<"__eq", &AreEqual<S, Color>, &AreEqual<S, S>>();
  } else {
    binding.template Operator<"__eq", &AreEqual<S, S>>();
  }
  binding.template New<&From<S, V>...>()
      .template Text<&TextOf<S>>()
      .template Property<"keyword", &S::Keyword, &S::SetKeyword>()
      .template Property<"value", &S::Value, &S::SetValue>()
      .template Method<"Equals", &Equals<S>>();
  return binding;
}

// The order of the types after the first is the order of the constructors: StyleLength tries a
// Length, then a keyword, then a bare number. Moving a type can change which constructor an
// argument reaches.
const Bound styleValues[] = {
    BindStyleValue<StyleColor, Color, StyleKeyword>("StyleColor"),
    BindStyleValue<StyleFloat, StyleKeyword, float>("StyleFloat"),
    BindStyleValue<StyleInt, StyleKeyword, int32_t>("StyleInt"),
    BindStyleValue<StyleLength, Engine::Length, StyleKeyword, float>("StyleLength"),
    BindStyleValue<StyleRotate, Rotate, StyleKeyword>("StyleRotate"),
    BindStyleValue<StyleScale, Scale, StyleKeyword, Vector2>("StyleScale"),
    BindStyleValue<StyleBackgroundPosition, BackgroundPosition, StyleKeyword>("StyleBackgroundPosition"),
    BindStyleValue<StyleBackgroundRepeat, BackgroundRepeat, StyleKeyword>("StyleBackgroundRepeat"),
    BindStyleValue<StyleBackgroundSize, BackgroundSize, StyleKeyword>("StyleBackgroundSize"),
    BindStyleValue<StyleTextShadow, StyleKeyword, TextShadow>("StyleTextShadow"),
    BindStyleValue<StyleTransformOrigin, StyleKeyword, TransformOrigin>("StyleTransformOrigin"),
    BindStyleValue<StyleTranslate, StyleKeyword, Translate>("StyleTranslate"),
};

}  // namespace

}  // namespace Vaziza::Lua
