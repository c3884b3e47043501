#pragma once
#include "scripting/LuaVM.h"
#include "scripting/Objects.h"
#include "scripting/Watchman.h"

namespace Vaziza::Engine {
class Component;
class EventBase;
class Node;
class Scene;
class Panel;
class VisualElement;
struct FrameTime;
}  // namespace Vaziza::Engine

namespace Vaziza {
struct TapThresholds;
}

namespace Vaziza::Lua {

class LuaBehaviour;
class WorldScene;

// What the client calls otherwise than the world. A name that neither knows is the same for both.
struct NameMap {
  std::map<std::string, std::string, std::less<>> worldToClient, clientToWorld;
  void Add(const std::string& world, const std::string& client) {
    worldToClient[world] = client;
    clientToWorld[client] = world;
  }
  std::string ToClient(const std::string& name) const { return Find(worldToClient, name); }
  std::string ToWorld(const std::string& name) const { return Find(clientToWorld, name); }

 private:
  static std::string Find(const std::map<std::string, std::string, std::less<>>& names, const std::string& name) {
    auto found = names.find(name);
    return found == names.end() ? name : found->second;
  }
};

struct ApiVersion {  // of the scripts' interface, as a world was made for it
  int major = 1, minor = 62, patch = 0;
  friend constexpr auto operator<=>(const ApiVersion&, const ApiVersion&) = default;
};

// All that the scripts of one world own: their machine, their scenes, what they may touch and what they have changed.
// It needs neither a server nor a window. When it goes, everything that scripts opened, started or replaced goes too.
class ScriptWorld {
 public:
  explicit ScriptWorld(Engine::Scene& scene);  // its global scene and the active one are nodes below the root
  ~ScriptWorld();
  ScriptWorld(const ScriptWorld&) = delete;

  static ScriptWorld* Find(State* state);
  static ScriptWorld& Of(State* state);  // throws once the world has ended
  static ScriptWorld& Here();            // whose script has called the bound function that asks

  State* GetState() const { return _vm->Unmanaged(); }
  const Ref<LuaVM>& VM() const { return _vm; }
  Game* GetGame() const { return _game; }
  Objects& GetObjects() { return _objects; }
  Engine::Scene& GetScene() const { return _scene; }
  WorldScene& Global() const { return *_global; }
  WorldScene* Active() const { return _active.get(); }
  WorldScene& Open(std::string name);  // an empty scene in place of the active one

  ApiVersion Version;
  bool IsAPIVersionOrLater(ApiVersion version) const { return Version >= version; }

  // What the world's server knows by a number: nodes, places (by their nodes) and behaviours.
  void RegisterNetworkObject(uint32_t id, Engine::Object& object) {
    if (id) _networkObjects[id] = &object;
  }
  template <class T>
  T* TryGetNetworkObject(uint32_t id) const {  // null for none, or for one of another class
    auto found = _networkObjects.find(id);
    return found == _networkObjects.end() ? nullptr : dynamic_cast<T*>(found->second.Get());
  }

  // The border: scripts neither see nor touch what is not theirs.
  bool Has(const Engine::Node& node) const;  // below its scenes, or the root of one
  bool IsRoot(const Engine::Node& node) const;  // of a scene: for scripts, what is below has no parent
  bool Has(const Engine::Component& component) const;
  bool Has(const Engine::VisualElement& element) const;  // the nearest mark above it is this world's
  // Pictures, materials, sounds and the like that its scripts made or its files brought: nobody else has them.
  void TakeOver(const void* asset) { _assets[asset] = {}; }  // that lasts as long as the world
  void TakeOver(const std::shared_ptr<const void>& asset);
  void TakeOver(Engine::VisualElement& element) const;  // with all below it that says nothing else
  bool MayChange(const void* asset) const;

  // The world's files, for its markup, style sheets and the pictures that those name. Gives the folder by which the
  // toolkit knows them: VisualTreeAsset::Load(folder + "views/Bell.xml").
  std::string AddFiles(std::function<std::optional<std::string>(std::string path)> read);
  // Sends an event that a script made: it goes up no further than the world's own elements.
  void SendEvent(Engine::EventBase& event, Engine::VisualElement& target) const;

  // Undoes what a script opened, started or replaced in the app. At the end, the last first.
  void UntilEnd(Connection undoing) { _undoing.push_back(std::move(undoing)); }

  // What a kind of binding keeps for each world, made when it is first asked for: world.Part<RandomNumbers>().
  template <class T>
  T& Part() {
    if (auto found = _parts.find(&typeid(T)); found != _parts.end()) return *static_cast<T*>(found->second.get());
    std::shared_ptr<T> part;
    if constexpr (std::constructible_from<T, ScriptWorld&>) part = std::make_shared<T>(*this);
    else part = std::make_shared<T>();
    _parts[&typeid(T)] = part;
    _undoing.push_back(Connection([this] { _parts.erase(&typeid(T)); }));
    return *part;
  }

  NameMap Tags, Layers;
  std::array<std::string, 32> LayerNames{"Default", "TransparentFX", "Ignore Raycast",
                                         "",        "Water",         "UI",
                                         "Tappable"};  // the client's
  static constexpr int IgnoreRaycast = 2, Tappable = 6;
  Vector3 VirtualOffset;  // from the world's places to those in the scene

  size_t LettersInFrame = 0;        // that its scripts have given to the client
  bool IsShown = true;              // its scripts hear keys only while the user sees it
  const Ref<TapThresholds> Taps;  // for those gestures whose taps go to its scripts

  Ref<Engine::Panel> Panel;                                          // that the interface of its scripts stands in
  std::function<void(std::span<const uint8_t>)> OnMessage;           // of the world's server, for the client to act on
  std::function<void(const char* what)> OnTooMuch;                   // it takes too much time or memory, and has to go
  std::function<void(LuaBehaviour&)> ShowView;                       // puts the view of a script where it belongs
  std::function<LuaBehaviour*(const std::string& name)> LoadModule;  // that the scenes do not have

 private:
  void PushModule(State* state, const std::string& name);
  void FixedUpdate(const Engine::FrameTime& time);
  void Update(const Engine::FrameTime& time);
  void LateUpdate(const Engine::FrameTime& time);

  Engine::Scene& _scene;
  Ref<LuaVM> _vm;
  Watchman _watchman{GetState()};
  Objects _objects{*this};
  Game* _game = nullptr;
  std::unique_ptr<WorldScene> _global, _active;
  uint32_t _lastScene = 0;
  std::unordered_map<const void*, std::optional<std::weak_ptr<const void>>> _assets;
  size_t _mostAssets = 100;  // before those that have gone are left out
  std::unordered_map<uint32_t, Engine::Handle<Engine::Object>> _networkObjects;
  // By their addresses: types in unnamed namespaces of different sources may have one name.
  std::unordered_map<const std::type_info*, std::shared_ptr<void>> _parts;
  std::vector<Connection> _undoing;
  std::vector<Connection> _phases;
};

}  // namespace Vaziza::Lua
