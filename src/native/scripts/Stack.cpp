/*
 * Gives the client the stack of a script's state: it reads values, names their types by 64-bit
 * codes, keeps them by reference and pushes new ones. CodeOf lies under both GetCallSignature and
 * GetCallParameters, so the two agree on an argument's type. References are keys in Lua's
 * registry, with 0 standing for nil both when one is taken and when it is pushed. The single
 * pushes ask MakeRoom first, since Lua does not grow the stack for them.
 */
#include "base/Numbers.h"
#include "native/scripts/Machine.h"

namespace Vaziza::Lua {

namespace {

// lua_checkstack counts free places above the top and answers 0 at its limit, which becomes an
// exception here.
void MakeRoom(lua_State* L) {
  if (!lua_checkstack(L, 4)) throw std::length_error("the script's stack is full");
}

}  // namespace

// Light userdata is left out, as lua_touserdata would give its bare pointer, with no NativeValue
// behind it.
NativeValue* ValueAt(lua_State* L, int index) {
  return lua_type(L, index) == LUA_TUSERDATA ? static_cast<NativeValue*>(lua_touserdata(L, index)) : nullptr;
}

// Nil, a place above the top and an empty table all give 0.
uint64_t CodeOf(lua_State* L, int index) {
  constexpr uint64_t Number = Hash("Double"), Text = Hash("String"), Boolean = Hash("Boolean"),
                     Function = Hash("LuaFunction");
  switch (lua_type(L, index)) {
    case LUA_TNUMBER: return Number;
    case LUA_TSTRING: return Text;
    case LUA_TBOOLEAN: return Boolean;
    case LUA_TFUNCTION: return Function;
    case LUA_TUSERDATA: return ValueAt(L, index)->typeCode;
    case LUA_TTABLE: break;
    default: return 0;
  }
  // A list, by what comes first in it.
  if (index < 0) index += lua_gettop(L) + 1;
  // The index had to be absolute by now, because the pushes below shift what is counted from the
  // top: -1 with three values on the stack is 3.
  MakeRoom(L);
  lua_pushnil(L);
  // Nothing to take off here: at the end of a table lua_next has popped the key and pushed
  // nothing.
  if (!lua_next(L, index)) return 0;
  std::string name;
  // Only the first entry counts: {1.5, 2} gives the hash of "List<Double>". A table within the
  // table counts as 0 without a look inside, so one that holds itself cannot recurse without end.
  switch (auto code = lua_type(L, -1) == LUA_TTABLE ? 0 : CodeOf(L, -1)) {
    case Number: name = "Double"; break;
    case Text: name = "String"; break;
    case Boolean: name = "Boolean"; break;
    case TypeCode: name = "Type"; break;
    case 0: break;
    default:
      if (auto* type = FindType(MachineOf(L), code)) name = type->name;
  }
  lua_pop(L, 2);
  return name.empty() ? 0 : Hash("List<" + name + ">");
}

extern "C" {

uint64_t lm_Lua_GetCallSignature(State* state) {
  uint64_t hash = Hash("");
  for (int i = 1, count = lua_gettop(L(state)); i <= count; ++i) {
    auto code = CodeOf(L(state), i);
    // The order of arguments matters, since each byte is mixed into what came before, the lowest
    // first. A nil still counts: its code 0 multiplies the hash eight times.
    for (int byte = 0; byte < 8; ++byte) hash = (hash ^ (code >> (8 * byte) & 0xFF)) * 0x100000001b3;
  }
  return hash;
}

// Places above the top get 0, so count may exceed the number of arguments.
void lm_Lua_GetCallParameters(State* state, uint64_t* typeCodes, int32_t count) {
  for (int i = 0; i < count; ++i) typeCodes[i] = CodeOf(L(state), i + 1);
}

int32_t lm_Lua_GetTop(State* state) { return lua_gettop(L(state)); }
int32_t lm_Lua_CheckStack(State* state, int32_t count) { return lua_checkstack(L(state), count); }
void lm_Lua_Pop(State* state, int32_t count) { lua_pop(L(state), count); }
void lm_Lua_Insert(State* state, int32_t index) { lua_insert(L(state), index); }
// Takes key and value off the top, with no metamethod run. A negative index counts them too: a
// table right below the pair is -3.
void lm_Lua_SetTable(State* state, int32_t index) { lua_rawset(L(state), index); }
void lm_Lua_NewTable(State* state) {
  MakeRoom(L(state));
  lua_newtable(L(state));
}
bool lm_Lua_Next(State* state, int32_t index) {
  if (lua_istable(L(state), index)) {
    MakeRoom(L(state));
    return lua_next(L(state), index);
  }
  // Drops the key as lua_next does at its end, so that a caller's loop leaves the same stack
  // either way.
  lua_pop(L(state), 1);
  return false;
}
int32_t lm_Lua_ObjLen(State* state, int32_t index) {
  return lua_istable(L(state), index) ? Saturate<int32_t>(double(lua_objlen(L(state), index))) : 0;
}

bool lm_Lua_IsNil(State* state, int32_t index) { return lua_isnoneornil(L(state), index); }
uint64_t lm_Lua_ToTypeCode(State* state, int32_t index) {
  if (auto* value = ValueAt(L(state), index)) {
    return value->typeCode == TypeCode ? static_cast<const BoundType*>(value->of)->code : value->typeCode;
  }
  if (lua_type(L(state), index) != LUA_TNUMBER) return 0;
  double number = lua_tonumber(L(state), index);  // types reach scripts as numbers, too, and lose some bits
  // A double holds 53 bits, so casting back would miss: 2^60 + 1 arrives as 2^60. Rounding each
  // known code the same way finds the full one.
  for (auto& [code, type] : MachineOf(L(state)).types) {
    if (double(code) == number) return code;
  }
  return 0;
}
int32_t lm_Lua_ToBoolean(State* state, int32_t index) { return lua_toboolean(L(state), index); }
int32_t lm_Lua_OptBoolean(State* state, int32_t index, int32_t otherwise) {
  return lua_isnoneornil(L(state), index) ? otherwise : lua_toboolean(L(state), index);
}
double lm_Lua_ToNumber(State* state, int32_t index) { return lua_tonumber(L(state), index); }
int32_t lm_Lua_ToInteger(State* state, int32_t index) { return Saturate<int32_t>(lua_tonumber(L(state), index)); }
const char* lm_Lua_ToText(State* state, int32_t index, size_t* length) {
  int type = lua_type(L(state), index);
  if (type == LUA_TSTRING) return lua_tolstring(L(state), index, length);
  if (type != LUA_TNUMBER) return nullptr;
  MakeRoom(L(state));
  lua_pushvalue(L(state), index);  // the number itself stays one; its text lives as long as this call's stack
  auto* text = lua_tolstring(L(state), -1, length);
  // Takes the copy off the stack and keeps its text from being collected. There is one such entry,
  // so the next number read as text replaces it.
  lua_setfield(L(state), LUA_REGISTRYINDEX, "text");
  return text;
}
const char* lm_Lua_ToString(State* state, int32_t index) { return lm_Lua_ToText(state, index, nullptr); }

int32_t lm_Lua_ToFunctionRef(State* state, int32_t index) {
  return lua_isfunction(L(state), index) ? lm_Lua_Ref(state, index) : 0;
}
// Each call makes a reference of its own, even for the same value, and each needs its own
// lm_Lua_Unref.
int32_t lm_Lua_Ref(State* state, int32_t index) {
  if (lua_isnoneornil(L(state), index)) return 0;
  MakeRoom(L(state));
  lua_pushvalue(L(state), index);
  return luaL_ref(L(state), LUA_REGISTRYINDEX);
}
void lm_Lua_Unref(State* state, int32_t reference) {
  // 0 must not get through: luaL_unref ignores negative numbers only.
  if (reference > 0) luaL_unref(L(state), LUA_REGISTRYINDEX, reference);
}
// Compares the values, not the numbers, as two references may stand for one value. No __eq runs,
// and 0 equals 0.
bool lm_Lua_RefEquals(State* state, int32_t a, int32_t b) {
  lm_Lua_PushRef(state, a);
  lm_Lua_PushRef(state, b);
  bool areEqual = lua_rawequal(L(state), -1, -2);
  lua_pop(L(state), 2);
  return areEqual;
}

Struct* lm_Lua_ToStruct(State* state, int32_t index) {
  return reinterpret_cast<Struct*>(ValueAt(L(state), index));
}
bool lm_Lua_GetStruct(State* state, int32_t index, uint64_t typeCode, Struct** value) {
  auto* found = ValueAt(L(state), index);
  // CreateStruct leaves this third field zero, while objects and types point to something with it.
  // On failure *value stays as it was.
  if (!found || found->typeCode != typeCode || found->of) return false;
  *value = reinterpret_cast<Struct*>(found);
  return true;
}
bool lm_Lua_TryGetStruct(State* state, int32_t index, uint64_t typeCode, Struct** value) {
  return lm_Lua_GetStruct(state, index, typeCode, value);
}

void lm_Lua_PushNil(State* state) {
  MakeRoom(L(state));
  lua_pushnil(L(state));
}
void lm_Lua_PushBoolean(State* state, int32_t value) {
  MakeRoom(L(state));
  lua_pushboolean(L(state), value != 0);
}
void lm_Lua_PushInteger(State* state, int32_t value) { lm_Lua_PushNumber(state, value); }
void lm_Lua_PushNumber(State* state, double value) {
  MakeRoom(L(state));
  lua_pushnumber(L(state), value);
}
void lm_Lua_PushString(State* state, const char* value) {
  MakeRoom(L(state));
  lua_pushstring(L(state), value);
}
void lm_Lua_PushText(State* state, const char* value, size_t length) {
  MakeRoom(L(state));
  lua_pushlstring(L(state), value, length);
}
void lm_Lua_PushRef(State* state, int32_t reference) {
  MakeRoom(L(state));
  // Registry key 0 belongs to luaL_ref's own bookkeeping, so 0 must not be looked up; nothing is
  // stored under LUA_REFNIL, which gives nil.
  lua_rawgeti(L(state), LUA_REGISTRYINDEX, reference > 0 ? reference : LUA_REFNIL);
}

void lm_Lua_RegisterGlobals(State* state, int32_t count) {
  auto* L = Lua::L(state);
  // With 7 values and a count of 2, the pairs start at 4 and 6, and the stack ends at 3. rawset
  // takes only the copies, so the positions hold through the loop.
  int first = lua_gettop(L) - 2 * count + 1;
  for (int i = 0; i < count; ++i) {
    lua_pushvalue(L, first + 2 * i);
    lua_pushvalue(L, first + 2 * i + 1);
    lua_rawset(L, LUA_GLOBALSINDEX);
  }
  lua_settop(L, first - 1);
}
}

}  // namespace Vaziza::Lua
