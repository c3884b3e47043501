#pragma once
#include "scripting/Binding.h"
#include "scripting/SceneQueries.h"

namespace Vaziza::Lua {

// GetComponent takes a type, or the name of a script.
struct TypeOrName {
  TypeArgument type;
  OrNil<std::string> name;
};
template <>
struct Convert<TypeOrName> {
  static const Kind& GetKind() { return TypeKind; }
  static TypeOrName Get(State* state, int index) {
    if (lm_Lua_ToString(state, index)) return {{}, GetText(state, index)};
    return {Convert<TypeArgument>::Get(state, index), {}};
  }
};

// What nodes and components share. Scripts try these to find out what is there: no object, no such type and every other
// failure are nil, never an error. A known type without a hit is an empty list.
using Seeker = OrNil<SceneObject>;
using ComponentList = std::optional<std::vector<AnyComponent>>;

inline AnyComponent FindFirst(const Seeker& self, TypeArgument type, Where where, bool inactive) {
  if (!self || !*self) return {};
  auto found = FindComponents(*self->node, type, where, inactive, 1);
  return found.empty() ? AnyComponent() : found.front();
}
inline ComponentList FindEach(const Seeker& self, TypeArgument type, Where where, bool inactive) {
  if (!self || !*self || !IsKnown(type)) return std::nullopt;
  return FindComponents(*self->node, type, where, inactive);
}

template <class T>
Binding<T> WithLookups(Binding<T> binding) {
  using Inactive = std::optional<bool>;
  return binding
      .template Method<"GetComponent", [](Seeker self, TypeOrName which) {
        if (self && *self && which.name) return FindScript(*self->node, *which.name);
        return FindFirst(self, which.type, Where::Here, true);
      }>()
      .template Method<"GetComponentInChildren", [](Seeker self, TypeArgument type, Inactive inactive) {
        return FindFirst(self, type, Where::Below, inactive.value_or(false));
      }>()
      .template Method<"GetComponentInParent", [](Seeker self, TypeArgument type, Inactive inactive) {
        return FindFirst(self, type, Where::Above, inactive.value_or(false));
      }>()
      .template Method<"GetComponents", [](Seeker self, TypeArgument type) {
        return FindEach(self, type, Where::Here, true);
      }>()
      .template Method<"GetComponentsInChildren", [](Seeker self, TypeArgument type, Inactive inactive) {
        return FindEach(self, type, Where::Below, inactive.value_or(false));
      }>()
      .template Method<"GetComponentsInParent", [](Seeker self, TypeArgument type, Inactive inactive) {
        return FindEach(self, type, Where::Above, inactive.value_or(false));
      }>();
}

}  // namespace Vaziza::Lua
