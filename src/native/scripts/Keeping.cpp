/*
 * Keeps functions and other values alive for as long as a client object's script value lives,
 * through tables that the collector can follow. PushOwnTable gives such a value an environment
 * table of its own when one is first needed. A function arrives as a registry reference, moves
 * into that table under a number, and is fetched or dropped by that number. Apart from that, a
 * value can be held by the machine itself, or joined to a group.
 */
#include "native/scripts/Machine.h"

// What the values of objects keep, in a table of their own each, which the collector follows.
namespace Vaziza::Lua {

namespace {

constexpr int Joined = 0;  // the place of the table of a whole group; functions have numbers from 1 on

// Leaves only the table on the stack. The object's address as a key marks a table as its own;
// without that mark it is the shared one, and writing there would mix the objects' functions.
void PushOwnTable(lua_State* L, NativeObject& object) {
  PushObject(L, object);
  lua_getfenv(L, -1);
  lua_pushlightuserdata(L, &object);
  lua_rawget(L, -2);
  const bool isOwn = !lua_isnil(L, -1);
  lua_pop(L, 1);
  if (!isOwn) {  // what all values have from the start
    lua_pop(L, 1);
    lua_newtable(L);
    lua_pushlightuserdata(L, &object);
    lua_pushboolean(L, true);
    lua_rawset(L, -3);
    lua_pushvalue(L, -1);
    lua_setfenv(L, -3);
  }
  lua_remove(L, -2);
}

NativeObject* Find(Machine& machine, ObjectRef* reference) {  // it may have gone
  auto* object = static_cast<NativeObject*>(reference);
  return machine.objects.contains(object) && object->isHeld ? object : nullptr;
}

}  // namespace

extern "C" {

int32_t lm_Game_KeepFunction(State* state, ObjectRef* reference, int32_t function) {
  auto& machine = MachineOf(L(state));
  auto* L = machine.main;
  auto* object = Find(machine, reference);
  if (!object) return 0;
  lua_checkstack(L, 8);
  PushOwnTable(L, *object);
  lua_rawgeti(L, LUA_REGISTRYINDEX, function);
  // The number counts through the whole machine, so two objects have no number in common. The
  // function must be in the table before its registry reference is given up below.
  lua_rawseti(L, -2, ++machine.lastKept);
  lua_pop(L, 1);
  luaL_unref(L, LUA_REGISTRYINDEX, function);
  return machine.lastKept;
}

int32_t lm_Game_RefKept(State* state, ObjectRef* reference, int32_t kept) {
  auto& machine = MachineOf(L(state));
  auto* L = machine.main;
  auto* object = Find(machine, reference);
  // With no script value there is no table to look in, and PushObject is not to be called just for
  // that.
  if (!object || object->values == 0) return 0;
  lua_checkstack(L, 8);
  PushOwnTable(L, *object);
  lua_rawgeti(L, -1, kept);
  const bool isThere = lua_isfunction(L, -1);
  const int function = isThere ? luaL_ref(L, LUA_REGISTRYINDEX) : 0;
  // luaL_ref has already popped a function, so only the table is left; anything else is still
  // above the table.
  lua_pop(L, isThere ? 1 : 2);
  return function;
}

void lm_Game_DropKept(State* state, ObjectRef* reference, int32_t kept) {
  auto& machine = MachineOf(L(state));
  auto* L = machine.main;
  auto* object = Find(machine, reference);
  if (!object || object->values == 0) return;
  lua_checkstack(L, 8);
  PushOwnTable(L, *object);
  lua_pushnil(L);
  lua_rawseti(L, -2, kept);
  lua_pop(L, 1);
}

void lm_Game_HoldValue(ObjectRef* reference, bool holds) {
  auto* object = static_cast<NativeObject*>(reference);
  if (!object || !object->machine) return;
  auto& machine = *object->machine;
  auto* L = machine.main;
  lua_checkstack(L, 8);
  if (machine.held == LUA_NOREF) {
    lua_newtable(L);
    machine.held = luaL_ref(L, LUA_REGISTRYINDEX);
  }
  lua_rawgeti(L, LUA_REGISTRYINDEX, machine.held);
  lua_pushlightuserdata(L, object);
  // The registry reaches this table and the table the value, so it lives until nil takes its
  // place.
  if (holds) PushObject(L, *object);
  else lua_pushnil(L);
  lua_rawset(L, -3);
  lua_pop(L, 1);
}

// Each value's own table leads to one list of all the values, so reaching one of three reaches the
// other two. Once none is reachable from elsewhere, all can go together. A later call replaces the
// list at place 0.
void lm_Game_JoinValues(ObjectRef* const* objects, int32_t count) {
  if (count == 0 || !static_cast<NativeObject*>(objects[0])->machine) return;
  auto* L = static_cast<NativeObject*>(objects[0])->machine->main;
  lua_checkstack(L, 8);
  lua_createtable(L, count, 0);
  for (int i = 0; i < count; ++i) {
    auto& object = *static_cast<NativeObject*>(objects[i]);
    PushObject(L, object);
    lua_rawseti(L, -2, i + 1);
    PushOwnTable(L, object);
    lua_pushvalue(L, -2);
    lua_rawseti(L, -2, Joined);
    lua_pop(L, 1);
  }
  lua_pop(L, 1);
}
}

}  // namespace Vaziza::Lua
