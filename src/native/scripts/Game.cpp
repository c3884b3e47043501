/*
 * Ties the game's objects to Lua: it creates them, runs behaviour scripts, calls their special
 * methods, delivers events and hands messages to the client. The shared state hangs on the
 * Machine: its sets of objects, behaviours and connections, and the owners table, which leads from
 * a script's variables to its object. A behaviour is created, then run, then woken through
 * lm_GameClient_CallBehaviourSpecialMethod; from then on the update functions reach it while it is
 * enabled. lm_Game_DisposeObject undoes these ties, and the loops here are written to bear scripts
 * that connect, disconnect or dispose while they run.
 */
#include <flatbuffers/flatbuffers.h>

#include "base/EraseLast.h"
#include "native/scripts/Machine.h"

namespace Vaziza::Lua {

namespace {

// The number of a special method is its position here, so 0 is Wake and 3 is Tick. Changing the
// order changes which function a number calls.
constexpr auto SpecialMethods = std::to_array<const char*>(
    {"Wake", "Enable", "Begin", "Tick", "LateTick", "PhysicsTick", "Disable", "Destroy", "TriggerBegin",
     "TriggerContinue", "TriggerEnd", "CollisionBegin", "CollisionContinue", "CollisionEnd"});

NativeObject* New(State* state, uint64_t typeCode, int64_t instanceId, uint32_t networkId) {
  auto& machine = MachineOf(L(state));
  auto* type = FindType(machine, typeCode);
  // Type 0 is the nameless one from RegisterEvents. The object still keeps the code it was asked
  // for, though its type is the substitute.
  if (!type) type = FindType(machine, 0);
  auto* object = new NativeObject;
  static_cast<ObjectRef&>(*object) = {typeCode, nullptr, type, instanceId};
  object->machine = &machine;
  object->networkId = networkId;
  machine.objects.insert(object);
  return object;
}

// Its own variables, which fall back to those that all scripts share.
NativeObject* NewWithVariables(State* state, uint64_t typeCode, int64_t instanceId, uint32_t networkId) {
  auto* object = New(state, typeCode, instanceId, networkId);
  auto& machine = *object->machine;
  auto* L = machine.main;
  lua_checkstack(L, 6);
  lua_newtable(L);
  lua_newtable(L);
  // Reading a name that the script hasn't set falls through to the shared globals, while assigning
  // one stays in its own table.
  lua_pushvalue(L, LUA_GLOBALSINDEX);
  lua_setfield(L, -2, "__index");
  // With this field set, getmetatable gives scripts false and setmetatable fails, so they can't
  // cut or redirect the fallback.
  lua_pushboolean(L, false);
  lua_setfield(L, -2, "__metatable");
  lua_setmetatable(L, -2);
  // OwnerOf looks a function's environment up in this table to find the object behind it, so the
  // key is the variables table itself.
  lua_rawgeti(L, LUA_REGISTRYINDEX, machine.owners);
  lua_pushvalue(L, -2);
  lua_pushlightuserdata(L, object);
  lua_rawset(L, -3);
  lua_pop(L, 1);
  // luaL_ref takes the table off the stack, which leaves the stack as it was, and keeps the table
  // from being collected.
  object->variables = {.vm = &machine, .tableRef = luaL_ref(L, LUA_REGISTRYINDEX), .threadRef = 0, .state = S(L)};
  object->environment = &object->variables;
  machine.behaviours.push_back(object);
  return object;
}

// Expects the properties on the stack and above them the globals as pairs of name and value. The
// pairs become variables of the script and the properties its arguments; all of them are taken
// off, even if loading fails. True means that the script was loaded and called, not that it ran
// without an error.
bool Run(State* state, NativeObject& object, const ByteCode& script, int globals, int properties) {
  auto& machine = MachineOf(L(state));
  Using use(machine);
  auto* L = Lua::L(state);
  // The index of the first name: with 3 properties and 2 globals on an otherwise empty stack the
  // top is 7, so the pairs start at 4.
  int first = lua_gettop(L) - 2 * globals + 1;
  lua_checkstack(L, 6);
  lua_rawgeti(L, LUA_REGISTRYINDEX, object.variables.tableRef);
  for (int i = 0; i < globals; ++i) {
    lua_pushvalue(L, first + 2 * i);
    lua_pushvalue(L, first + 2 * i + 1);
    lua_rawset(L, -3);
  }
  PushObject(L, object);
  lua_setfield(L, -2, "self");
  // The variables take the place of the first pair and the rest is cut off, so the stack now holds
  // the properties and then the table.
  lua_insert(L, first);
  lua_settop(L, first);
  if (!Load(machine, L, script)) {
    lua_settop(L, first - properties - 1);
    return false;
  }
  // Puts the function below its table, as lua_setfenv takes the table from the top. The next
  // insert moves the function below the properties, where a call expects it.
  lua_insert(L, first);
  lua_setfenv(L, first);
  lua_insert(L, first - properties);
  // Set before the call, because PushFunction finds nothing without it and the script may cause
  // calls to its own functions while it runs.
  object.hasRun = true;
  object.script = script.name;
  CallProtected(machine, L, properties, 0, &object);
  return true;
}

// Leaves the function on the stack if it returns true, and the stack unchanged otherwise. An
// object without an environment is refused before its tableRef is used, since
// lm_Game_DisposeObject has released that.
bool PushFunction(lua_State* L, const NativeObject& object, const char* name) {
  if (!object.machine || !object.environment || object.isOff || !object.hasRun) return false;
  lua_checkstack(L, 4);
  lua_rawgeti(L, LUA_REGISTRYINDEX, object.variables.tableRef);
  lua_pushstring(L, name);
  // A raw read skips the fallback to the shared globals; otherwise a shared function called Tick
  // would run for every behaviour that has none.
  lua_rawget(L, -2);
  lua_remove(L, -2);
  if (lua_isfunction(L, -1)) return true;
  lua_pop(L, 1);
  return false;
}
bool PushSpecialMethod(lua_State* L, const NativeObject& object, int method) {
  return PushFunction(L, object, SpecialMethods.at(size_t(method)));
}

void CallAll(Game& game, SpecialMethod method) {
  auto& machine = *game.machine;
  Using use(machine);
  // The count is taken once, so behaviours that a script creates meanwhile wait for the next
  // round. An index stays valid when the vector grows, which an iterator would not.
  for (size_t i = 0, count = machine.behaviours.size(); i < count && !machine.endsSoon; ++i) {
    auto* object = machine.behaviours[i];
    if (!object || !object->isAwake || !object->isEnabled) continue;
    if (PushSpecialMethod(machine.main, *object, int(method))) CallProtected(machine, machine.main, 0, 0, object);
  }
}

// ---- Events

int Connect(State* state) {
  auto* event = ObjectAt(L(state), 1);
  if (!event || event->typeCode != EventCode || !event->isHeld) {
    lm_Lua_Error(state, "Connect: 'self' is no event. Did you mean to use ':' instead of '.'?");
    return 0;
  }
  int function = lm_Lua_ToFunctionRef(state, 2);
  if (!function) {
    lm_Lua_Error(state, "Connect: a function is missing");
    return 0;
  }
  auto& machine = *event->machine;
  // Ids count upwards and aren't given out again, so an old connection value can't close a newer
  // connection.
  auto id = ++machine.lastConnection;
  machine.connections[id] = {event, function};
  event->connections.push_back(id);
  // The id is all that the struct holds. It lies right behind the header, in the 8 bytes that
  // RegisterEvents states as the size.
  std::memcpy(lm_Lua_CreateStruct(state, ConnectionCode) + 1, &id, sizeof id);
  return 1;
}

// An id that is no longer known is ignored, so a script may disconnect twice.
void Disconnect(Machine& machine, int64_t id) {
  auto found = machine.connections.find(id);
  if (found == machine.connections.end()) return;
  // Copied out before the erase, which destroys the pair.
  auto [event, function] = found->second;
  machine.connections.erase(found);
  EraseLast(event->connections, id);
  luaL_unref(machine.main, LUA_REGISTRYINDEX, function);
}

int DisconnectThis(State* state) {
  Struct* connection;
  if (!lm_Lua_GetStruct(state, 1, ConnectionCode, &connection)) {
    lm_Lua_Error(state, "Disconnect: 'self' is no connection. Did you mean to use ':' instead of '.'?");
    return 0;
  }
  int64_t id;
  std::memcpy(&id, connection + 1, sizeof id);
  Disconnect(MachineOf(L(state)), id);
  return 0;
}

int NameEvent(State* state) { return lm_Lua_PushString(state, "Event"), 1; }
int NameConnection(State* state) { return lm_Lua_PushString(state, "Connection"), 1; }

// What the client acts on; 4: how others move. All other messages are about the server's own scripts.
bool IsForClient(const std::vector<uint8_t>& bytes) {
  struct Content : flatbuffers::Table {
    bool Verify(flatbuffers::Verifier& verifier) const {
      // Checks just the one-byte field at vtable offset 4, which is all that is read below. A
      // message without it passes, but then its kind is 0, which isn't in the list.
      return VerifyTableStart(verifier) && VerifyField<uint8_t>(verifier, 4, 1) && verifier.EndTable();
    }
  };
  flatbuffers::Verifier verifier(bytes.data(), bytes.size());
  if (!verifier.VerifyBuffer<Content>(nullptr)) return false;
  constexpr auto Kinds = std::to_array<uint8_t>(
      {1, 2, 3, 4, 6, 7, 8, 10, 11, 12, 13, 14, 15, 16, 19, 20, 21, 23, 28, 29, 32, 34, 35, 38, 39, 41, 43});
  auto kind = flatbuffers::GetRoot<Content>(bytes.data())->GetField<uint8_t>(4, 0);
  return std::ranges::find(Kinds, kind) != Kinds.end();
}

}  // namespace

void RegisterEvents(Machine& machine) {
  constexpr Method None[] = {{}};
  constexpr Method OfEvents[] = {{"Connect", Connect}, {}}, TextOfEvents[] = {{"__tostring", NameEvent}, {}};
  constexpr Method OfConnections[] = {{"Disconnect", DisconnectThis}, {}},
                   TextOfConnections[] = {{"__tostring", NameConnection}, {}};
  // No counts are handed over, so the empty entry marks the end of the types, as {} does in the
  // lists of methods.
  TypeInfo types[] = {
      {"", 0, 0, IsManaged, 0, None, None, None, None, None, None, None},  // of what has no type of its own
      {"", EventCode, 0, IsManaged, 0, None, None, None, OfEvents, None, None, TextOfEvents},
      {"", ConnectionCode, 0, IsManaged | IsStruct, 8, None, None, None, OfConnections, None, None, TextOfConnections},
      {},
  };
  lm_Lua_RegisterTypes(S(machine.main), types);
}

// Goes from the function to its environment and from there to the entry in owners. An object there
// is the owner; false means that the owner was disposed of and sets hasGone; nothing means that
// the function belongs to no behaviour, such as one that lives in the shared globals. The last two
// both return null, so callers need hasGone to tell them apart.
NativeObject* OwnerOf(lua_State* L, int function, bool& hasGone) {
  auto& machine = MachineOf(L);
  lua_checkstack(L, 4);
  lua_rawgeti(L, LUA_REGISTRYINDEX, machine.owners);
  lua_rawgeti(L, LUA_REGISTRYINDEX, function);
  if (lua_isfunction(L, -1)) {
    lua_getfenv(L, -1);
  } else {
    // Stands in for the environment, so that the lookup and the final pop of three fit both
    // branches. No entry has false as its key, so the result is null without hasGone.
    lua_pushboolean(L, false);
  }
  lua_rawget(L, -3);
  hasGone = lua_isboolean(L, -1);
  auto* owner = static_cast<NativeObject*>(lua_touserdata(L, -1));
  lua_pop(L, 3);
  return owner;
}

extern "C" {

Game* lm_Game_CreateClient(State* state, const GameClientOptions* options) {
  auto& machine = MachineOf(L(state));
  machine.game = std::make_unique<Game>();
  machine.game->machine = &machine;
  // The options are copied, so the caller's struct needn't outlast this call.
  machine.game->options = *options;
  return machine.game.get();
}
Game* lm_Game_Get(State* state) { return MachineOf(L(state)).game.get(); }
// The machine owns the game, so the machine is what gets destroyed.
void lm_Game_Destroy(Game* game) { Destroy(game->machine); }

// These change nothing here: there is no editor, one kind of types and one way to count.
void lm_Game_SetIsEditor(Game*, bool) {}
void lm_Game_RegisterOverrideTypes(Game*) {}
void lm_GameClient_EnableLegacyNetworkId(bool) {}
void lm_GameClient_SetAPIVersion(State*, int32_t, int32_t, int32_t) {}
void lm_Game_SetTime(Game*, double) {}

ObjectRef* lm_Game_GetSelf(Game* game, int64_t instanceId) {
  // Made on the first call; the instanceId of later calls has no effect.
  if (!game->self) game->self = New(S(game->machine->main), lm_Lua_GetTypeCode("GameClient"), instanceId, 0);
  return game->self;
}

void lm_Game_Update(Game* game, float) {
  auto& machine = *game->machine;
  Using use(machine);
  // Takes the whole list away first, so that objects dropped during the loop land in a new one and
  // wait for the next update.
  for (auto* object : std::exchange(machine.dropped, {})) {
    // Disposed of or pushed again meanwhile? Another may be at its address by now, such as a behaviour that no script
    // has seen yet.
    if (machine.objects.contains(object) && object->isWeak && object->isHeld && object->values == 0) {
      game->options.objectDestructor(game, object->instanceId);
    }
  }
  CallAll(*game, SpecialMethod::Tick);
  // Disposed behaviours leave null in their place, which is swept out here after the loop over
  // them has ended.
  std::erase(machine.behaviours, nullptr);
}
void lm_Game_LateUpdate(Game* game) { CallAll(*game, SpecialMethod::LateTick); }
void lm_Game_FixedUpdate(Game* game, float) { CallAll(*game, SpecialMethod::PhysicsTick); }

void lm_Game_PushMessage(Game* game, const Message* message) {
  // Copies the bytes, as the message is handled later, in lm_Game_PopMessages. A negative size
  // counts as empty.
  std::vector<uint8_t> bytes(message->data, message->data + std::max(message->size, 0));
  if (IsForClient(bytes)) game->messages.push_back(std::move(bytes));
}

int32_t lm_Game_PopMessages(Game* game, Message* messages, int32_t count) {
  auto& machine = *game->machine;
  Using use(machine);
  int done = 0;
  for (; done < count && !game->messages.empty() && !machine.endsSoon; ++done) {
    auto bytes = std::move(game->messages.front());
    // Taken off the queue before it is handled, so that a handler which asks for messages itself
    // doesn't get this one again.
    game->messages.pop_front();
    messages[done] = {int32_t(bytes.size()), bytes.data()};
    game->options.handleMessage(S(machine.main), &messages[done]);
    // The bytes die with this round of the loop, so the caller's array must not keep pointing at
    // them.
    messages[done] = {};
  }
  return done;
}

// ---- Objects

ObjectRef* lm_Game_CreateObject(State* state, uint64_t typeCode, int64_t instanceId, uint32_t networkId, bool) {
  auto* object = New(state, typeCode, instanceId, networkId);
  // lm_Game_Update calls objectDestructor for a dropped object that is weak, still held and
  // without values in Lua.
  object->isWeak = true;
  // What stands behind it may weigh much more than the collector knows.
  auto& machine = *object->machine;
  if (++machine.created % 1000 == 0) lua_gc(machine.main, LUA_GCSTEP, 100);
  return object;
}

void lm_Game_SetObjectProperties(State* state, ObjectRef*, int32_t count) {
  lua_pop(L(state), count);  // the getters of its type answer for them
}

void lm_Game_PushObjectRef(State* state, ObjectRef* reference) {
  auto* object = static_cast<NativeObject*>(reference);
  if (!object || !object->machine || !object->isHeld) {
    lm_Lua_PushNil(state);
  } else {
    PushObject(L(state), *object);
  }
}

ObjectRef* lm_Game_GetObjectRef(State* state, int32_t index, uint64_t typeCode) {
  auto* object = ObjectAt(L(state), index);
  if (!object || !object->isHeld) return nullptr;
  // Type code 0 accepts an object of whatever type.
  return typeCode == 0 || static_cast<BoundType*>(object->type)->Is(typeCode) ? object : nullptr;
}

// Closes the object's connections, lets go of its variables and then frees it, unless Lua still
// has values for it. In that case it stays behind with isHeld false, by which the other functions
// here tell that it is gone, and which makes a further call return at once.
void lm_Game_DisposeObject(ObjectRef* reference) {
  auto* object = static_cast<NativeObject*>(reference);
  if (!object || !std::exchange(object->isHeld, false)) return;
  if (auto* machine = object->machine) {
    while (!object->connections.empty()) Disconnect(*machine, object->connections.back());
    if (object->environment) {
      auto* L = machine->main;
      lua_checkstack(L, 4);
      lua_rawgeti(L, LUA_REGISTRYINDEX, machine->owners);
      lua_rawgeti(L, LUA_REGISTRYINDEX, object->variables.tableRef);
      // False instead of nil: functions of this script may live on as listeners or references, and
      // OwnerOf must tell a vanished owner from none at all.
      lua_pushboolean(L, false);
      lua_rawset(L, -3);
      lua_pop(L, 1);
      // The number may be given out again after this, so environment is cleared next to keep
      // PushFunction from using it.
      luaL_unref(L, LUA_REGISTRYINDEX, object->variables.tableRef);
      object->environment = nullptr;
      // Replaced instead of erased, because CallAll may be in the middle of the vector and would
      // skip the behaviour after it.
      std::ranges::replace(machine->behaviours, object, nullptr);
    }
    if (object->values > 0) return;  // the collector will free it
    machine->objects.erase(object);
  }
  delete object;
}

bool lm_Game_GetNetworkObjectName(Game* game, uint32_t networkId, char* buffer, int32_t capacity) {
  for (auto* object : game->machine->objects) {
    if (networkId == 0 || object->networkId != networkId) continue;
    auto& name = static_cast<BoundType*>(object->type)->name;
    // Leaves room for the final 0: a capacity of 4 turns "Player" into "Pla". With a capacity of 0
    // or less nothing is written, yet the result still tells that the object was found.
    auto length = std::min(name.size(), size_t(std::max(capacity, 1)) - 1);
    if (capacity > 0) buffer[name.copy(buffer, length)] = 0;
    return true;
  }
  return false;
}

ObjectRef* lm_GameClient_GetPlayer(State* state, uint32_t, int64_t instanceId) {
  return New(state, lm_Lua_GetTypeCode("Player"), instanceId, 0);
}
ObjectRef* lm_GameClient_GetUser(State* state, uint32_t, int64_t instanceId) {
  return New(state, lm_Lua_GetTypeCode("User"), instanceId, 0);
}
// The larger number goes into the upper half, so the order of the two doesn't matter: 2 and 5 give
// 5 * 2^32 + 2 either way.
int64_t lm_Game_CreatePairedId(uint32_t a, uint32_t b) { return int64_t(std::max(a, b)) << 32 | std::min(a, b); }

// ---- Events

ObjectRef* lm_Game_CreateEvent(State* state, int64_t instanceId) {
  lua_pop(L(state), 2);  // its name and owner are the client's business
  return New(state, EventCode, instanceId, 0);
}

// Expects the event on the stack with its arguments above it, and removes all of them, even if the
// event has gone.
void lm_Game_FireEvent(State* state, int32_t arguments) {
  auto* L = Lua::L(state);
  auto& machine = MachineOf(L);
  Using use(machine);
  // With a top of 5 and 2 arguments, first is 4, the event is at 3, and the last line cuts the
  // stack back to 2.
  int first = lua_gettop(L) - arguments + 1;
  if (auto* event = ObjectAt(L, first - 1); event && event->isHeld) {
    // Goes over a copy, since listeners may connect, disconnect or dispose of the event. Those
    // added meanwhile aren't called this time.
    for (auto id : std::vector(event->connections)) {
      auto found = machine.connections.find(id);
      if (found == machine.connections.end() || machine.endsSoon) continue;  // a listener before it has closed it
      int function = found->second.second;
      bool hasGone = false;
      auto* owner = OwnerOf(L, function, hasGone);
      // A listener whose owner has gone is disconnected here; one whose owner is off is passed
      // over but stays connected. Functions without an owner are called as well.
      if (hasGone) {
        Disconnect(machine, id);
      } else if (!owner || !owner->isOff) {
        lua_checkstack(L, arguments + 1);
        lm_Lua_PushRef(state, function);
        // A call uses up its arguments, so each listener gets its own copies and the originals
        // stay for the next.
        for (int i = 0; i < arguments; ++i) lua_pushvalue(L, first + i);
        CallProtected(machine, L, arguments, 0, owner);
      }
    }
  }
  lua_settop(L, first - 2);
}

// Whoever counts them does something else if nobody listens: scripts that have gone or were stopped don't.
int32_t lm_Game_GetEventConnectionCount(ObjectRef* reference) {
  auto* event = static_cast<NativeObject*>(reference);
  if (!event || !event->machine) return 0;
  auto& machine = *event->machine;
  int32_t count = 0;
  // A copy again, as Disconnect removes ids from the event's own list.
  for (auto id : std::vector(event->connections)) {
    bool hasGone = false;
    // The id is sure to be found: Connect enters it in both the event and the machine, and
    // Disconnect removes it from both.
    const auto* owner = OwnerOf(machine.main, machine.connections.at(id).second, hasGone);
    if (hasGone) Disconnect(machine, id);
    else if (!owner || !owner->isOff) ++count;
  }
  return count;
}

// ---- Behaviours

ObjectRef* lm_GameClient_CreateBehaviour(State* state, uint64_t typeCode, int64_t instanceId, uint32_t networkId,
                                         uint32_t sceneId, bool enabled) {
  auto* object = NewWithVariables(state, typeCode, instanceId, networkId);
  object->sceneId = sceneId;
  // Enabled alone brings no ticks: CallAll also requires isAwake, and PushFunction requires that
  // the script has run.
  object->isEnabled = enabled;
  return object;
}
ObjectRef* lm_GameClient_CreateScriptableObject(State* state, uint64_t typeCode, int64_t instanceId,
                                                uint32_t networkId) {
  return NewWithVariables(state, typeCode, instanceId, networkId);
}
bool lm_GameClient_RunBehaviour(State* state, ObjectRef* object, const ByteCode* script, int32_t globals,
                                int32_t properties) {
  return Run(state, *static_cast<NativeObject*>(object), *script, globals, properties);
}
bool lm_GameClient_RunScriptableObject(State* state, ObjectRef* object, const ByteCode* script, int32_t globals,
                                       int32_t properties) {
  return Run(state, *static_cast<NativeObject*>(object), *script, globals, properties);
}

void lm_GameClient_CallBehaviourSpecialMethod(State* state, ObjectRef* reference, int32_t method, int32_t arguments) {
  auto& object = *static_cast<NativeObject*>(reference);
  auto* L = Lua::L(state);
  // The flags change before the function is looked up, so a script without a Wake or Enable of its
  // own still becomes awake or enabled and gets its ticks.
  if (method == int(SpecialMethod::Wake)) object.isAwake = true;
  if (method == int(SpecialMethod::Enable)) object.isEnabled = true;
  if (method == int(SpecialMethod::Disable)) object.isEnabled = false;
  if (!PushSpecialMethod(L, object, method)) {
    // The arguments are taken off here too, so the caller finds the same stack whether or not the
    // method exists.
    lua_pop(L, arguments);
    return;
  }
  // The function was pushed last but must lie below its arguments: a, b, function becomes
  // function, a, b.
  lua_insert(L, -arguments - 1);
  CallProtected(*object.machine, L, arguments, 0, &object);
}

// Finds out by pushing the function and dropping it again, so the answer is also false before the
// script has run or while it is off.
bool lm_GameClient_DoesBehaviourHaveSpecialMethod(ObjectRef* reference, int32_t method) {
  auto* object = static_cast<NativeObject*>(reference);
  if (!object || !object->machine || !PushSpecialMethod(object->machine->main, *object, method)) return false;
  lua_pop(object->machine->main, 1);
  return true;
}

bool lm_GameClient_CallBehaviourFunction(State* state, ObjectRef* reference, const char* name) {
  auto& object = *static_cast<NativeObject*>(reference);
  if (!PushFunction(L(state), object, name)) return false;
  CallProtected(*object.machine, L(state), 0, 0, &object);
  // Tells that the function exists and was called, even if it raised an error.
  return true;
}

ObjectRef* lm_GameClient_GetFunctionOwner(State* state, int32_t function) {
  bool hasGone = false;
  // Null stands both for a function without an owner and for one whose owner has gone.
  return OwnerOf(L(state), function, hasGone);
}

void lm_GameClient_CallFunction(State* state, ObjectRef*, int32_t function, int32_t arguments, int32_t results) {
  auto* L = Lua::L(state);
  bool hasGone = false;
  auto* owner = OwnerOf(L, function, hasGone);  // it may have gone since somebody asked who it is
  if (hasGone || (owner && owner->isOff)) {
    // Leaves the stack as a finished call would, with the arguments gone and nil for each expected
    // result, so the caller needn't know that nothing ran.
    lua_pop(L, arguments);
    for (int i = 0; i < results; ++i) lm_Lua_PushNil(state);
    return;
  }
  lm_Lua_PushRef(state, function);
  lua_insert(L, -arguments - 1);
  CallProtected(MachineOf(L), L, arguments, results, owner);
}
}

}  // namespace Vaziza::Lua
