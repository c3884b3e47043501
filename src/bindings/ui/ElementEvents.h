#pragma once
#include "engine/ui/VisualElement.h"
#include "scripting/Convert.h"
#include "ui/VisualElementExtensions.h"

// How scripts hear of events: what several bindings of elements need.
namespace Vaziza::Lua {

// A function that waits for an event of an element. Scripts hold it to end that.
class LuaCallback {
 public:
  using Function = Fn<void(Engine::EventBase*)>;

  LuaCallback(Engine::VisualElement& element, Function function);
  ScriptWorld* World() const;  // none once it has ended, or nobody waits any longer
  void Call(Engine::EventBase& event) const { _function(&event); }
  void Dispose();
  void ListenWith(Connection listening);

 private:
  Weak<Engine::VisualElement> _element;
  Function _function;
};

Ref<LuaCallback> RegisterCallback(Engine::VisualElement& element, TypeArgument eventType, LuaCallback::Function function,
                                  Engine::TrickleDown phase);

struct PressFeedback {
  UI::PressEffect effect = UI::PressEffect::Press;
  bool sound = true, haptic = false;
};
Ref<LuaCallback> RegisterPressCallback(Engine::VisualElement& element, LuaCallback::Function function,
                                       PressFeedback feedback);
Ref<LuaCallback> RegisterLongPressCallback(Engine::VisualElement& element, LuaCallback::Function function,
                                           PressFeedback feedback);

}  // namespace Vaziza::Lua
