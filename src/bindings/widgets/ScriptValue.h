/*
 * Keeps a Lua value alive from C++ through a reference in its VM, shared by all copies. Convert
 * takes the value from the stack and pushes it back.
 */
#pragma once
#include "scripting/Convert.h"

namespace Vaziza::Lua {

// Any value of a script, kept as it is for as long as somebody has a copy.
class ScriptValue {
 public:
  ScriptValue() = default;
  ScriptValue(State* state, int index) {
    // A reference of 0 leaves the value empty, and Push then gives nil.
    if (int reference = lm_Lua_Ref(state, index)) {
      _held = std::make_shared<Held>(ScriptWorld::Of(state).VM(), reference);
    }
  }
  void Push(State* state) const {
    if (_held && !_held->vm->IsDisposed()) lm_Lua_PushRef(state, _held->reference);
    else lm_Lua_PushNil(state);
  }

 private:
  struct Held {
    Ref<LuaVM> vm;
    int reference;
    // Runs with the last copy; a disposed VM is not called any more.
    ~Held() {
      if (!vm->IsDisposed()) lm_Lua_Unref(vm->Unmanaged(), reference);
    }
  };
  std::shared_ptr<Held> _held;
};
template <>
inline constinit Kind KindFor<ScriptValue>{.name = "LuaObject"};
template <>
struct Convert<ScriptValue> {
  static const Kind& GetKind() { return KindFor<ScriptValue>; }
  static ScriptValue Get(State* state, int index) { return {state, index}; }
  static int Push(State* state, const ScriptValue& value) { return value.Push(state), 1; }
};

}  // namespace Vaziza::Lua
