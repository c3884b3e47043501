/*
 * Creates, limits and ends the Lua machines that scripts run in. All memory of a machine goes
 * through Allocate, which counts it, and a hook looks at time, memory and stack depth every few
 * hundred instructions. Scripts are compiled by Load and run by CallProtected, which keeps the
 * time of the frame and turns errors into printed messages and nils. The client's functions are
 * called by CallDelegate, with the memory limit lifted meanwhile. A machine in use is ended only
 * when its last Using goes, so code that calls into scripts must hold one.
 */
#include "native/scripts/Machine.h"

#include "base/Error.h"

namespace Vaziza::Lua {

namespace {

constexpr int InstructionsBetweenChecks = 500;
constexpr const char* TooLong = "it takes too long, and was stopped";
constexpr const char* TooDeep = "too many calls inside each other";
constexpr const char* TooLarge = "not enough memory";

// Check may raise an error and not come back; the collector then waits for a later call.
void CountHook(lua_State* L, lua_Debug*) {
  auto& machine = MachineOf(L);
  machine.Check(L);
  // The collector begins at twice the size of what lives, which may lie beyond the limit.
  if (machine.memory > machine.memoryToCollect) machine.Collect(L);
}

// With a heap, its allocator and context do the work, and a block must go back to where it came
// from. So the heap has to be set before the machine's state is created, and not changed
// afterwards.
void* Reallocate(Machine& machine, void* block, size_t oldSize, size_t newSize) {
  if (machine.heap) {
    void* heap = nullptr;
    const auto allocate = lua_getallocf(machine.heap.get(), &heap);
    return allocate(heap, block, oldSize, newSize);
  }
  if (newSize > 0) return std::realloc(block, newSize);
  std::free(block);
  return nullptr;
}

void* Allocate(void* context, void* block, size_t oldSize, size_t newSize) {
  auto& machine = *static_cast<Machine*>(context);
  if (newSize == 0) {
    Reallocate(machine, block, oldSize, 0);
    machine.memory -= oldSize;
    return nullptr;
  }
  // Only growth within a script can be refused: shrinking passes, and so does whatever the
  // client's functions allocate.
  if (machine.isInScript && newSize > oldSize) {
    if (machine.memory + newSize - oldSize > ScriptLimits::Memory) {
      // Lua turns the null into a memory error. The flag stays for PassOn, which collects if the
      // script caught that error.
      machine.isFull = true;
      return nullptr;
    }
    // A thousand instructions can make a thousand texts of many megabytes: look at the clock after the next one.
    if (newSize > 1 << 16 && machine.IsLate()) lua_sethook(machine.main, CountHook, LUA_MASKCOUNT, 1);
  }
  auto* result = Reallocate(machine, block, oldSize, newSize);
  // When a block shrinks, the unsigned difference wraps and the sum still comes out right: from
  // 100 to 40 bytes it takes 60 away.
  if (result) machine.memory += newSize - oldSize;
  return result;
}

// Runs as the message handler of lua_pcall, while the calls that failed are still on the stack;
// afterwards they are gone. It drops the heading line and the tabs, and returns the error value
// untouched, as that is on top again.
int KeepCallstack(lua_State* L) {
  auto& machine = MachineOf(L);
  luaL_traceback(L, L, nullptr, 0);
  machine.callstack = lua_tostring(L, -1);
  if (auto start = machine.callstack.find('\n'); start != std::string::npos) machine.callstack.erase(0, start + 1);
  std::erase(machine.callstack, '\t');
  lua_pop(L, 1);
  return 1;
}

// What was raised as a text. Turning anything else into one could run a script's code outside all limits.
std::string ErrorText(lua_State* L, int index) {
  if (lua_type(L, index) == LUA_TSTRING) {
    size_t length = 0;
    auto* text = lua_tolstring(L, index, &length);
    return {text, length};
  }
  return std::string("an error that is a ") + luaL_typename(L, index);
}

int PrintValues(lua_State* L) {
  std::string line;
  int count = lua_gettop(L);
  lua_getglobal(L, "tostring");
  for (int i = 1; i <= count; ++i) {
    // The function lies just above the arguments, at count + 1, and is copied for each call. Level
    // 1 in the traceback below leaves out print itself.
    lua_pushvalue(L, count + 1);
    lua_pushvalue(L, i);
    lua_call(L, 1, 1);
    size_t length = 0;
    auto* text = lua_tolstring(L, -1, &length);
    if (!text) return luaL_error(L, "'tostring' must return a string to 'print'");
    if (i > 1) line += '\t';
    line.append(text, length);
    lua_pop(L, 1);
  }
  luaL_traceback(L, L, nullptr, 1);
  std::string callstack = lua_tostring(L, -1);
  // Without a line break find gives npos, and npos + 1 is 0, so nothing is erased.
  callstack.erase(0, callstack.find('\n') + 1);
  std::erase(callstack, '\t');
  Print(MachineOf(L), L, LogType::Info, line, callstack);
  return 0;
}

int Require(lua_State* L) {
  // Raises an error for anything but a text or number before the client is asked.
  luaL_checkstring(L, 1);
  return CallDelegate(L, [](State* state) {
    MachineOf(Lua::L(state)).options.require(state, lm_Lua_ToString(state, 1));
    return 1;
  });
}

int PassOn(lua_State* L) {  // what a protected call gave, unless the world's time is over: nothing may catch that
  auto& machine = MachineOf(L);
  // Collect comes first, since Check may raise an error and leave the memory full.
  if (machine.isFull) machine.Collect(L);
  machine.Check(L);
  return lua_gettop(L);
}

// Everything that catches errors goes through PassOn, in the scripts' own language so that coroutines can still yield
// inside. So does what runs for long without an instruction; sorting has one for each comparison.
constexpr std::string_view Prelude = R"lua(
local passOn = ...
local pcall, xpcall, resume, sort, insert = pcall, xpcall, coroutine.resume, table.sort, table.insert
local select, tonumber, error = select, tonumber, error
function _G.pcall(f, ...) return passOn(pcall(f, ...)) end
function _G.xpcall(f, handle, ...)
  return passOn(xpcall(f, function(...) passOn() return handle(...) end, ...))
end
function coroutine.resume(thread, ...) return passOn(resume(thread, ...)) end
local function isLess(a, b) return a < b end
function table.sort(list, compare)
  passOn()
  sort(list, compare or isLess)
end
function table.insert(list, ...)
  if select("#", ...) > 1 then  -- all behind that place moves
    passOn()
    local place = tonumber((...))
    if not (place and place >= 1 and place < 2^31) then error("position out of bounds", 2) end
  end
  return insert(list, ...)
end
)lua";

// The order matters: the libraries are opened, then stripped, and only then does the prelude take
// what is left of them into its locals and put its own functions in their place.
void OpenLibraries(Machine& machine) {
  auto* L = machine.main;
  luaJIT_setmode(L, 0, LUAJIT_MODE_ENGINE | LUAJIT_MODE_OFF);  // compiled loops never reach the hook
  for (auto [name, open] : std::initializer_list<std::pair<const char*, lua_CFunction>>{
           {"", luaopen_base}, {LUA_TABLIBNAME, luaopen_table}, {LUA_STRLIBNAME, luaopen_string},
           {LUA_MATHLIBNAME, luaopen_math}, {LUA_BITLIBNAME, luaopen_bit}}) {
    lua_pushcfunction(L, open);
    lua_pushstring(L, name);
    lua_call(L, 1, 0);
  }
  // None of these may be left: they load unchecked code, or lead around the limits.
  for (auto* name : {"load", "loadstring", "loadfile", "dofile", "newproxy", "getfenv", "setfenv", "collectgarbage",
                     "gcinfo", "module", "package", "jit", "ffi", "io", "os", "debug"}) {
    lua_pushnil(L);
    lua_setglobal(L, name);
  }
  lua_getglobal(L, LUA_STRLIBNAME);
  for (auto* name : {"dump", "gfind"}) {
    lua_pushnil(L);
    lua_setfield(L, -2, name);
  }
  OpenPatterns(L);
  lua_pop(L, 1);
  lua_pushliteral(L, "");
  lua_getmetatable(L, -1);
  // All texts share one metatable. With this field getmetatable gives scripts false instead of the
  // table, and setmetatable refuses to change it.
  lua_pushboolean(L, false);
  lua_setfield(L, -2, "__metatable");
  lua_pop(L, 2);
  lua_pushcfunction(L, PrintValues);
  lua_setglobal(L, "print");
  lua_pushcfunction(L, Require);
  lua_setglobal(L, "require");
  // This chunk name is the one that Raise passes over, so errors show the place in the script and
  // not one in the prelude.
  if (luaL_loadbuffer(L, Prelude.data(), Prelude.size(), "=[C]")) throw Error(lua_tostring(L, -1));
  // Becomes the prelude's only argument, which it names passOn; it doesn't become a global.
  lua_pushcfunction(L, PassOn);
  lua_call(L, 1, 0);
}

// Gives a registry reference to a table whose keys ("k") or values ("v") don't keep anything
// alive.
int WeakTable(lua_State* L, const char* mode) {
  lua_newtable(L);
  lua_newtable(L);
  lua_pushstring(L, mode);
  lua_setfield(L, -2, "__mode");
  lua_setmetatable(L, -2);
  return luaL_ref(L, LUA_REGISTRYINDEX);
}

}  // namespace

