#pragma once
#include "native/scripts/Scripts.h"

namespace Vaziza::Lua {

class LuaScript;

// One virtual machine, and what its scripts print. It may outlive the machine itself, whose state is null from then on.
class LuaVM {
 public:
  using PushModule = std::function<void(State*, const std::string& name)>;  // leaves one value

  explicit LuaVM(PushModule pushModule = {});
  ~LuaVM();
  LuaVM(const LuaVM&) = delete;
  static LuaVM* Get(State* state);  // null for a machine that has ended

  State* Unmanaged() const { return _state; }
  bool IsDisposed() const { return !_state; }
  void Dispose();  // with all that its scripts hold

  void RegisterGlueTypes();  // all that is bound
  bool RegisterScriptType(Ref<const LuaScript> script);  // false if it is known, or is named like a bound type
  Ref<const LuaScript> FindScriptType(uint64_t typeCode) const;

  // Every line goes to the log, as "Door.lua:12: text", but no more than it can bear.
  struct Line {
    LogType type;
    std::string text;     // as it was printed
    std::string message;  // without the place that an error names
    std::string file;
    int number;
  };
  std::function<bool(const Line&)> OnPrint;  // true: that's all that happens to it
  Event<const Line&> Stopped;  // scripts that wanted too much time, memory or depth; at most once a second for each
  std::string LogPrefix;

 private:
  void Print(LogType type, std::string_view text, std::string_view callstack);
  bool MayLog(const std::string& line, bool isError);

  State* _state;
  int _id;
  PushModule _pushModule;
  std::map<uint64_t, Ref<const LuaScript>> _registeredScriptTypes;
  double _second = -1;
  int _lines = 0;
  std::set<std::string> _errors;  // of this second
};

// Takes "[string "Door.lua"]:12: stuck" apart, in messages as in lines of a call stack.
struct ScriptPlace {
  std::string file;
  int line = 0;
  size_t start = 0;       // where it stands in the text
  std::string_view rest;  // of its line
};
std::optional<ScriptPlace> FindScriptPlace(std::string_view text);

}  // namespace Vaziza::Lua
