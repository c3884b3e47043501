#pragma once
#include "scripting/LuaPropertyValue.h"

namespace Vaziza::Lua {

enum class LuaScriptType : int32_t { Client, Server, ClientAndServer, UI, Module, ScriptableObject };
ENUM_NAMES(LuaScriptType, Client, Server, ClientAndServer, UI, Module, ScriptableObject)

struct LuaAttribute {
  std::string Name;
  std::vector<std::string> Parameters;
};

// What a script may be given where it hangs. Its first line takes the values: local speed, target = ...
struct LuaProperty {
  std::string Name;
  uint64_t TypeCode = 0;
  Ref<const LuaPropertyValue> DefaultValue{};
  std::vector<LuaAttribute> Attributes{};

  bool IsBinding() const;  // an element of the script's view, by the property's name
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
  const LuaAttribute* GetAttribute(std::string_view name) const;

  ByteCode GetByteCode() const { return {Code.data(), int32_t(Code.size()), Name.c_str()}; }
};

// The value that one object has for a property.
struct SerializedPropertyValue {
  Ref<const LuaProperty> Property;
  Ref<const LuaPropertyValue> Value{};
};

int32_t NewScriptView(State* state);  // "new" of a script that has an interface of its own

}  // namespace Vaziza::Lua