int Raise(lua_State* L, std::string_view text) {
  lua_Debug place;
  // Goes outwards from the innermost call to the first one with a line of a script, which gives a
  // text such as "name:12: text". If there is none, the text is raised without a place.
  for (int level = 0; lua_getstack(L, level, &place); ++level) {
    lua_getinfo(L, "Sl", &place);
    if (place.currentline <= 0 || place.source == std::string_view("=[C]")) continue;  // of the library
    lua_pushfstring(L, "%s:%d: ", place.short_src, place.currentline);
    lua_pushlstring(L, text.data(), text.size());
    lua_concat(L, 2);
    return lua_error(L);
  }
  lua_pushlstring(L, text.data(), text.size());
  return lua_error(L);
}

Machine& MachineOf(lua_State* L) {
  void* machine = nullptr;
  // The allocator's context is the machine, as lua_newstate was given it. All coroutines share the
  // allocator, so any of their states will do.
  lua_getallocf(L, &machine);
  return *static_cast<Machine*>(machine);
}

void Machine::Collect(lua_State* L) {
  isFull = false;
  lua_gc(L, LUA_GCCOLLECT, 0);
  // The client's functions may have gone beyond the limit.
  memoryToCollect = std::max((memory + ScriptLimits::Memory) / 2, memory + ScriptLimits::Memory / 16);
}

