/*
 * Binds a world's behaviours, scripts and scriptable objects to Lua, and lets scripts create
 * objects of the world's own classes. Both forms of CreateInstance end in CreateObject with a type
 * code. The class lookup, the limit and the set of created objects all go through the current
 * world.
 */
#include "bindings/base/ObjectName.h"
#include "core/Log.h"
#include "scripting/Binding.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

namespace {

constexpr double MostCreatedObjects = 10'000;

const Bound worldBehaviour = Bind<WorldBehaviour, MonoBehaviourKind>("WorldBehaviour")
    .Getter<"scene", [](WorldBehaviour& self) { return self.Scene(); }>()
    .Stored();
const Bound networkBehaviour = Bind<NetworkBehaviour, WorldBehaviour>("NetworkBehaviour").Stored();
const Bound luaBehaviour = Bind<LuaBehaviour, NetworkBehaviour>("LuaBehaviour");

struct CreatedObjects {  // by scripts: they stay until the world ends, as those in its files
  std::set<Ref<LuaScriptableObject>> all;
};

// Finds the world's own classes and nothing else.
Ref<LuaScriptableObject> CreateObject(uint64_t code, const std::string& name) {
  auto& world = ScriptWorld::Here();
  auto script = world.VM()->FindScriptType(code);
  // An unknown code and a script of another kind get the same answer: a warning and null, not an
  // error.
  if (!script || script->Type != LuaScriptType::ScriptableObject) {
    Log::Warning("ScriptableObject.CreateInstance: the world has no such class: {}", name);
    return nullptr;
  }
  auto object = std::make_shared<LuaScriptableObject>(script->Name, script);
  auto& all = world.Part<CreatedObjects>().all;
  // The count includes the new object: with 9,999 held, the value tested is 10,000, just at the
  // limit. The test stands before the insert, so a refused object is neither held nor set up.
  RequireAtMost(double(all.size() + 1), MostCreatedObjects, "objects made by scripts");
  // From here the world shares ownership, so the object is already held while its setup runs.
  all.insert(object);
  object->CreateInstance(world);
  object->Initialize(world);
  return object;
}

// A type argument brings its code along, and the code's digits stand in for the name in the
// warning. A string is turned into a code first.
const Bound scriptableObject = Bind<ScriptableObjectKind, AnyObject>("ScriptableObject")
    .Static<"CreateInstance", [](TypeArgument type) { return CreateObject(type.code, std::to_string(type.code)); },
            [](const std::string& name) { return CreateObject(lm_Lua_GetTypeCode(name.c_str()), name); }>()
    .Stored();
const Bound luaScriptableObject = Bind<LuaScriptableObject, ScriptableObjectKind>("LuaScriptableObject")
    .Getter<"name", [](LuaScriptableObject& self) { return NameOr(self.Name()); }>();

const Bound luaScript = Bind<LuaScript, ScriptableObjectKind>("LuaScript")
    .Getter<"name", [](LuaScript& self) { return NameOr(self.Name); }>()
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
