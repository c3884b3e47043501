/*
 * Creates an event's counterpart in the machine from a pushed name and nil, and disposes it when
 * the ScriptEvent ends.
 */
#include "scripting/ScriptEvent.h"

namespace Vaziza::Lua {

ScriptEvent::ScriptEvent(ScriptWorld& world, std::string name) : _vm(world.VM()), _name(std::move(name)) {
  lm_Lua_PushString(_vm->Unmanaged(), _name.c_str());
  lm_Lua_PushNil(_vm->Unmanaged());
  _reference = lm_Game_CreateEvent(_vm->Unmanaged(), 0);
}

ScriptEvent::~ScriptEvent() { lm_Game_DisposeObject(_reference); }

}  // namespace Vaziza::Lua
