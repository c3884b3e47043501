/*
 * Lets the client raise events that script functions are connected to. Fire pushes the event and
 * its arguments on the machine's stack and has the native side call the connections; without any,
 * or once the machine has ended, it does nothing.
 */
#pragma once
#include "scripting/Convert.h"

namespace Vaziza::Lua {

// An event that scripts connect to: scene.PlayerJoined:Connect(f). It ends with this object.
class ScriptEvent {
 public:
  explicit ScriptEvent(ScriptWorld& world, std::string name = {});
  ~ScriptEvent();
  ScriptEvent(const ScriptEvent&) = delete;

  const std::string& Name() const { return _name; }
  int ConnectionCount() const { return lm_Game_GetEventConnectionCount(_reference); }
  bool HasConnections() const { return ConnectionCount() > 0; }
  void Push(State* state) const { lm_Game_PushObjectRef(state, _reference); }

  template <class... A>
  void Fire(const A&... arguments) {
    if (!HasConnections() || _vm->IsDisposed()) return;
    auto* state = _vm->Unmanaged();
    Push(state);
    lm_Game_FireEvent(state, (0 + ... + PushOne(state, arguments)));
  }

 private:
  template <class A>
  static int PushOne(State* state, const A& argument) {
    // Objects go by address, so scripts get the very object and no copy.
    if constexpr (ObjectType<A>) return Convert<A*>::Push(state, const_cast<A*>(&argument));
    else return Convert<A>::Push(state, argument);
  }

  // Held so that IsDisposed can still be asked after the machine has ended.
  Ref<LuaVM> _vm;
  std::string _name;
  ObjectRef* _reference;
};

}  // namespace Vaziza::Lua
