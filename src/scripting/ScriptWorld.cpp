/*
 * Ties one Lua machine and its game client to the app's frame loop, and takes both apart again in
 * a fixed order. Construction enters the world under its machine, so that callbacks which get only
 * a State can find it. The frame phases then set the game's time and run the scripts' steps while
 * the watchman says that it is their turn. Functions such as Has and MayChange answer what scripts
 * may touch. At the end the phases go first, then the scenes, then what was registered for
 * undoing, and only then the machine.
 */
#include "scripting/ScriptWorld.h"

#include <malloc.h>

#include "base/Resources.h"
#include "content/ImageAsset.h"
#include "core/Log.h"
#include "device/gestures/Gestures.h"
#include "engine/FrameLoop.h"
#include "engine/scene/Scene.h"
#include "engine/ui/EventDispatcher.h"
#include "engine/ui/Markup.h"
#include "engine/ui/StyleSheet.h"
#include "net/RemoteEnvironment.h"
#include "scripting/Binding.h"
#include "scripting/Doomed.h"
#include "scripting/Limits.h"
#include "scripting/Turn.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

namespace {

// The keys are plain addresses, so an entry has to go before its machine does; the destructor of
// ScriptWorld sees to that.
std::unordered_map<const LuaVM*, ScriptWorld*>& Worlds() {
  static std::unordered_map<const LuaVM*, ScriptWorld*> worlds;
  return worlds;
}

}  // namespace

ScriptWorld::ScriptWorld(Engine::Scene& scene)
    : Taps(std::make_shared<TapThresholds>()), _scene(scene), _vm(std::make_shared<LuaVM>([this](State* state, auto& name) { PushModule(state, name); })) {
  // Has to come before the client is made: its message handler finds the world through this entry.
  Worlds()[_vm.get()] = this;
  GameClientOptions options{
      .handleMessage =
          [](State* state, const Message* message) {
            Guarded([&] {
              if (auto* world = Find(state); world && world->OnMessage) {
                world->OnMessage({message->data, size_t(message->size)});
              }
            });
          },
      .objectDestructor =
          [](Game* game, int64_t instanceId) {
            // Only the game is known here, not a State, so all worlds are searched for it. A world
            // whose _game is not set yet, or that has been erased, doesn't match, and the id is
            // ignored.
            for (auto& [vm, world] : Worlds()) {
              if (world->_game == game) return Guarded([&] { world->_objects.Drop(instanceId); });
            }
          }};
  _game = lm_Game_CreateClient(GetState(), &options);
  _vm->RegisterGlueTypes();
  _global = std::make_unique<WorldScene>(*this, "Global", 0);
  TypeEntry::AddServices(*this);

  auto& loop = Engine::FrameLoop::Current();
  // Sets the game's time before each step, even in frames that are not the scripts' turn: whether
  // it is their turn is asked only within the step.
  auto step = [&](Engine::Phase phase, void (ScriptWorld::*call)(const Engine::FrameTime&)) {
    _phases.push_back(loop.InsertBefore(phase, "Scene", "Scripts", [this, &loop, call] {
      lm_Game_SetTime(_game, loop.Time().now);
      (this->*call)(loop.Time());
    }));
  };
  // BeginFrame goes first, as Change takes the opposite of what it decides. On the scripts' turn
  // Change gets false and makes the calls that have waited.
  _phases.push_back(loop.Add(Engine::Phase::Posted, "Scripts", [this] {
    _watchman.BeginFrame();
    Turn::Of(*this).Change(!_watchman.IsScriptsTurn());
  }));
  step(Engine::Phase::FixedUpdate, &ScriptWorld::FixedUpdate);
  step(Engine::Phase::Update, &ScriptWorld::Update);
  step(Engine::Phase::LateUpdate, &ScriptWorld::LateUpdate);
  _phases.push_back(loop.Add(Engine::Phase::EndOfFrame, "Scripts", [this] {
    lm_Lua_BeginFrame(GetState());
    LettersInFrame = 0;
    if (const auto* what = _watchman.Look(); what && OnTooMuch) OnTooMuch(what);
  }));
}

ScriptWorld::~ScriptWorld() {
  // The phases hold a bare pointer to this world, so they go before anything that they use.
  _phases.clear();
  // Scripts hear of the end of a scene, but not of the world's: nothing of what they would do has a place any more.
  for (auto* scene : {_active.get(), _global.get()}) {
    // A copy, because Dispose makes the scene forget the behaviour and so changes its list. The
    // handles tell which of them have gone in the meantime.
    std::vector<Engine::Handle<WorldBehaviour>> all;
    if (scene) all.assign(scene->Behaviours().rbegin(), scene->Behaviours().rend());  // the last are found at once
    for (auto& behaviour : all) {
      if (behaviour) Guarded([&] { behaviour->Dispose(); });
    }
  }
  _active = nullptr;
  _global = nullptr;
  while (!_undoing.empty()) {
    // Taken out before it is closed: closing may change the list, and the loop goes on until
    // nothing is left.
    auto last = std::move(_undoing.back());
    _undoing.pop_back();
    Guarded([&] { last.Close(); });
  }
  // From here on Find gives null and Of throws for this machine, while the objects are cleared and
  // the machine is disposed of.
  Worlds().erase(_vm.get());
  _objects.Clear();
  _vm->Dispose();
  // Once the scene has gone, too. Otherwise the gaps that they leave stay with the program.
  Guarded([] { Engine::FrameLoop::Current().Posted().Post([] { malloc_trim(0); }); });
}

ScriptWorld* ScriptWorld::Find(State* state) {
  auto found = Worlds().find(LuaVM::Get(state));
  return found == Worlds().end() ? nullptr : found->second;
}

