#pragma once
#include "engine/ui/VisualElement.h"

namespace Vaziza {

namespace Lua {
class LuaBehaviour;
class ScriptWorld;
}  // namespace Lua

namespace UI {

// Where the interface of a world's scripts stands: over the place, above the chat, or on a thing in the place. It never
// covers the client's own, and goes with the world.
class WorldViews {
 public:
  explicit WorldViews(Lua::ScriptWorld& world);
  static WorldViews& Of(Lua::ScriptWorld& world);

  Ref<Engine::VisualElement> Hud, AboveChat;

 private:
  void Show(Lua::LuaBehaviour& behaviour);
};

}  // namespace UI

}  // namespace Vaziza
