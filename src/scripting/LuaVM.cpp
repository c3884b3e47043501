/*
 * Owns one native virtual machine for scripts and turns what they print into a limited number of
 * log lines. The native callbacks are given only a State*, so each LuaVM enters itself in a shared
 * table under its machine's id, where Get finds it again. A printed text goes to Print, which has
 * FindScriptPlace split off file and line, offers the result to OnPrint and asks MayLog before it
 * writes. Script types are kept by their code, for FindScriptType to give back the asset.
 */
#include "scripting/LuaVM.h"

#include "core/Log.h"
#include "scripting/Binding.h"
#include "scripting/Limits.h"
#include "scripting/LuaScript.h"

namespace Vaziza::Lua {

namespace {

std::unordered_map<int, LuaVM*>& Machines() {
  static std::unordered_map<int, LuaVM*> machines;
  return machines;
}

std::string WithLuaEnding(std::string_view file) {
  return std::string(file.substr(0, file.rfind('.'))) + ".lua";
}

// "[Door] stuck" names what it is about.
std::string MarkContext(std::string_view line) {
  // A bracket counts only if nothing but letters, digits and underscores stands in it and a space
  // follows. "a[1]=2" therefore stays as it is, and the search goes on at the next bracket.
  for (size_t start = line.find('['); start != std::string_view::npos; start = line.find('[', start + 1)) {
    size_t end = start + 1;
    while (end < line.size() && (std::isalnum(static_cast<unsigned char>(line[end])) || line[end] == '_')) ++end;
    if (end + 1 >= line.size() || line[end] != ']' || !std::isspace(static_cast<unsigned char>(line[end + 1])))
      continue;
    return fmt::format("{}<i>{}</i> {}", line.substr(0, start), line.substr(start, end + 1 - start),
                       line.substr(end + 2));
  }
  return std::string(line);
}

}  // namespace

// Chunks whose names end in neither .lua nor .script are passed over. The file is a copy, but the
// rest is a view into the text and must not outlive it.
std::optional<ScriptPlace> FindScriptPlace(std::string_view text) {
  constexpr std::string_view Opening = "[string \"";
  for (size_t start = text.find(Opening); start != std::string_view::npos; start = text.find(Opening, start + 1)) {
    auto line = text.substr(start + Opening.size());
    line = line.substr(0, std::min(line.find('\n'), line.find(": in function <")));  // which names a place of its own
    size_t end = std::string_view::npos;
    for (std::string_view ending : {".lua\"]", ".script\"]"}) {
      if (auto at = line.rfind(ending); at != std::string_view::npos && (end == std::string_view::npos || at > end)) {
        // For [string "Door.lua"]:12: stuck, the ending is found at 4 and is 6 long, so end is 4 +
        // 6 - 2 = 8, the closing quote. The digits start at 8 + 3 = 11.
        end = at + ending.size() - 2;
      }
    }
    if (end == std::string_view::npos) continue;
    ScriptPlace place{.file = WithLuaEnding(line.substr(0, end)), .start = start, .rest = {}};
    auto rest = line.substr(std::min(end + 3, line.size()));  // behind the colon
    size_t digits = 0;
    while (digits < rest.size() && rest[digits] >= '0' && rest[digits] <= '9') ++digits;
    place.line = Parse<int>(rest.substr(0, digits)).value_or(0);
    rest.remove_prefix(std::min(digits + 1, rest.size()));
    while (!rest.empty() && std::isspace(static_cast<unsigned char>(rest.front()))) rest.remove_prefix(1);
    place.rest = rest;
    return place;
  }
  return std::nullopt;
}

LuaVM::LuaVM(PushModule pushModule) : _pushModule(std::move(pushModule)) {
  VMOptions options{};
  options.print = [](State* state, LogType type, const char* text, const char* callstack) {
    Guarded([&] {
      if (auto* machine = Get(state)) machine->Print(type, text, callstack ? callstack : "");
    });
  };
  options.require = [](State* state, const char* name) {
    int before = lm_Lua_GetTop(state);
    Guarded([&] {
      if (auto* machine = Get(state); machine && machine->_pushModule) machine->_pushModule(state, name);
    });
    // Whoever requires a module counts on one value, so nil takes its place if the stack has not
    // grown.
    if (lm_Lua_GetTop(state) == before) lm_Lua_PushNil(state);
  };
  _state = lm_Lua_CreateVM(&options);
  if (!_state) throw Error("no virtual machine for scripts");
  _id = lm_Lua_GetVmId(_state);
  Machines()[_id] = this;
}

LuaVM::~LuaVM() { Dispose(); }

void LuaVM::Dispose() {
  if (!_state) return;
  // Out of the table first, and _state null before the machine is freed: callbacks that run while
  // it ends find no LuaVM, and IsDisposed already holds for them.
  Machines().erase(_id);
  lm_Lua_FreeVM(std::exchange(_state, nullptr));
}

LuaVM* LuaVM::Get(State* state) {
  auto found = Machines().find(lm_Lua_GetVmId(state));
  return found == Machines().end() ? nullptr : found->second;
}

void LuaVM::RegisterGlueTypes() { TypeEntry::RegisterAll(_state); }

bool LuaVM::RegisterScriptType(Ref<const LuaScript> asset) {
  if (!asset) {
    Log::Warning("RegisterScriptType: script is null");
    return false;
  }
  auto& script = *asset;
  auto code = script.TypeCode();
  if (_registeredScriptTypes.contains(code)) return false;
  if (FindKind(code)) {  // it would get that type's values, with its own idea of their size
    Log::Warning("The script {} is named like a type that there is already", script.Name);
    return false;
  }
  _registeredScriptTypes[code] = asset;
  constexpr Method none{};
  Method create[] = {{}, {}};
  if (script.Type == LuaScriptType::UI) create[0] = {"new", NewScriptView};
  bool isObject = script.Type == LuaScriptType::ScriptableObject;
  TypeInfo infos[2] = {
      {script.Name.c_str(), code, lm_Lua_GetTypeCode(isObject ? "LuaScriptableObject" : "LuaBehaviour"), IsManaged, 0,
       create, &none, &none, nullptr, &none, &none, &none},
      {}};
  lm_Lua_RegisterTypes(_state, infos);
  return true;
}

Ref<const LuaScript> LuaVM::FindScriptType(uint64_t typeCode) const {
  auto found = _registeredScriptTypes.find(typeCode);
  return found == _registeredScriptTypes.end() ? nullptr : found->second;
}

void LuaVM::Print(LogType type, std::string_view text, std::string_view callstack) {
  Line line{type, std::string(text), {}, {}, 0};
  // The line's text was copied whole above; only the search and the message work on the shortened
  // one.
  text = text.substr(0, Limits::PrintedBytes);
  auto place = FindScriptPlace(text);
  line.message = place ? std::string(text.substr(0, place->start)) + std::string(place->rest) : std::string(text);
  // A place in the message itself goes first; the call stack is asked only if there is none.
  if (!place) place = FindScriptPlace(callstack);
  if (place) {
    line.file = place->file;
    line.number = place->line;
  }
  // MayLog comes last because asking it counts. Its key holds only the file, so each file is
  // reported once a second, whatever the error says.
  if (type == LogType::Error && lm_Lua_WasStopped(_state) && MayLog(line.file + " was stopped", true)) {
    Stopped.SendToAll(line);
  }
  if (OnPrint && OnPrint(line)) return;
  std::string marked;
  for (auto part : Split(line.message, '\n')) (marked += marked.empty() ? "" : "\n") += MarkContext(part);
  auto whole = fmt::format("{}:{}: {}{}", line.file, line.number, LogPrefix, marked);
  if (!MayLog(whole, type == LogType::Error)) return;
  switch (type) {
    case LogType::Info: return Log::Info("{}", whole);
    case LogType::Warning: return Log::Warning("{}", whole);
    case LogType::Error: return Log::Error("{}", whole);
  }
}

bool LuaVM::MayLog(const std::string& line, bool isError) {
  // 12.3 and 12.9 both become 12 and share their counts; 13.0 starts anew. The initial -1 makes
  // the first call start anew, too.
  double second = std::floor(Clock::Current().Seconds());
  if (second != _second) {
    _second = second;
    _lines = 0;
    _errors.clear();
  }
  if (isError && !_errors.insert(line).second) return false;  // a failing Tick says the same in every frame
  return ++_lines <= Limits::PrintedLines;
}

}  // namespace Vaziza::Lua
