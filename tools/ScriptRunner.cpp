/*
 * Runs Lua scripts in a world of its own, with input and panel layout hooked into a frame loop
 * that doesn't draw. Add registers the scripts beside a file as types, then hangs the file itself
 * on a node; RunFrames moves the clock and the loop on. The folders that Add collects are where
 * LoadModule looks for modules. Once the world reports that scripts take too much, RunFrames
 * stops.
 */
#include "tools/ScriptRunner.h"

#include <fstream>

#include "engine/scene/SceneCamera.h"
#include "scripting/WorldElements.h"

namespace Vaziza {

ScriptRunner::ScriptRunner(Print print)
    : _print(std::move(print)),
      _panel(Engine::Panel::Create(std::make_shared<Engine::PanelSettings>())),
      _takingInput(_loop.Add(Engine::Phase::Input, "Input", [this] { _input.NextFrame(); })),
      _layout(_loop.Add(Engine::Phase::Interface, "Panel", [this] { _panel->Update(); })) {
  _loop.SetDrawing(false);
  _panel->SetDisplay({390, 844}, 163);
  _world = std::make_unique<Lua::ScriptWorld>(_scene);
  _world->Panel = _panel;
  auto& layers = _world->Part<Lua::WorldLayers>();
  _panel->VisualTree()->Add(layers.hud);
  _panel->VisualTree()->Add(layers.aboveChat);
  _world->VM()->OnPrint = [this](auto& line) {
    _print(line);
    return true;
  };
  _world->LoadModule = [this](auto& name) -> Lua::LuaBehaviour* {
    // Folders are searched in the order they were added, and the first that has the module wins.
    for (auto& folder : _folders) {
      if (auto* module = Hang(folder / (name + ".lua"), Lua::LuaScriptType::Module)) return module;
    }
    return nullptr;
  };
  _world->OnTooMuch = [this](auto* what) { _tooMuch = what; };
  auto& camera = _world->Open("Scene").Root().AddChild("Main Camera");
  camera.SetTag("MainCamera");
  camera.Add<Engine::SceneCamera>();
}

// The world is declared after the panel and destroyed before it, so its layers leave the tree
// first.
ScriptRunner::~ScriptRunner() { _panel->VisualTree()->Clear(); }

namespace {
std::shared_ptr<Lua::LuaScript> Read(const std::filesystem::path& file, Lua::LuaScriptType type) {
  std::ifstream stream(file, std::ios::binary);
  auto script = std::make_shared<Lua::LuaScript>();
  script->Name = file.stem().string();
  script->Type = type;
  script->Code.assign(std::istreambuf_iterator<char>(stream), {});
  // Reading through the buffer doesn't touch the stream's state, so this tells whether the file
  // could be opened; an empty file is still a script.
  return stream ? script : nullptr;
}
}  // namespace

bool ScriptRunner::Add(const std::filesystem::path& file) {
  const auto folder = absolute(file).parent_path();
  _folders.push_back(folder);
  std::error_code unreadable;
  for (auto& beside : std::filesystem::directory_iterator(folder, unreadable)) {
    if (beside.path().extension() != ".lua") continue;
    const auto name = beside.path().stem().string();
    // Asked before registering, or the script's own type might be taken for the global.
    const bool hides = HasGlobal(name);
    auto script = Read(beside, Lua::LuaScriptType::Client);
    if (!script || !_world->VM()->RegisterScriptType(std::move(script)) || !hides) continue;
    const auto warning = fmt::format("the name of this script hides the global {} from all scripts", name);
    _print({Lua::LogType::Warning, warning, warning, name + ".lua", 1});
  }
  auto* behaviour = Hang(file, Lua::LuaScriptType::Client);
  lm_Lua_BeginFrame(_world->GetState());  // each has the time of a frame to begin
  return behaviour && behaviour->HasLoaded();
}

bool ScriptRunner::HasGlobal(const std::string& name) const {
  // The long brackets spare quoting the name, and the spaces keep "[[" from opening a long bracket
  // itself: return _G[ [==[Button]==] ].
  const auto code = fmt::format("return _G[ [==[{}]==] ]", name);
  const Lua::ByteCode script{code.data(), int32_t(code.size()), "Globals"};
  lm_Lua_Run(_world->GetState(), &script, 1);
  const bool isThere = !lm_Lua_IsNil(_world->GetState(), -1);
  lm_Lua_Pop(_world->GetState(), 1);
  return isThere;
}

Lua::LuaBehaviour* ScriptRunner::Hang(const std::filesystem::path& file, Lua::LuaScriptType type) {
  auto script = Read(file, type);
  if (!script) return nullptr;
  auto& scene = *_world->Active();
  return &scene.InstantiateLuaBehaviour(scene.Root().AddChild(script->Name), std::move(script));
}

void ScriptRunner::RunFrames(int count) {
  // Asked before each frame, so the one that took too much is finished and the rest are dropped.
  // 120 frames are two seconds for the scripts.
  for (; count > 0 && _tooMuch.empty(); --count) {
    _time.clock.Advance(1 / 60.0);
    _loop.RunFrame();
  }
}

}  // namespace Vaziza
