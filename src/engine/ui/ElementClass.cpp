/*
 * Turns attribute text into typed values and keeps the registry through which classes of elements
 * are found by name. Each ElementClass enters its own address when it is constructed, so it has to
 * live as long as the registry is used. Lookups for a class start at the class itself and go along
 * its bases, where the nearest match wins.
 */
#include "engine/ui/ElementClass.h"

#include "engine/ui/Markup.h"

namespace Vaziza::Engine {

namespace {

using Classes = std::map<std::string_view, const ElementClass*>;
// Made at the first call, so classes that are static objects in other source files can register in
// whatever order those are initialized.
Classes& AllClasses() {
  static Classes classes;
  return classes;
}

}  // namespace

bool ReadAttribute(std::string_view text, bool& value) {
  value = text == "true";
  return value || text == "false";
}

bool ReadAttribute(std::string_view text, int& value) {
  auto number = Parse<int>(text);
  if (number) value = *number;
  return number.has_value();
}

bool ReadAttribute(std::string_view text, float& value) {
  auto number = Parse<float>(text);
  if (number) value = *number;
  return number.has_value();
}

bool ReadAttribute(std::string_view text, std::string& value) {
  value = text;
  return true;
}

bool ReadAttribute(std::string_view text, Color& value) {
  auto color = ParseHexColor(text);
  if (color) value = *color;
  return color.has_value();
}

ElementClass::ElementClass(std::string_view name, ElementClass& (*base)(), Plain create,
                           std::vector<ElementAttribute> attributes)
    : _name(name), _base(base), _create(create), _attributes(std::move(attributes)) {
  // The map only views the name, and emplace keeps the first class if a name comes twice.
  AllClasses().emplace(name, this);
}

bool ElementClass::Is(const ElementClass& other) const {
  for (auto* each = this; each; each = each->Base()) {
    if (each == &other) return true;
  }
  return false;
}

const ElementAttribute* ElementClass::FindAttribute(std::string_view name) const {
  for (auto* each = this; each; each = each->Base()) {
    auto found = std::ranges::find(each->_attributes, name, &ElementAttribute::name);
    if (found != each->_attributes.end()) return &*found;
  }
  return nullptr;
}

// The nearest factory gets this class, not the one that it was set on, so it can make the derived
// kind. Without one, the class must not be abstract.
Ref<VisualElement> ElementClass::Create(const MarkupNode& node) const {
  for (auto* each = this; each; each = each->Base()) {
    if (each->_factory) return each->_factory(*this, node);
  }
  auto element = Create();
  node.ApplyTo(*element);
  return element;
}

const ElementClass* ElementClass::Find(std::string_view name) {
  auto found = AllClasses().find(name);
  return found == AllClasses().end() ? nullptr : found->second;
}

std::vector<const ElementClass*> ElementClass::All() {
  std::vector<const ElementClass*> all;
  for (auto& [name, each] : AllClasses()) all.push_back(each);
  return all;
}

}  // namespace Vaziza::Engine