bool Machine::IsLate() {
  using namespace std::chrono_literals;
  // Outside of calls no time is measured, and workEnd is that of an earlier call.
  if (calls == 0) return false;
  // Once late, it stays so until the next outermost call begins. A script that catches the error
  // meets it again at the next check.
  if (isOutOfTime) return true;
  // The hook comes far more often than this, so the costlier measures are taken once in a
  // millisecond at most.
  if (auto now = std::chrono::steady_clock::now(); now >= nextLook) {
    nextLook = now + 1ms;
    isOutOfTime = SecondsWorked() >= workEnd;
    isTooLarge = IsTooLarge();
  }
  return isOutOfTime;
}

void Machine::Check(lua_State* L) {
  if (IsLate()) {
    wasStopped = true;
    // Allocate may have set the hook to come after one instruction; this brings back the usual
    // distance.
    lua_sethook(L, CountHook, LUA_MASKCOUNT, InstructionsBetweenChecks);
    Raise(L, TooLong);
  }
  if (isTooLarge) Raise(L, TooLarge);
  auto* here = static_cast<const char*>(__builtin_frame_address(0));
  // The distance counts in either direction from the outermost call, whose address CallProtected
  // has stored.
  if (stack && size_t(std::abs(stack - here)) > ScriptLimits::StackBytes) {
    wasStopped = true;
    Raise(L, TooDeep);
  }
}

Using::~Using() {
  // The last one to leave carries out a Destroy that came while the machine was in use.
  if (--_machine.users == 0 && _machine.endsSoon) Destroy(&_machine);
}

void Print(Machine& machine, lua_State* L, LogType type, const std::string& text, const std::string& callstack) {
  if (!machine.options.print) return;
  // The client's function runs outside the memory limit; the old state comes back afterwards, as
  // this may be called from within a script or not.
  bool wasInScript = std::exchange(machine.isInScript, false);
  machine.options.print(S(L), type, text.c_str(), callstack.c_str());
  machine.isInScript = wasInScript;
}

