#pragma once
#include "scripting/LuaVM.h"

namespace Vaziza::Lua {

// A function of a script, held as long as somebody has a copy. Calling it never throws: what fails is printed, and once
// the world has ended nothing happens.
class ScriptFunction {
 public:
  ScriptFunction() = default;
  ScriptFunction(State* state, int index);  // none if there is no function

  explicit operator bool() const { return _held != nullptr; }
  bool operator==(const ScriptFunction& other) const;  // whether scripts hold them for the same

  // From now on the function lives no longer than what scripts hold of that object. For functions that the object itself
  // holds: WorldElements.h says why.
  void KeepWith(ObjectRef* keeper) const;

  // For arguments that the caller has pushed; leaves the results. False if the world has ended.
  bool Invoke(State* state, int arguments, int results) const;
  State* GetState() const;  // to push arguments on; null once the world has ended

 private:
  struct Held;
  class Number;
  std::shared_ptr<Held> _held;
};

}  // namespace Vaziza::Lua
