#pragma once
#include "scripting/LuaPropertyValue.h"

namespace Vaziza::Lua {

enum class LuaScriptType : int32_t { Client, Server, ClientAndServer, UI, Module, ScriptableObject };
ENUM_NAMES(LuaScriptType, Client, Server, ClientAndServer, UI, Module, ScriptableObject)

struct LuaAttribute {
  std::string Name;
  std::vector<std::string> Parameters;
};

// The first of that name; null if there is none.
const LuaAttribute* FindAttribute(std::span<const LuaAttribute> attributes, std::string_view name);

// What a script may be given where it hangs. Its first line takes the values: local speed, target = ...
struct LuaProperty {
  std::string Name;
  std::string LuaType{};  // as it is declared; empty: whatever comes
  uint64_t TypeCode = 0;
  int Index = 0;          // in its script
  Ref<const LuaPropertyValue> DefaultValue{};
  std::vector<LuaAttribute> Attributes{};

  const Kind* ManagedType() const { return FindKind(TypeCode); }  // null for scripts
  bool IsBinding() const;  // an element of the script's view, by the property's name
  bool Equals(std::string_view name, uint64_t typeCode) const { return Name == name && TypeCode == typeCode; }
  const LuaAttribute* GetAttribute(std::string_view name) const { return FindAttribute(Attributes, name); }
};

// A script as the world's files bring it.
class LuaScript {
 public:
  std::string Name;
  LuaScriptType Type = LuaScriptType::Client;
  std::string Code;  // its text
  std::string Namespace{};
  std::vector<Ref<const LuaProperty>> Properties{};
  std::vector<LuaAttribute> Attributes{};

  uint64_t TypeCode() const { return lm_Lua_GetTypeCode(Name.c_str()); }
  bool RunsOnClientAndServer() const {
    return Type == LuaScriptType::ClientAndServer || Type == LuaScriptType::Module ||
           Type == LuaScriptType::ScriptableObject;
  }
  bool RunsOnClient() const { return Type == LuaScriptType::Client || RunsOnClientAndServer(); }
  bool RunsOnServer() const { return Type == LuaScriptType::Server || RunsOnClientAndServer(); }
  const LuaProperty* GetProperty(std::string_view name) const;
  const LuaAttribute* GetAttribute(std::string_view name) const { return FindAttribute(Attributes, name); }

  ByteCode GetByteCode() const { return {Code.data(), int32_t(Code.size()), Name.c_str()}; }
};

// The value that one object has for a property.
struct SerializedPropertyValue {
  Ref<const LuaProperty> Property;
  Ref<const LuaPropertyValue> Value{};

  // Elements of a view have no value, and neither has what properties can't be.
  static SerializedPropertyValue Create(Ref<const LuaProperty> property, const std::any& value);
};

// What an object has for the property of that name, if that is declared as a T and holds one; else T's default.
template <class T>
T TryGetPropertyValue(std::span<const SerializedPropertyValue> values, std::string_view name) {
  auto found = std::ranges::find_if(values, [&](auto& one) { return one.Property->Name == name; });
  if (found == values.end() || !found->Value || found->Property->TypeCode != Convert<T>::GetKind().Code()) return T();
  return Raw<T>::As(found->Value->RawValue());
}

int32_t NewScriptView(State* state);  // "new" of a script that has an interface of its own

}  // namespace Vaziza::Lua
