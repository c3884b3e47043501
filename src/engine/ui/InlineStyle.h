#pragma once
#include "engine/ui/StyleProperties.h"

namespace Vaziza::Engine {

class VisualElement;

template <StyleProperty P>
struct StylePropertyType;
#define P(Name, Group, member, Impact)                                                        \
  template <>                                                                                 \
  struct StylePropertyType<StyleProperty::Name> {                                             \
    using Type = StyleValue<std::remove_cvref_t<decltype(std::declval<Group##Style&>().member)>>; \
  };
VAZIZA_STYLE_PROPERTIES(P)
#undef P
template <StyleProperty P>
using StyleValueOf = typename StylePropertyType<P>::Type;

// The style that code gives one element; it beats all sheets. Reads give what was written here, Null if nothing was.
// Writing Null gives the property back to the sheets, and writing an equal value does nothing:
//
//   element->Style().SetWidth(120);
//   element->Style().SetHeight(Length::Percent(50));
//   element->Style().SetOpacity(StyleKeyword::Null);
class InlineStyle {
 public:
  explicit InlineStyle(VisualElement& element) : _element(element) {}
  InlineStyle(const InlineStyle&) = delete;

#define P(Name, ...)                                                                                   \
  StyleValueOf<StyleProperty::Name> Name() const { return Get<StyleProperty::Name>(); }                \
  void Set##Name(const StyleValueOf<StyleProperty::Name>& value) { Set<StyleProperty::Name>(value); }
  VAZIZA_STYLE_PROPERTIES(P)
#undef P

  template <StyleProperty P>
  StyleValueOf<P> Get() const {
    StyleValueOf<P> value = StyleKeyword::Null;
    if constexpr (P == StyleProperty::BackgroundImage) {
      if (_background) value = *_background;
    } else if (auto* found = Find(P)) {
      std::memcpy(&value, found->bytes, sizeof(value));
    }
    return value;
  }
  template <StyleProperty P>
  void Set(const StyleValueOf<P>& written) {
    const auto value = Cleaned(written);
    if (value == Get<P>()) return;
    if constexpr (P == StyleProperty::BackgroundImage) {
      _background = value.Keyword() == StyleKeyword::Null ? nullptr : std::make_unique<StyleBackground>(value);
      Changed(P);
    } else {
      Write(P, value.Keyword() == StyleKeyword::Null ? nullptr : &value, sizeof(value));
    }
  }

  // Calls f(value) for the property's type, with the value as it is; what f writes into it is set. For code that knows
  // properties by name alone: tweens, markup.
  template <class F>
  void Change(StyleProperty property, F&& f) {
    switch (property) {
#define P(Name, ...)                                        \
  case StyleProperty::Name: {                               \
    auto value = Get<StyleProperty::Name>();                \
    f(value);                                               \
    Set<StyleProperty::Name>(value);                        \
  } break;
      VAZIZA_STYLE_PROPERTIES(P)
#undef P
    }
  }

  template <class F>
  void ForEach(F&& f) const {  // property that is set
    for (auto& entry : _entries) f(entry.property);
    if (_background) f(StyleProperty::BackgroundImage);
  }

  InlineStyle& Overlay();  // makes the element cover its parent
  void Clear();            // gives everything back to the sheets
  bool IsEmpty() const { return _entries.empty() && !_background; }

 private:
  // What scripts build may keep a value behind its keyword. None of that is stored, and whole numbers are floats.
  template <class T>
  static StyleValue<T> Cleaned(const StyleValue<T>& value) {
    if (value.Keyword() != StyleKeyword::Undefined) return value.Keyword();
    if constexpr (std::same_as<T, int32_t>) return Saturate<int32_t>(static_cast<float>(value.Value()));
    else return value.Value();
  }

  struct Entry {
    StyleProperty property;
    alignas(4) std::byte bytes[32];  // every type but the background's is plain memory of at most this size
  };
  const Entry* Find(StyleProperty property) const;
  void Write(StyleProperty property, const void* value, size_t size);
  void Changed(StyleProperty property);

  VisualElement& _element;
  std::vector<Entry> _entries;  // by property
  std::unique_ptr<StyleBackground> _background;
};

}  // namespace Vaziza::Engine
