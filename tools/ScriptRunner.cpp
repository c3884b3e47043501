#include "tools/ScriptRunner.h"

#include <fstream>

#include "engine/scene/SceneCamera.h"
#include "scripting/WorldElements.h"

namespace Vaziza {

ScriptRunner::ScriptRunner(Print print)
    : _panel(Engine::Panel::Create(std::make_shared<Engine::PanelSettings>())),
      _takingInput(_loop.Add(Engine::Phase::Input, "Input", [this] { _input.NextFrame(); })),
      _layout(_loop.Add(Engine::Phase::Interface, "Panel", [this] { _panel->Update(); })) {
  _loop.SetDrawing(false);
  _panel->SetDisplay({390, 844}, 163);
  _world = std::make_unique<Lua::ScriptWorld>(_scene);
  _world->Panel = _panel;
  auto& layers = _world->Part<Lua::WorldLayers>();
  _panel->VisualTree()->Add(layers.hud);
  _panel->VisualTree()->Add(layers.aboveChat);
  _world->VM()->OnPrint = [print = std::move(print)](auto& line) {
    print(line);
    return true;
  };
  _world->LoadModule = [this](auto& name) -> Lua::LuaBehaviour* {
    for (auto& folder : _folders) {
      if (auto file = folder / (name + ".lua"); std::filesystem::exists(file))
        return Hang(file, Lua::LuaScriptType::Module);
    }
    return nullptr;
  };
  _world->OnTooMuch = [this](auto* what) { _tooMuch = what; };
  auto& camera = _world->Open("Scene").Root().AddChild("Main Camera");
  camera.SetTag("MainCamera");
  camera.Add<Engine::SceneCamera>();
}

ScriptRunner::~ScriptRunner() { _panel->VisualTree()->Clear(); }

namespace {
std::shared_ptr<Lua::LuaScript> Read(const std::filesystem::path& file, Lua::LuaScriptType type) {
  std::ifstream stream(file, std::ios::binary);
  auto script = std::make_shared<Lua::LuaScript>();
  script->Name = file.stem().string();
  script->Type = type;
  script->Code.assign(std::istreambuf_iterator<char>(stream), {});
  return stream ? script : nullptr;
}
}  // namespace

bool ScriptRunner::Add(const std::filesystem::path& file) {
  _folders.push_back(file.parent_path());
  std::error_code unreadable;
  for (auto& beside : std::filesystem::directory_iterator(file.parent_path(), unreadable)) {
    if (beside.path().extension() != ".lua") continue;
    if (auto script = Read(beside, Lua::LuaScriptType::Client)) _world->VM()->RegisterScriptType(std::move(script));
  }
  auto* behaviour = Hang(file, Lua::LuaScriptType::Client);
  lm_Lua_BeginFrame(_world->GetState());  // each has the time of a frame to begin
  return behaviour && behaviour->HasLoaded();
}

Lua::LuaBehaviour* ScriptRunner::Hang(const std::filesystem::path& file, Lua::LuaScriptType type) {
  auto script = Read(file, type);
  if (!script) return nullptr;
  auto& scene = *_world->Active();
  return &scene.InstantiateLuaBehaviour(scene.Root().AddChild(script->Name), std::move(script));
}

void ScriptRunner::RunFrames(int count) {
  for (; count > 0 && _tooMuch.empty(); --count) {
    _time.clock.Advance(1 / 60.0);
    _loop.RunFrame();
  }
}

}  // namespace Vaziza
