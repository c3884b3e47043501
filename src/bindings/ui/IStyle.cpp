/*
 * Binds an element's inline style for scripts, one property for each entry of
 * VAZIZA_STYLE_PROPERTIES. The list macro expands to one Add call per entry; the script name is
 * worked out at compile time, and the value type decides which getter and setters go with it. All
 * of them are added to a single binding that a lambda builds when the static is initialised.
 */
#include "engine/graphics/Texture.h"
#include "engine/ui/InlineStyle.h"
#include "scripting/Binding.h"

namespace Vaziza::Lua {

namespace {

using namespace Engine;

// Scripts call them as the members are called here, but for a few that carry a prefix.
constexpr bool HasPrefix(StyleProperty property) {
  using enum StyleProperty;
  constexpr StyleProperty prefixed[] = {
      BackgroundImageTintColor, FontStyleAndWeight, OverflowClipBox, ParagraphSpacing, SliceBottom,
      SliceLeft, SliceRight, SliceScale, SliceTop, TextAlign, TextOutlineColor, TextOutlineWidth, TextOverflowPosition};
  return std::ranges::find(prefixed, property) != std::end(prefixed);
}
template <size_t a, size_t b>
constexpr auto Joined(const char (&first)[a], const char (&second)[b]) {
  // Both sizes count a closing zero, so one is taken off: "unity" (6) and "TextAlign" (10) need 15
  // characters, 14 letters and the zero that comes over with the second part.
  char joined[a + b - 1] = {};
  std::copy_n(second, b, std::copy_n(first, a - 1, joined));
  return Name<a + b - 1>(joined);
}
template <StyleProperty property, size_t size>
constexpr auto ScriptName(const char (&name)[size]) {
  if constexpr (HasPrefix(property)) {
    return Joined("unity", name);
  } else {
    Name<size> result(name);
    // Moves an ASCII capital to its small letter, BackgroundImage to backgroundImage, so an entry
    // of the list has to begin with A to Z.
    result.text[0] += 'a' - 'A';
    return result;
  }
}
template <Name name>
constexpr auto SetterName = Joined("__set_", name.text);  // in errors

template <StyleProperty property>
auto ReadPlain(InlineStyle& style) {
  return style.Get<property>().Value();
}
template <StyleProperty property, class V>
void Write(InlineStyle& style, V value) {
  style.Set<property>(value);
}

template <StyleProperty property, Name name, class... Plain>
void AddValue(Binding<InlineStyle>& binding) {  // takes plain values besides those with a keyword
  binding.template Getter<name, &InlineStyle::Get<property>>()
      .template Setter<name, &Write<property, Plain>..., &InlineStyle::Set<property>>(SetterName<name>.text);
}

template <StyleProperty property, Name name>
void Add(Binding<InlineStyle>& binding) {
  using T = typename StyleValueOf<property>::ValueType;
  // This case must come before the general one: scripts deal in a bare Texture2D, not a
  // Background. The cast gives null when there is no texture or it is of another kind, and writing
  // leaves the other two sources null.
  if constexpr (property == StyleProperty::BackgroundImage) {
    binding.template Getter<name, [](InlineStyle& style) {
      return std::dynamic_pointer_cast<Texture2D>(style.BackgroundImage().Value().texture);
    }>().template Setter<name, [](InlineStyle& style, Ref<Texture2D> texture) {
      style.SetBackgroundImage(Background{std::move(texture), nullptr, nullptr});
    }>();
  } else if constexpr (std::is_enum_v<T>) {
    // Enums go in and out as bare values, so a keyword of the style value does not show here.
    binding.template Getter<name, &ReadPlain<property>>().template Setter<name, &Write<property, T>>();
  } else if constexpr (std::same_as<T, Engine::Length>) {
    AddValue<property, name, T, float>(binding);
  } else if constexpr (std::same_as<T, Scale>) {
    AddValue<property, name, T, Vector2>(binding);
  } else {
    AddValue<property, name, T>(binding);
  }
}

const Bound style = [] {
  auto binding = Bind<InlineStyle>("IStyle");
#define P(Name, ...) Add<StyleProperty::Name, ScriptName<StyleProperty::Name>(#Name)>(binding);
  VAZIZA_STYLE_PROPERTIES(P)
#undef P
  return binding;
}();

}  // namespace

}  // namespace Vaziza::Lua
