/*
 * Holds script functions by number and calls them. All copies of a ScriptFunction share one Held,
 * which gives the function back when the last copy goes. The number is a reference of the machine
 * at first; after KeepWith it counts only together with the keeper, and Number turns it into a
 * reference for the time of a call.
 */
#include "scripting/ScriptFunction.h"

#include "scripting/ScriptWorld.h"

namespace Vaziza::Lua {

struct ScriptFunction::Held {
  Ref<LuaVM> vm;
  int number;                   // of the function, or in what its keeper keeps
  ObjectRef* keeper = nullptr;

  ~Held() {
    // A machine that has ended has no references left to give back.
    if (vm->IsDisposed()) return;
    if (keeper) lm_Game_DropKept(vm->Unmanaged(), keeper, number);
    else lm_Lua_Unref(vm->Unmanaged(), number);
  }
};

// The function's number for as long as one needs it; 0 if its keeper has gone.
class ScriptFunction::Number {
 public:
  explicit Number(const Held& held)
      : _held(held), _number(held.keeper ? lm_Game_RefKept(held.vm->Unmanaged(), held.keeper, held.number) : held.number) {}
  ~Number() {
    // Only a kept function got a reference of its own here; any other still belongs to Held.
    if (_held.keeper && _number && !_held.vm->IsDisposed()) lm_Lua_Unref(_held.vm->Unmanaged(), _number);
  }
  Number(const Number&) = delete;
  operator int() const { return _number; }

 private:
  const Held& _held;
  const int _number;
};

ScriptFunction::ScriptFunction(State* state, int index) {
  if (int reference = lm_Lua_ToFunctionRef(state, index)) {
    _held = std::make_shared<Held>(ScriptWorld::Of(state).VM(), reference);
  }
}

void ScriptFunction::KeepWith(ObjectRef* keeper) const {
  // The first keeper stays, and since Held is shared, the change holds for all copies.
  if (!GetState() || _held->keeper || !keeper) return;
  _held->number = lm_Game_KeepFunction(GetState(), keeper, _held->number);
  _held->keeper = keeper;
}

bool ScriptFunction::operator==(const ScriptFunction& other) const {
  if (_held == other._held) return true;
  return _held && other._held && _held->vm == other._held->vm && !_held->vm->IsDisposed() &&
         lm_Lua_RefEquals(_held->vm->Unmanaged(), Number(*_held), Number(*other._held));
}

State* ScriptFunction::GetState() const { return _held ? _held->vm->Unmanaged() : nullptr; }

bool ScriptFunction::Invoke(State* state, int arguments, int results) const {
  if (!GetState()) return false;
  auto held = _held;  // the call may replace this function
  const Number function(*held);
  if (!function) {
    // The arguments are taken off, as no call will use them up.
    lm_Lua_Pop(state, arguments);
    return false;
  }
  lm_GameClient_CallFunction(state, lm_GameClient_GetFunctionOwner(state, function), function, arguments, results);
  return !held->vm->IsDisposed();
}

}  // namespace Vaziza::Lua