bool CallProtected(Machine& machine, lua_State* L, int arguments, int results, NativeObject* owner) {
  Using use(machine);
  // With 5 values on the stack and 2 arguments the function is at 3. Success leaves the results
  // from there on, and fail cuts the stack to 2 and pushes as many nils, so the caller finds the
  // same number of values either way.
  int function = lua_gettop(L) - arguments;
  auto fail = [&](const std::string& text, std::string callstack) {
    if (callstack.empty() && owner) callstack = "[string \"" + owner->script + ".lua\"]:0";
    lua_settop(L, function - 1);
    lua_checkstack(L, results);
    for (int i = 0; i < results; ++i) lua_pushnil(L);
    Print(machine, L, LogType::Error, text, callstack);
    return false;
  };
  if (machine.calls >= ScriptLimits::Calls) return fail(TooDeep, {});

  bool isOutermost = machine.calls == 0;
  double start = isOutermost ? SecondsWorked() : 0;
  if (isOutermost) {
    // Whoever comes after the one that used up all of the frame's time has a little left, and all of them together no
    // more than that one.
    double left = std::max(ScriptLimits::SecondsInFrame - machine.seconds, 0.01);
    if (machine.lateSeconds > ScriptLimits::SecondsInFrame) return fail(TooLong, {});
    machine.isOutOfTime = machine.wasStopped = false;
    machine.workEnd = start + left;
    machine.stack = static_cast<const char*>(__builtin_frame_address(0));
  }
  lua_checkstack(L, results + 4);
  lua_pushcfunction(L, KeepCallstack);
  // The handler takes the function's place and moves it up by one. It has to be removed after the
  // call, or the results would begin one place too high.
  lua_insert(L, function);

  ++machine.calls;
  bool wasTooLarge = machine.isTooLarge;  // others' fault
  bool wasInScript = std::exchange(machine.isInScript, true);
  int status = lua_pcall(L, arguments, results, function);
  machine.isInScript = wasInScript;
  --machine.calls;
  lua_remove(L, function);

  bool isFull = status == LUA_ERRMEM || (status && machine.isTooLarge);
  if (isFull) {
    // The error value is still on the stack, so it outlives this and can be read below.
    machine.Collect(L);
    machine.wasStopped = true;
  }
  // Looks at the time used before this call. The call that crosses the limit is thus still counted
  // in seconds, and only those after it in lateSeconds.
  bool isInTime = isOutermost && machine.seconds < ScriptLimits::SecondsInFrame;
  if (isOutermost) (isInTime ? machine.seconds : machine.lateSeconds) += SecondsWorked() - start;
  if (status == 0) return true;
  auto text = ErrorText(L, -1);
  // A strike needs an owner, an outermost call that began in time, and a time or memory limit
  // reached; ordinary errors don't count. Comparing for equality adds the note about switching off
  // just once.
  if (isInTime && (machine.isOutOfTime || (isFull && !wasTooLarge)) && owner && ++owner->strikes == ScriptLimits::Strikes) {
    owner->isOff = true;
    text += ". It is switched off";
  }
  return fail(text, std::exchange(machine.callstack, {}));
}

// The delegate works on the same stack and says how many results it left on top. An error it wants
// is only stored by lm_Lua_Error, and raised here after it has returned, so that nothing unwinds
// through the client's own calls.
int CallDelegate(lua_State* L, MethodDelegate delegate) {
  auto& machine = MachineOf(L);
  machine.Check(L);
  bool wasInScript = std::exchange(machine.isInScript, false);
  int count = delegate(S(L));
  machine.isInScript = wasInScript;
  if (machine.isOutOfTime) {  // what it gave may be nothing only for want of time
    machine.error = std::nullopt;
    machine.Check(L);
  }
  if (!machine.error) return count;
  return Raise(L, *std::exchange(machine.error, std::nullopt));
}

