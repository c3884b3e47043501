#include "scripting/Binding.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

namespace {

const Bound worldBehaviour = Bind<WorldBehaviour, MonoBehaviourKind>("WorldBehaviour")
    .Getter<"scene", [](WorldBehaviour& self) { return self.Scene(); }>()
    .Stored();
const Bound networkBehaviour = Bind<NetworkBehaviour, WorldBehaviour>("NetworkBehaviour").Stored();
const Bound luaBehaviour = Bind<LuaBehaviour, NetworkBehaviour>("LuaBehaviour");

const Bound scriptableObject = Bind<ScriptableObjectKind, AnyObject>("ScriptableObject").Stored();
const Bound luaScriptableObject = Bind<LuaScriptableObject, ScriptableObjectKind>("LuaScriptableObject")
    .Getter<"name", &LuaScriptableObject::Name>();

const Bound luaScript = Bind<LuaScript, ScriptableObjectKind>("LuaScript")
    .Getter<"name", &LuaScript::Name>()
    .Getter<"fullName", &LuaScript::Name>()
    .Getter<"namespace", &LuaScript::Namespace>()
    .Getter<"propertyCount", [](LuaScript& self) { return int(self.Properties.size()); }>()
    .Getter<"runsOnClient", &LuaScript::RunsOnClient>()
    .Getter<"runsOnClientAndServer", &LuaScript::RunsOnClientAndServer>()
    .Getter<"runsOnServer", &LuaScript::RunsOnServer>()
    .Getter<"typeCode", [](LuaScript& self) { return double(self.TypeCode()); }>()
    .Stored();

}  // namespace

}  // namespace Vaziza::Lua
