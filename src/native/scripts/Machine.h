#pragma once
#include <luajit-2.1/lua.hpp>

#include <unordered_set>

#include "base/PassingMemory.h"
#include "base/Usage.h"
#include "native/scripts/Scripts.h"

// What the sources of the script library share.
namespace Vaziza::Lua {

struct BoundType {
  std::string name;
  uint64_t code = 0;
  uint16_t flags = 0, size = 0;
  const BoundType* base = nullptr;
  int metatable = LUA_NOREF;  // of its values
  // Tables by name, with those of its bases.
  int getters = LUA_NOREF, setters = LUA_NOREF, methods = LUA_NOREF, metaMethods = LUA_NOREF;
  int staticGetters = LUA_NOREF, staticSetters = LUA_NOREF, staticMethods = LUA_NOREF;

  bool Is(uint64_t other) const {
    for (auto* type = this; type; type = type->base) {
      if (type->code == other) return true;
    }
    return false;
  }
};

struct Machine;

// How all values of the client begin. All userdata in a machine is such a value.
struct NativeValue {
  uint64_t typeCode;
  State* state;
  void* of;  // a NativeObject; the BoundType of a value that stands for a type; null for a struct, whose bytes follow
};
static_assert(sizeof(NativeValue) == sizeof(Struct));

// An object of the client, with what the game keeps for it. It lives until the client has disposed of it and no script
// value stands for it any longer; its machine may end before.
struct NativeObject : ObjectRef {
  Machine* machine = nullptr;
  uint32_t networkId = 0, sceneId = 0;
  int values = 0;            // script values that stand for it
  bool isHeld = true;        // by the client
  bool isWeak = false;       // the client wants to know when no script holds it
  Environment variables{};   // of a behaviour
  std::string script;        // its name
  bool hasRun = false, isAwake = false, isEnabled = false, isOff = false;
  int strikes = 0;
  std::vector<int64_t> connections;  // of an event
};

struct Game {
  Machine* machine = nullptr;
  GameClientOptions options{};
  ObjectRef* self = nullptr;
  std::deque<std::vector<uint8_t>> messages;
};

using Time = std::chrono::steady_clock::time_point;

struct Machine {
  lua_State* main = nullptr;
  std::unique_ptr<lua_State, decltype(&lua_close)> heap{nullptr, lua_close};  // has the memory, if that isn't malloc's
  VMOptions options{};
  int id = 0;
  std::unique_ptr<Game> game;
  std::unordered_map<uint64_t, std::unique_ptr<BoundType>> types;
  int values = LUA_NOREF;  // weak: script values by the object that they stand for
  int owners = LUA_NOREF;  // weak: the behaviour of each table of variables; false once it has gone
  int held = LUA_NOREF;    // values that live although no script has them, by their objects
  int lastKept = 0;        // function that a value keeps

  std::unordered_set<NativeObject*> objects;
  std::vector<NativeObject*> behaviours;  // in the order of their creation; null where one has gone
  std::vector<NativeObject*> dropped;     // no script value stands for them
  std::unordered_map<int64_t, std::pair<NativeObject*, int>> connections;  // event and function
  int64_t lastConnection = 0;
  uint32_t created = 0;  // objects that scripts have seen

  // Where the program is. The client's functions may allocate beyond the limit: nothing may fail inside them.
  bool isInScript = false, endsSoon = false;
  int calls = 0, users = 0;
  const char* stack = nullptr;  // the program's, at the outermost call
  size_t memory = 0, memoryToCollect = ScriptLimits::Memory / 2;
  bool isFull = false;  // something could not be allocated
  const size_t programBefore = MemoryTaken();
  Time nextLook{};     // at what the program has worked and taken
  double workEnd = 0;
  double seconds = 0, lateSeconds = 0;  // that scripts took in this frame, and after its time was used up
  bool isOutOfTime = false, isTooLarge = false;
  bool wasStopped = false;  // by any limit, since the outermost call began
  std::optional<std::string> error;  // raised when the client's function returns
  std::string callstack;             // of the last error

  // Raises an error if the world's time is over, the program too large or its stack too deep.
  void Check(lua_State* L);
  bool IsLate();
  bool IsTooLarge() const { return MemoryTaken() > programBefore + ScriptLimits::Program + PassingMemory::All; }
  void Collect(lua_State* L);
};

inline lua_State* L(State* state) { return reinterpret_cast<lua_State*>(state); }
inline State* S(lua_State* state) { return reinterpret_cast<State*>(state); }
Machine& MachineOf(lua_State* L);

// Keeps the machine until the outermost of them ends, whoever destroys it meanwhile.
class Using {
 public:
  explicit Using(Machine& machine) : _machine(machine) { ++machine.users; }
  ~Using();
  Using(const Using&) = delete;

 private:
  Machine& _machine;
};

// Calls the function below the arguments. Whatever goes wrong is printed, gives nils and false.
bool CallProtected(Machine& machine, lua_State* L, int arguments, int results, NativeObject* owner = nullptr);
int CallDelegate(lua_State* L, MethodDelegate delegate);  // of the client, on the present stack
void Print(Machine& machine, lua_State* L, LogType type, const std::string& text, const std::string& callstack = {});
bool Load(Machine& machine, lua_State* L, const ByteCode& script);  // pushes the script as a function, or prints

constexpr uint64_t Hash(std::string_view text) {
  uint64_t hash = 0xcbf29ce484222325;
  for (unsigned char character : text) hash = (hash ^ character) * 0x100000001b3;
  return hash;
}
constexpr uint64_t TypeCode = Hash("Type"), EventCode = Hash("LuaEvent"), ConnectionCode = Hash("LuaConnection");

NativeValue* ValueAt(lua_State* L, int index);      // of the client, or null
uint64_t CodeOf(lua_State* L, int index);     // as it counts in signatures
NativeObject* ObjectAt(lua_State* L, int index);
BoundType* FindType(Machine& machine, uint64_t code);
void RegisterEvents(Machine& machine);
void PushObject(lua_State* L, NativeObject& object);
NativeObject* OwnerOf(lua_State* L, int function, bool& hasGone);

int Raise(lua_State* L, std::string_view text);  // an error, with the place in the script that is running

void OpenPatterns(lua_State* L);  // puts find, match, gmatch and gsub into the table on top
void Destroy(Machine* machine);

}  // namespace Vaziza::Lua
