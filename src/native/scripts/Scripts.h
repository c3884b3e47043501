#pragma once
#include <cstdint>

// The virtual machine that runs the scripts of worlds, and what it knows of a world's game, behind a C interface.
//
// Scripts come from strangers. They are loaded as text only, see neither files nor the network, and are stopped when
// they take more time, memory or depth than a world may have (ScriptLimits). Everything belongs to the main thread.
//
// Texts are UTF-8, end with a zero and are copied by whoever keeps them. Indices into the stack are Lua's: from 1 at
// the bottom of the current call, from -1 at its top. A State is that of the machine or of any coroutine in it.
// Functions of the client that scripts call, a MethodDelegate each, return how many results they left on top of the
// stack; none of them may let an exception out.
namespace Vaziza::Lua {

struct State;
struct Game;

struct ScriptLimits {
  static constexpr double SecondsInFrame = 1;  // all that a world's scripts do in it
  static constexpr int Strikes = 3;            // so often a behaviour may use all of that up
  static constexpr size_t Memory = 64 << 20;
  static constexpr size_t Program = 512 << 20;  // that the whole program takes more than when the machine was made
  static constexpr size_t ScriptText = 16 << 20;
  static constexpr int Calls = 100;           // from the client into scripts, inside each other
  static constexpr size_t StackBytes = 1 << 20;  // of the program's own stack
};

// ---- Records. Their layout is fixed.

enum class LogType : int32_t { Info, Warning, Error };
enum TypeFlags : uint16_t { IsStruct = 1, IsManaged = 2 };

using PrintDelegate = void (*)(State* state, LogType type, const char* text, const char* callstack);
using RequireDelegate = void (*)(State* state, const char* name);  // leaves one value
using MethodDelegate = int32_t (*)(State* state);

struct VMOptions {
  PrintDelegate print;
  RequireDelegate require;
  uint8_t debug;
};
struct Environment {
  void* vm;
  int32_t tableRef, threadRef;
  State* state;
};
struct Struct {  // the value itself follows
  uint64_t typeCode;
  State* state;
  Environment* environment;
};
struct Method {
  const char* name;
  MethodDelegate delegate;
};
struct TypeInfo {  // lists end with an empty method, and may be null
  const char* name;
  uint64_t typeCode, baseTypeCode;
  uint16_t flags, size;
  const Method *staticMethods, *staticGetters, *staticSetters;
  const Method *instanceMethods, *instanceGetters, *instanceSetters, *metaMethods;
};
struct ByteCode {  // a script's text
  const char* code;
  int32_t length;
  const char* name;
};
struct ObjectRef {  // what scripts hold of an object of the client
  uint64_t typeCode;
  Environment* environment;
  void* type;
  int64_t instanceId;  // the client's number for it; 0 is none
};
struct Message {
  int32_t size;
  const uint8_t* data;
};
struct GameClientOptions {
  void (*handleMessage)(State* state, const Message* message);
  void (*objectDestructor)(Game* game, int64_t instanceId);  // no script holds it any longer
};
static_assert(sizeof(VMOptions) == 24 && sizeof(Environment) == 24 && sizeof(Struct) == 24 && sizeof(Method) == 16);
static_assert(sizeof(TypeInfo) == 88 && sizeof(ByteCode) == 24 && sizeof(ObjectRef) == 32 && sizeof(Message) == 16);

// The functions that a script may have to be called at certain moments, by their names. All but the three Ticks, which
// the game calls by itself, are the client's to call.
enum class SpecialMethod : int32_t {
  Wake, Enable, Begin, Tick, LateTick, PhysicsTick, Disable, Destroy,
  TriggerBegin, TriggerContinue, TriggerEnd, CollisionBegin, CollisionContinue, CollisionEnd,
};

extern "C" {

// ---- The machine

uint64_t lm_Lua_GetTypeCode(const char* name);  // FNV-1a of its bytes, with 64 bits
State* lm_Lua_CreateVM(const VMOptions* options);
void lm_Lua_FreeVM(State* state);  // for a machine without a game; a game takes its own with it
int32_t lm_Lua_GetVmId(State* state);
void lm_Lua_Collect(State* state);
void lm_Lua_RegisterTypes(State* state, const TypeInfo* types);  // up to an empty one; a known code stays as it is
void lm_Lua_RegisterGlobals(State* state, int32_t count);        // takes pairs of name and value off the stack
void lm_Lua_Run(State* state, const ByteCode* script, int32_t results);

// The time that scripts may take counts anew from here.
void lm_Lua_BeginFrame(State* state);
bool lm_Lua_IsOutOfTime(State* state);  // if so, an error is on its way, and the caller should return
bool lm_Lua_IsTooLarge(State* state);   // the program, whoever has filled it: none of its scripts runs then
bool lm_Lua_WasStopped(State* state);   // while an error is printed: whether the script wanted more than it may have

// ---- Calls

uint64_t lm_Lua_GetCallSignature(State* state);  // a hash over the type codes of all values on the stack
void lm_Lua_GetCallParameters(State* state, uint64_t* typeCodes, int32_t count);
void lm_Lua_Call(State* state, int32_t function, int32_t arguments, int32_t results);  // an error prints and gives nils
void lm_Lua_Error(State* state, const char* text);  // raised once the function that says so has returned

// ---- The stack. Pushing makes room by itself.

int32_t lm_Lua_GetTop(State* state);
int32_t lm_Lua_CheckStack(State* state, int32_t count);
void lm_Lua_Pop(State* state, int32_t count);
void lm_Lua_Insert(State* state, int32_t index);
void lm_Lua_NewTable(State* state);
void lm_Lua_SetTable(State* state, int32_t index);
bool lm_Lua_Next(State* state, int32_t index);       // false for what is no table
int32_t lm_Lua_ObjLen(State* state, int32_t index);  // 0 for what is no table

bool lm_Lua_IsNil(State* state, int32_t index);  // or not there at all
uint64_t lm_Lua_ToTypeCode(State* state, int32_t index);  // of a type the one that it stands for
int32_t lm_Lua_ToBoolean(State* state, int32_t index);
int32_t lm_Lua_OptBoolean(State* state, int32_t index, int32_t otherwise);
int32_t lm_Lua_ToInteger(State* state, int32_t index);
double lm_Lua_ToNumber(State* state, int32_t index);
const char* lm_Lua_ToString(State* state, int32_t index);  // null for what is neither text nor number
const char* lm_Lua_ToText(State* state, int32_t index, size_t* length);  // the same, with zeros inside
int32_t lm_Lua_ToFunctionRef(State* state, int32_t index);  // 0 for what is no function
int32_t lm_Lua_Ref(State* state, int32_t index);            // 0 for nil
void lm_Lua_Unref(State* state, int32_t reference);
bool lm_Lua_RefEquals(State* state, int32_t a, int32_t b);
Struct* lm_Lua_ToStruct(State* state, int32_t index);
bool lm_Lua_TryGetStruct(State* state, int32_t index, uint64_t typeCode, Struct** value);
bool lm_Lua_GetStruct(State* state, int32_t index, uint64_t typeCode, Struct** value);

void lm_Lua_PushNil(State* state);
void lm_Lua_PushBoolean(State* state, int32_t value);
void lm_Lua_PushInteger(State* state, int32_t value);
void lm_Lua_PushNumber(State* state, double value);
void lm_Lua_PushString(State* state, const char* value);  // nil for null
void lm_Lua_PushText(State* state, const char* value, size_t length);
void lm_Lua_PushRef(State* state, int32_t reference);
Struct* lm_Lua_CreateStruct(State* state, uint64_t typeCode);  // all zero; nil and null for an unknown type

// ---- The game: one for each world. It ends together with its machine.

Game* lm_Game_CreateClient(State* state, const GameClientOptions* options);
Game* lm_Game_Get(State* state);
void lm_Game_Destroy(Game* game);  // from inside a script: as soon as the outermost call has returned
void lm_Game_SetIsEditor(Game* game, bool isEditor);
void lm_Game_RegisterOverrideTypes(Game* game);
ObjectRef* lm_Game_GetSelf(Game* game, int64_t instanceId);
void lm_GameClient_EnableLegacyNetworkId(bool enable);
void lm_GameClient_SetAPIVersion(State* state, int32_t major, int32_t minor, int32_t patch);

void lm_Game_SetTime(Game* game, double seconds);
void lm_Game_Update(Game* game, float delta);
void lm_Game_LateUpdate(Game* game);
void lm_Game_FixedUpdate(Game* game, float delta);

// Messages of the world's server go in; what the client has to act on comes back through its handler, in order.
void lm_Game_PushMessage(Game* game, const Message* message);
int32_t lm_Game_PopMessages(Game* game, Message* messages, int32_t count);

// ---- Objects of the client as scripts see them. A reference is valid until it is disposed, even after its game.

ObjectRef* lm_Game_CreateObject(State* state, uint64_t typeCode, int64_t instanceId, uint32_t networkId,
                                bool autoDispose = false);
void lm_Game_SetObjectProperties(State* state, ObjectRef* object, int32_t count);
void lm_Game_PushObjectRef(State* state, ObjectRef* object);
ObjectRef* lm_Game_GetObjectRef(State* state, int32_t index, uint64_t typeCode);  // 0: of any type
void lm_Game_DisposeObject(ObjectRef* object);
bool lm_Game_GetNetworkObjectName(Game* game, uint32_t networkId, char* buffer, int32_t capacity);
ObjectRef* lm_GameClient_GetPlayer(State* state, uint32_t sessionId, int64_t instanceId);
ObjectRef* lm_GameClient_GetUser(State* state, uint32_t sessionId, int64_t instanceId);
int64_t lm_Game_CreatePairedId(uint32_t a, uint32_t b);  // of the channel between two sessions, whoever asks

// ---- What scripts hold of an object may keep functions. They are collected together, though they refer to each other.

int32_t lm_Game_KeepFunction(State* state, ObjectRef* object, int32_t function);  // in place of that reference
int32_t lm_Game_RefKept(State* state, ObjectRef* object, int32_t kept);  // a new reference; 0 if it has gone
void lm_Game_DropKept(State* state, ObjectRef* object, int32_t kept);
void lm_Game_HoldValue(ObjectRef* object, bool holds);  // as if a script had it
void lm_Game_JoinValues(ObjectRef* const* objects, int32_t count);  // all live as long as a script has one of them

// Takes the event's name and its owner off the stack. To fire it, push the event and then its arguments.
ObjectRef* lm_Game_CreateEvent(State* state, int64_t instanceId);
void lm_Game_FireEvent(State* state, int32_t arguments);
int32_t lm_Game_GetEventConnectionCount(ObjectRef* event);

// ---- Scripts that hang on something. Each has variables of its own, which fall back to the common ones.

ObjectRef* lm_GameClient_CreateBehaviour(State* state, uint64_t typeCode, int64_t instanceId, uint32_t networkId,
                                         uint32_t sceneId, bool enabled);
ObjectRef* lm_GameClient_CreateScriptableObject(State* state, uint64_t typeCode, int64_t instanceId,
                                                uint32_t networkId);
// On the stack: the values of its properties, which the script gets as its arguments, then pairs of name and value.
// False if the text is no script.
bool lm_GameClient_RunBehaviour(State* state, ObjectRef* object, const ByteCode* script, int32_t globals,
                                int32_t properties);
bool lm_GameClient_RunScriptableObject(State* state, ObjectRef* object, const ByteCode* script, int32_t globals,
                                       int32_t properties);
void lm_GameClient_CallBehaviourSpecialMethod(State* state, ObjectRef* object, int32_t method, int32_t arguments);
bool lm_GameClient_DoesBehaviourHaveSpecialMethod(ObjectRef* object, int32_t method);
bool lm_GameClient_CallBehaviourFunction(State* state, ObjectRef* object, const char* name);  // false if it has none
ObjectRef* lm_GameClient_GetFunctionOwner(State* state, int32_t function);
// As lm_Lua_Call, but functions of an owner that is no more give nils.
void lm_GameClient_CallFunction(State* state, ObjectRef* owner, int32_t function, int32_t arguments, int32_t results);
}

}  // namespace Vaziza::Lua
