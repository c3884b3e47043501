/*
 * Turns the client's descriptions of types into Lua tables and metatables, and makes the values by
 * which scripts hold objects and structs. Register copies the members of the base, lays the type's
 * own over them and keeps the results by reference. Reads and writes by scripts then land in
 * ReadMember, WriteMember or WriteStatic, which find a delegate in those tables and run it through
 * CallDelegate. PushObject and ForgetValue share the count in an object's values, which decides
 * when the object may go.
 */
#include "native/scripts/Machine.h"

namespace Vaziza::Lua {

namespace {

int CallMember(lua_State* L) {
  return CallDelegate(L, reinterpret_cast<MethodDelegate>(lua_touserdata(L, lua_upvalueindex(1))));
}

// The type's value goes in front of the arguments: new(5) reaches the delegate as the type and 5.
int CreateOfType(lua_State* L) {  // "new" of a script's own class asks which class that is
  lua_pushvalue(L, lua_upvalueindex(2));
  lua_insert(L, 1);
  return CallMember(L);
}

// Calls the accessor of that name, if the table has one; self is the only argument left, or the value as well.
bool CallAccessor(lua_State* L, int table, int arguments, int& results) {
  // The key is at 2 in both metamethods' arguments. The table is an upvalue's pseudo-index, so
  // pushing does not shift it.
  lua_pushvalue(L, 2);
  lua_rawget(L, table);
  auto* accessor = lua_touserdata(L, -1);
  if (!accessor) {
    lua_pop(L, 1);
    return false;
  }
  lua_settop(L, arguments);
  results = CallDelegate(L, reinterpret_cast<MethodDelegate>(accessor));
  return true;
}

// A key that is not text shows as "?", since lua_tostring would give null for most other kinds.
// luaL_error does not return.
int NoSuchMember(lua_State* L, const BoundType& type) {
  return luaL_error(L, "'%s' of %s cannot be set", lua_type(L, 2) == LUA_TSTRING ? lua_tostring(L, 2) : "?",
                    type.name.c_str());
}

// Looks through getters, then methods, then static getters, and last the variables of the object's
// script, so a script cannot hide a member of its type. For a type's own value the first table is
// empty and ObjectAt gives null, which ends the search before the variables.
int ReadMember(lua_State* L) {
  int results = 0;
  if (CallAccessor(L, lua_upvalueindex(1), 1, results)) return results;
  lua_pushvalue(L, 2);
  lua_rawget(L, lua_upvalueindex(2));
  if (!lua_isnil(L, -1)) return 1;
  if (CallAccessor(L, lua_upvalueindex(3), 0, results)) return results;  // what belongs to the type
  auto* object = ObjectAt(L, 1);
  // What is returned is the nil that the search for a method left on top.
  if (!object || !object->environment) return 1;
  lua_rawgeti(L, LUA_REGISTRYINDEX, object->environment->tableRef);
  lua_pushvalue(L, 2);
  // A raw read, so a name that the script has not set gives nil and does not fall back to the
  // common variables.
  lua_rawget(L, -2);
  return 1;
}

int WriteMember(lua_State* L) {
  lua_pushvalue(L, 2);
  lua_rawget(L, lua_upvalueindex(1));
  if (auto* setter = lua_touserdata(L, -1)) {
    lua_settop(L, 3);
    // Takes out the key, leaving self and value for the setter.
    lua_remove(L, 2);
    CallDelegate(L, reinterpret_cast<MethodDelegate>(setter));
    return 0;
  }
  auto* object = ObjectAt(L, 1);
  auto& type = *static_cast<const BoundType*>(lua_touserdata(L, lua_upvalueindex(2)));
  if (!object || !object->environment) return NoSuchMember(L, type);
  lua_settop(L, 3);
  lua_rawgeti(L, LUA_REGISTRYINDEX, object->environment->tableRef);
  // The table takes the place of self, so the stack is table, key, value, just as rawset needs it.
  lua_replace(L, 1);
  lua_rawset(L, 1);
  return 0;
}

int WriteStatic(lua_State* L) {
  lua_pushvalue(L, 2);
  lua_rawget(L, lua_upvalueindex(1));
  auto* setter = lua_touserdata(L, -1);
  if (!setter) return NoSuchMember(L, *static_cast<const BoundType*>(lua_touserdata(L, lua_upvalueindex(2))));
  lua_settop(L, 3);
  // The value replaces the type at 1 and the key is cut off, so a static setter gets the value
  // alone.
  lua_replace(L, 1);
  lua_settop(L, 1);
  CallDelegate(L, reinterpret_cast<MethodDelegate>(setter));
  return 0;
}

int TypeName(lua_State* L) {
  lua_pushstring(L, static_cast<const BoundType*>(lua_touserdata(L, lua_upvalueindex(1)))->name.c_str());
  return 1;
}

int ForgetValue(lua_State* L) {  // collected: nothing of the client may be called from here
  auto* object = static_cast<NativeObject*>(static_cast<NativeValue*>(lua_touserdata(L, 1))->of);
  auto& machine = MachineOf(L);
  // The object may have got another value since this one was made, so only the last to go counts.
  if (--object->values > 0) return 0;
  // Without a hold by the client nobody else needs the object, and it ends here. A held one stays
  // and can be pushed again; if it is weak, it is queued, because its destructor callback must not
  // run during collection.
  if (!object->isHeld) {
    machine.objects.erase(object);
    delete object;
  } else if (object->isWeak) {
    machine.dropped.push_back(object);
  }
  return 0;
}

void Push(lua_State* L, int reference) { lua_rawgeti(L, LUA_REGISTRYINDEX, reference); }

void Overlay(lua_State* L, int reference) {  // all of that table onto the one on top
  if (reference == LUA_NOREF) return;
  Push(L, reference);
  lua_pushnil(L);
  while (lua_next(L, -2)) {
    // The stack is target, source, key, value. A second key goes below the value for rawset to
    // take, and the first stays for lua_next. The target is then at -5.
    lua_pushvalue(L, -2);
    lua_insert(L, -2);
    lua_rawset(L, -5);
  }
  lua_pop(L, 1);
}

// The table of a type's own members on top of those of its base. How they are called is up to the function.
template <class F>
int Members(lua_State* L, int base, const Method* own, F push) {
  // The base is copied first so that the type's own members replace those of the same name. As the
  // copy is flat, a lookup takes one step however deep the bases go.
  lua_newtable(L);
  Overlay(L, base);
  for (; own && own->name; ++own) {
    lua_pushlightuserdata(L, reinterpret_cast<void*>(own->delegate));
    push();
    lua_setfield(L, -2, own->name);
  }
  return luaL_ref(L, LUA_REGISTRYINDEX);
}

// The upvalues must lie on top with the table right below them; the closure takes them off.
void SetClosure(lua_State* L, const char* name, lua_CFunction function, int upvalues) {
  lua_pushcclosure(L, function, upvalues);
  lua_setfield(L, -2, name);
}

void Register(Machine& machine, const TypeInfo& info) {
  auto* L = machine.main;
  auto* base = FindType(machine, info.baseTypeCode);
  // Stands in where there is no base, so the calls of Members need no case for it.
  static const BoundType none;
  auto& from = base ? *base : none;
  // Closures and values keep bare pointers to the type, so it lives on the heap, where growth of
  // the map does not move it.
  auto& type = *(machine.types[info.typeCode] = std::make_unique<BoundType>());
  type.name = info.name, type.code = info.typeCode, type.flags = info.flags, type.size = info.size, type.base = base;

  *static_cast<NativeValue*>(lua_newuserdata(L, sizeof(NativeValue))) = {TypeCode, S(L), &type};
  int value = lua_gettop(L);

  // Accessors stay plain pointers, which CallAccessor and the write functions read and call
  // themselves.
  auto accessor = [] {};
  auto method = [L] { lua_pushcclosure(L, CallMember, 1); };
  type.getters = Members(L, from.getters, info.instanceGetters, accessor);
  type.setters = Members(L, from.setters, info.instanceSetters, accessor);
  type.methods = Members(L, from.methods, info.instanceMethods, method);
  type.metaMethods = Members(L, from.metaMethods, info.metaMethods, method);  // == wants the very same function
  type.staticGetters = Members(L, from.staticGetters, info.staticGetters, accessor);
  type.staticSetters = Members(L, from.staticSetters, info.staticSetters, accessor);
  type.staticMethods = Members(L, from.staticMethods, info.staticMethods, [&] {
    lua_pushvalue(L, value);
    // Both functions get the delegate and the type's value as upvalues, but CallMember uses only
    // the first.
    lua_pushcclosure(L, info.instanceMethods ? CallMember : CreateOfType, 2);
  });
  // A type's own "new" must be the first of its static methods. Only that name is checked, and
  // otherwise "new" is cleared from the table, wherever it came from.
  if (!info.staticMethods || !info.staticMethods->name || info.staticMethods->name != std::string_view("new")) {
    Push(L, type.staticMethods);
    lua_pushnil(L);
    lua_setfield(L, -2, "new");  // that of the base makes something else
  }

  // What values answer: their own members, then those of the type.
  lua_newtable(L);
  Overlay(L, type.metaMethods);
  // Finds a base's __tostring as well, since Members has copied it.
  lua_getfield(L, -1, "__tostring");
  bool hasText = !lua_isnil(L, -1);
  lua_pop(L, 1);
  if (!hasText) {
    lua_pushlightuserdata(L, &type);
    SetClosure(L, "__tostring", TypeName, 1);
  }
  Push(L, type.getters);
  lua_newtable(L);
  Overlay(L, type.staticMethods);
  // Laid on last, so an instance method wins over a static one of the same name.
  Overlay(L, type.methods);
  Push(L, type.staticGetters);
  SetClosure(L, "__index", ReadMember, 3);
  Push(L, type.setters);
  lua_pushlightuserdata(L, &type);
  SetClosure(L, "__newindex", WriteMember, 2);
  // getmetatable gives scripts this false instead of the table, and setmetatable raises an error.
  lua_pushboolean(L, false);
  lua_setfield(L, -2, "__metatable");
  // Structs go without, as they have no object whose values could be counted.
  if (!(type.flags & IsStruct)) SetClosure(L, "__gc", ForgetValue, 0);
  type.metatable = luaL_ref(L, LUA_REGISTRYINDEX);

  lua_newtable(L);
  // Empty, in the place where ReadMember expects instance getters.
  lua_newtable(L);
  Push(L, type.staticMethods);
  Push(L, type.staticGetters);
  SetClosure(L, "__index", ReadMember, 3);
  Push(L, type.staticSetters);
  lua_pushlightuserdata(L, &type);
  SetClosure(L, "__newindex", WriteStatic, 2);
  lua_pushlightuserdata(L, &type);
  SetClosure(L, "__tostring", TypeName, 1);
  lua_pushboolean(L, false);
  lua_setfield(L, -2, "__metatable");
  lua_setmetatable(L, value);
  if (!type.name.empty()) {
    lua_pushvalue(L, value);
    lua_setglobal(L, type.name.c_str());
  }
  // Also clears the tables left on the stack along the way.
  lua_settop(L, value - 1);
}

}  // namespace

BoundType* FindType(Machine& machine, uint64_t code) {
  auto found = machine.types.find(code);
  return found == machine.types.end() ? nullptr : found->second.get();
}

// A type's value is ruled out because its pointer leads to a BoundType, not an object.
NativeObject* ObjectAt(lua_State* L, int index) {
  auto* value = ValueAt(L, index);
  return value && value->typeCode != TypeCode ? static_cast<NativeObject*>(value->of) : nullptr;
}

// Looks up the object's address in the table of values first, so that while its value is there
// scripts get the same one again, and it stays equal to itself and usable as a key.
void PushObject(lua_State* L, NativeObject& object) {
  auto& machine = MachineOf(L);
  lua_checkstack(L, 4);
  Push(L, machine.values);
  lua_pushlightuserdata(L, &object);
  lua_rawget(L, -2);
  if (lua_isnil(L, -1)) {
    lua_pop(L, 1);
    *static_cast<NativeValue*>(lua_newuserdata(L, sizeof(NativeValue))) = {object.typeCode, S(L), &object};
    ++object.values;
    Push(L, static_cast<BoundType*>(object.type)->metatable);
    lua_setmetatable(L, -2);
    lua_pushlightuserdata(L, &object);
    lua_pushvalue(L, -2);
    // The stack is table, value, address, value, so the table is at -4. One value remains for the
    // caller once the table is removed.
    lua_rawset(L, -4);
  }
  lua_remove(L, -2);
}

extern "C" {

void lm_Lua_RegisterTypes(State* state, const TypeInfo* types) {
  auto& machine = MachineOf(L(state));
  for (; types->name; ++types) {
    // A base has to come before the types built on it: Register looks it up once, and a later one
    // would add nothing.
    if (!FindType(machine, types->typeCode)) Register(machine, *types);
  }
}

Struct* lm_Lua_CreateStruct(State* state, uint64_t typeCode) {
  auto* L = Lua::L(state);
  auto* type = FindType(MachineOf(L), typeCode);
  if (!type || !(type->flags & IsStruct)) {
    lm_Lua_PushNil(state);
    return nullptr;
  }
  lua_checkstack(L, 4);
  auto* value = static_cast<Struct*>(lua_newuserdata(L, sizeof(Struct) + type->size));
  // Lua does not clear new userdata. The value follows the header, so a type of 12 bytes takes 24
  // + 12 = 36, all zero but for code and state.
  std::memset(value, 0, sizeof(Struct) + type->size);
  value->typeCode = typeCode;
  value->state = state;
  Push(L, type->metatable);
  lua_setmetatable(L, -2);
  return value;
}
}

}  // namespace Vaziza::Lua
