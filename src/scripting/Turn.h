#pragma once
#include "scripting/ScriptWorld.h"

namespace Vaziza::Lua {

// Scripts whose frames are long take turns with whoever uses the client (Watchman.h). What would call them in each frame
// leaves out those in which it isn't theirs; what happens once comes late rather than never, or is told at once.
class Turn {
 public:
  static Turn& Of(ScriptWorld& world) { return world.Part<Turn>(); }
  static bool IsOver(ScriptWorld* world) { return world && *Of(*world)._isOver; }

  Ref<const bool> WhetherOver() const { return _isOver; }  // for what may outlast the world
  void Change(bool isOver) {
    *_isOver = isOver;
    if (isOver) return;
    for (auto& [key, call] : std::exchange(_waiting, {})) Guarded(call);
  }
  // As soon as it is their turn; of several calls with one key only the last.
  void Call(const void* key, std::function<void()> call) { _waiting.insert_or_assign(key, std::move(call)); }

 private:
  const Ref<bool> _isOver = std::make_shared<bool>(false);
  std::map<const void*, std::function<void()>> _waiting;
};

}  // namespace Vaziza::Lua