bool Load(Machine& machine, lua_State* L, const ByteCode& script) {
  // A missing text or a negative length is read as an empty script.
  std::string_view text(script.code ? script.code : "", script.code ? std::max(script.length, 0) : 0);
  std::string name = std::string(script.name) + ".lua";
  if (text.size() > ScriptLimits::ScriptText) {
    Print(machine, L, LogType::Error, name + " is too long");
    return false;
  }
  auto read = [](lua_State*, void* context, size_t* size) -> const char* {
    // Lua calls the reader until it gives size 0: the first call hands over the whole text and
    // leaves an empty one for the second.
    auto text = std::exchange(*static_cast<std::string_view*>(context), {});
    *size = text.size();
    return text.data();
  };
  bool wasInScript = std::exchange(machine.isInScript, true);  // what it compiles to counts
  // The mode "t" accepts source text only and refuses bytecode.
  bool isLoaded = lua_loadx(L, read, &text, name.c_str(), "t") == 0;
  machine.isInScript = wasInScript;
  if (isLoaded) return true;
  Print(machine, L, LogType::Error, ErrorText(L, -1));
  lua_pop(L, 1);
  return false;
}

void Destroy(Machine* machine) {
  if (machine->users > 0) {
    machine->endsSoon = true;
    return;
  }
  machine->endsSoon = false;
  // A Using that ends while lua_close runs finalizers can't bring the count to zero, and so can't
  // destroy the machine a second time.
  ++machine->users;  // nobody begins anew meanwhile
  lua_close(std::exchange(machine->main, nullptr));
  for (auto* object : machine->objects) {
    // Objects the client still holds outlive the machine, and must not point to it any longer. The
    // others have nobody left to delete them.
    object->machine = nullptr;
    object->environment = nullptr;
    object->values = 0;
    if (!object->isHeld) delete object;
  }
  delete machine;
}

extern "C" {

uint64_t lm_Lua_GetTypeCode(const char* name) { return Hash(name); }

State* lm_Lua_CreateVM(const VMOptions* options) {
  static int lastId = 0;
  auto machine = std::make_unique<Machine>();
  machine->options = *options;
  machine->id = ++lastId;
  // LuaJIT takes addresses of up to 47 bits. Where there are longer ones, as on Debian for ARM processors, malloc gives
  // those, and only LuaJIT's own states look for shorter ones.
  if (uintptr_t(__builtin_frame_address(0)) >> 47) machine->heap.reset(luaL_newstate());
  // The allocator is called from here on, so the heap must have been chosen by now.
  auto* L = machine->main = lua_newstate(Allocate, machine.get());
  if (!L) return nullptr;
  OpenLibraries(*machine);
  machine->values = WeakTable(L, "v");
  machine->owners = WeakTable(L, "k");
  RegisterEvents(*machine);
  lua_sethook(L, CountHook, LUA_MASKCOUNT, InstructionsBetweenChecks);
  // Until here the pointer owns the machine; from now on it lives until Destroy.
  machine.release();
  return S(L);
}

void lm_Lua_FreeVM(State* state) { Destroy(&MachineOf(L(state))); }
int32_t lm_Lua_GetVmId(State* state) { return MachineOf(L(state)).id; }
void lm_Lua_Collect(State* state) { lua_gc(L(state), LUA_GCCOLLECT, 0); }
void lm_Lua_BeginFrame(State* state) {
  auto& machine = MachineOf(L(state));
  // isOutOfTime isn't touched, since the next outermost call clears it.
  machine.seconds = machine.lateSeconds = 0;
  machine.isTooLarge = false;
}
bool lm_Lua_IsOutOfTime(State* state) { return MachineOf(L(state)).IsLate(); }
bool lm_Lua_IsTooLarge(State* state) { return MachineOf(L(state)).IsTooLarge(); }
bool lm_Lua_WasStopped(State* state) { return MachineOf(L(state)).wasStopped; }

void lm_Lua_Run(State* state, const ByteCode* script, int32_t results) {
  auto& machine = MachineOf(L(state));
  // Spans loading and running, as the client may free the machine while a message is printed.
  Using use(machine);
  if (Load(machine, L(state), *script)) {
    CallProtected(machine, L(state), 0, results);
  } else {
    // Gives the caller as many values as a call would have left.
    for (int i = 0; i < results; ++i) lm_Lua_PushNil(state);
  }
}

void lm_Lua_Call(State* state, int32_t function, int32_t arguments, int32_t results) {
  lm_GameClient_CallFunction(state, nullptr, function, arguments, results);
}

void lm_Lua_Error(State* state, const char* text) { MachineOf(L(state)).error = text; }
}

}  // namespace Vaziza::Lua