ScriptWorld& ScriptWorld::Of(State* state) {
  if (auto* world = Find(state)) return *world;
  throw Error("the world has ended");
}

ScriptWorld& ScriptWorld::Here() {
  if (!CallingState) throw Error("no script has called this");
  return Of(CallingState);
}

void ScriptWorld::TakeOver(Engine::VisualElement& element) const { element.SetMark(this); }

WorldScene& ScriptWorld::Open(std::string name) {
  // The old scene goes before the new one is made, so that there are never two. The first scene
  // opened gets number 1; 0 is the global one's.
  _active = nullptr;
  _active = std::make_unique<WorldScene>(*this, std::move(name), ++_lastScene);
  return *_active;
}

bool ScriptWorld::Has(const Engine::Node& node) const {
  auto isIn = [&](const WorldScene* scene) {
    return scene && (&scene->Root() == &node || node.IsBelow(scene->Root()));
  };
  return &node.GetScene() == &_scene && (isIn(_active.get()) || isIn(_global.get()));
}

bool ScriptWorld::IsRoot(const Engine::Node& node) const {
  return &node == &_global->Root() || (_active && &node == &_active->Root());
}

bool ScriptWorld::Has(const Engine::Component& component) const { return Has(component.Owner()); }

void ScriptWorld::TakeOver(const std::shared_ptr<const void>& asset) {
  // Looks for expired assets only when the list has grown to its mark. If 70 of 100 are left, the
  // next look is at 140; if 20 are left, at 100. Entries without a weak pointer last as long as
  // the world and are never dropped.
  if (_assets.size() >= _mostAssets) {
    std::erase_if(_assets, [](auto& each) { return each.second && each.second->expired(); });
    _mostAssets = std::max<size_t>(100, 2 * _assets.size());
  }
  _assets[asset.get()] = asset;
}

// Another asset may have come to where one was that has gone.
bool ScriptWorld::MayChange(const void* asset) const {
  auto found = _assets.find(asset);
  return found != _assets.end() && (!found->second || !found->second->expired());
}

bool ScriptWorld::Has(const Engine::VisualElement& element) const { return element.Mark() == this; }

std::string ScriptWorld::AddFiles(std::function<std::optional<std::string>(std::string path)> read) {
  // Shared by all worlds, so that no two get one folder: "world:1/", then "world:2/".
  static int last = 0;
  std::string name = fmt::format("world:{}", ++last);
  // This rule and the next are set for the whole program, not for one world. They capture nothing
  // of the world, so they may stay when it ends.
  Engine::VisualTreeAsset::MayNameFromOutside = [](const Engine::ElementClass& elementClass) {
    auto *kind = FindKindNamed(elementClass.Name()), *element = FindKindNamed("VisualElement");
    return kind && element && kind->Is(*element);  // what scripts may make, too
  };
  Engine::VisualTreeAsset::MayLoadFromOutside = [](std::string_view address) {
    if (address.starts_with(ImageAsset::ResourcesPrefix) || address.starts_with(ImageAsset::AddressablesPrefix)) return true;
    return RemoteEnvironment::Current && RemoteEnvironment::Current->HasContentAt(address);
  };
  // Undone in reverse order: the files are unmounted first, then the toolkit forgets what it has
  // under their folder.
  UntilEnd(Connection([folder = name + "/"] {
    Engine::VisualTreeAsset::Forget(folder);
    Engine::StyleSheet::Forget(folder);
  }));
  UntilEnd(MountResources(name, std::move(read)));
  return name + "/";
}

void ScriptWorld::SendEvent(Engine::EventBase& event, Engine::VisualElement& target) const {
  if (event.IsDispatched()) throw Error("the event is still under way");
  // Climbs while the parent still carries this world's mark. The last one found is where the event
  // stops, short of the app's own elements.
  auto* last = &target;
  while (last->PhysicalParent() && Has(*last->PhysicalParent())) last = last->PhysicalParent();
  Engine::EventDispatcher::Send(event, target, last);
}

void ScriptWorld::FixedUpdate(const Engine::FrameTime&) {
  if (_watchman.IsScriptsTurn()) lm_Game_FixedUpdate(_game, Engine::FrameTime::FixedDelta);
}

void ScriptWorld::Update(const Engine::FrameTime& time) {
  if (_watchman.IsScriptsTurn()) lm_Game_Update(_game, time.delta);
  // Messages are taken out even when it isn't the scripts' turn, at most 32 in a frame.
  std::array<Message, 32> messages;
  lm_Game_PopMessages(_game, messages.data(), int(messages.size()));
}

void ScriptWorld::LateUpdate(const Engine::FrameTime&) {
  if (!_watchman.IsScriptsTurn()) return;
  lm_Game_LateUpdate(_game);
  Part<Doomed>().Step();
}

void ScriptWorld::PushModule(State* state, const std::string& name) {
  auto* module = _active ? _active->FindModule(name) : nullptr;
  if (!module && _global) module = _global->FindModule(name);  // it goes before what scripts have opened
  if (!module && LoadModule) module = LoadModule(name);
  if (!module) {
    // A type of its own gives Part a key, so the names last as long as the world. Each name is
    // warned of once, up to the limit of lines.
    struct Missing {
      std::set<std::string> modules;
    };
    auto& known = Part<Missing>().modules;
    if (std::ssize(known) < Limits::PrintedLines && known.insert(name).second) {
      Log::Warning("Scripts: there is no module '{}'", name);
    }
  }
  // Constructed before it is pushed, so that the script that asks gets a module that is ready.
  // Without a module, null is pushed.
  if (module && module->Scene()) module->Scene()->Construct(*module);
  Convert<LuaBehaviour*>::Push(state, module);
}

}  // namespace Vaziza::Lua
