#include "scripting/ScriptFunction.h"

#include "scripting/ScriptWorld.h"

namespace Vaziza::Lua {

struct ScriptFunction::Held {
  Ref<LuaVM> vm;
  int reference;
  ~Held() {
    if (!vm->IsDisposed()) lm_Lua_Unref(vm->Unmanaged(), reference);
  }
};

ScriptFunction::ScriptFunction(State* state, int index) {
  if (int reference = lm_Lua_ToFunctionRef(state, index)) {
    _held = std::make_shared<Held>(ScriptWorld::Of(state).VM(), reference);
  }
}

bool ScriptFunction::operator==(const ScriptFunction& other) const {
  if (_held == other._held) return true;
  return _held && other._held && _held->vm == other._held->vm && !_held->vm->IsDisposed() &&
         lm_Lua_RefEquals(_held->vm->Unmanaged(), _held->reference, other._held->reference);
}

State* ScriptFunction::GetState() const { return _held ? _held->vm->Unmanaged() : nullptr; }

bool ScriptFunction::Invoke(State* state, int arguments, int results) const {
  if (!GetState()) return false;
  auto held = _held;  // the call may replace this function
  lm_GameClient_CallFunction(state, lm_GameClient_GetFunctionOwner(state, held->reference), held->reference, arguments,
                             results);
  return !held->vm->IsDisposed();
}

}  // namespace Vaziza::Lua
