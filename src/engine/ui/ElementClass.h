#pragma once
#include "engine/ui/StyleValues.h"

namespace Vaziza::Engine {

class VisualElement;
class MarkupNode;

// Reads an attribute's text. False if it is none of this type.
bool ReadAttribute(std::string_view text, bool& value);
bool ReadAttribute(std::string_view text, int& value);
bool ReadAttribute(std::string_view text, float& value);
bool ReadAttribute(std::string_view text, std::string& value);
bool ReadAttribute(std::string_view text, Color& value);
template <NamedEnum E>
bool ReadAttribute(std::string_view text, E& value) {
  auto read = ParseEnum<E>(text);
  value = read.value_or(value);
  return read.has_value();
}

// What markup may write on an element. What it leaves out keeps the value that the class gives it.
// Attributes are set in the order in which classes declare them, those of the base first.
struct ElementAttribute {
  template <class T, class R, class V>
  ElementAttribute(std::string_view name, R (T::*set)(V))
      : name(name), read([set](VisualElement& element, std::string_view text) {
          std::remove_cvref_t<V> value{};
          if (!ReadAttribute(text, value)) return false;
          (static_cast<T&>(element).*set)(std::move(value));
          return true;
        }) {}
  ElementAttribute(std::string_view name, bool (*read)(VisualElement&, std::string_view)) : name(name), read(read) {}

  std::string_view name;  // "max-lines"
  std::function<bool(VisualElement&, std::string_view text)> read;
};

// Describes a class of elements: by its name to style sheets, markup and the log, by its base to whoever looks for
// elements of a kind. ELEMENT and ELEMENT_CLASS make one.
class ElementClass {
 public:
  using Plain = Ref<VisualElement> (*)();  // none for abstract classes
  // Makes what a template mentions and applies the node's attributes to it.
  using Factory = std::function<Ref<VisualElement>(const ElementClass&, const MarkupNode&)>;

  ElementClass(std::string_view name, ElementClass& (*base)(), Plain create,
               std::vector<ElementAttribute> attributes = {});

  std::string_view Name() const { return _name; }  // without the namespace: "UILabel"
  const ElementClass* Base() const { return _base ? &_base() : nullptr; }
  bool Is(const ElementClass& other) const;  // the same, or derived from it
  bool IsAbstract() const { return !_create; }
  Ref<VisualElement> Create() const { return _create(); }
  std::span<const ElementAttribute> Attributes() const { return _attributes; }  // without those of the base
  const ElementAttribute* FindAttribute(std::string_view name) const;           // of this class or a base

  // For this class and those derived from it, unless they have their own. At first a plain instance is made.
  void SetFactory(Factory factory) { _factory = std::move(factory); }
  Ref<VisualElement> Create(const MarkupNode& node) const;

  static const ElementClass* Find(std::string_view name);
  static std::vector<const ElementClass*> All();

 private:
  std::string_view _name;
  ElementClass& (*_base)();
  Plain _create;
  std::vector<ElementAttribute> _attributes;
  Factory _factory;
};

// In the header, first in the class:            ELEMENT(Slider)
// In the source, with what markup may write:    ELEMENT_CLASS(Slider, VisualElement, {"value", &Slider::SetValue})
#define ELEMENT(Name)                                                                            \
 public:                                                                                         \
  static ::Vaziza::Engine::ElementClass& StaticClass();                                          \
  const ::Vaziza::Engine::ElementClass& Class() const override { return Name::StaticClass(); } \
                                                                                                 \
 private:

#define ELEMENT_CLASS(Name, Base, ...)                                                             \
  static ::Vaziza::Engine::ElementClass s_class##Name{                                             \
      #Name, &Base::StaticClass,                                                                   \
      []() -> ::Vaziza::Ref<::Vaziza::Engine::VisualElement> { return ::Vaziza::Engine::Make<Name>(); }, \
      {__VA_ARGS__}};                                                                              \
  ::Vaziza::Engine::ElementClass& Name::StaticClass() { return s_class##Name; }

// The same for a class that markup cannot make.
#define ABSTRACT_ELEMENT_CLASS(Name, Base, ...)                                                               \
  static ::Vaziza::Engine::ElementClass s_class##Name{#Name, &Base::StaticClass, nullptr, {__VA_ARGS__}}; \
  ::Vaziza::Engine::ElementClass& Name::StaticClass() { return s_class##Name; }

}  // namespace Vaziza::Engine
