#pragma once
#include <filesystem>

#include "base/Clock.h"
#include "core/Async.h"
#include "engine/FrameLoop.h"
#include "engine/physics/PhysicsWorld.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Panel.h"
#include "engine/window/InputQueue.h"
#include "scripting/WorldScene.h"

namespace Vaziza {

// An empty world with a camera, for scripts that are tried without a server and a window. Frames come when asked for,
// 60 a second.
class ScriptRunner {
 public:
  using Print = std::function<void(const Lua::LuaVM::Line&)>;

  explicit ScriptRunner(Print print);
  ~ScriptRunner();

  // Hangs the file on a node of its own. False if it is no script. What scripts require, or add
  // to something, lies beside them.
  bool Add(const std::filesystem::path& file);
  void RunFrames(int count);  // fewer if the scripts take so much that the client would leave their world
  const std::string& TooMuch() const { return _tooMuch; }  // of what; empty if they don't
  Lua::ScriptWorld& World() { return *_world; }
  Engine::InputQueue& Input() { return _input; }  // what the user does

 private:
  struct Time {
    Time() { Clock::SetCurrent(&clock); }
    ~Time() { Clock::SetCurrent(nullptr); }
    ManualClock clock;
  };
  bool HasGlobal(const std::string& name) const;
  Lua::LuaBehaviour* Hang(const std::filesystem::path& file, Lua::LuaScriptType type);

  const Print _print;
  Time _time;
  Engine::FrameLoop _loop;
  AsyncRuntime _runtime{4};
  Engine::InputQueue _input;
  Ref<Engine::Panel> _panel;
  Connection _takingInput, _layout;
  std::vector<std::filesystem::path> _folders;
  std::string _tooMuch;
  Engine::Scene _scene{"World", _loop, std::make_unique<Engine::PhysicsWorld>()};
  std::unique_ptr<Lua::ScriptWorld> _world;
};

}  // namespace Vaziza
