#pragma once
#include "scripting/LuaBehaviour.h"

namespace Vaziza::Lua {

// A place in a world: a node with everything below it, and the scripts on it.
class WorldScene {
 public:
  WorldScene(ScriptWorld& world, std::string name, uint32_t id);
  ~WorldScene();
  WorldScene(const WorldScene&) = delete;

  ScriptWorld& World() const { return _world; }
  const std::string& Name() const { return _root->Name(); }
  uint32_t Id() const { return _id; }  // 0: the global one
  void SetId(uint32_t id) { _id = id; }  // as the world's server calls it
  Engine::Node& Root() const { return *_root; }

  // Begins what is below the node: all are bound, then constructed if they are active, then awakened, then started.
  // Network ids count up from the given one, which is then the next; 0 gives none.
  void Load(Engine::Node& node, uint32_t& nextNetworkId);
  void Load(Engine::Node& node);
  // Runs its script, and before that those of the data that its values lead to. Once: others may have asked for it early.
  void Construct(WorldBehaviour& behaviour);
  // It is awake then, even on a node that isn't active: whoever adds a script goes on to call it.
  LuaBehaviour& InstantiateLuaBehaviour(Engine::Node& node, Ref<const LuaScript> script);
  void RegisterInstantiatedGameObject(Engine::Node& node);  // a copy comes here, and begins

  std::span<WorldBehaviour* const> Behaviours() const { return _behaviours; }
  LuaBehaviour* FindModule(const std::string& name) const;

  // For scripts of the type UI: the view that a script's name stands for, and where it goes.
  std::function<Ref<Engine::VisualElement>(const std::string& name)> CreateView;
  std::string Folder;  // by which resources know its files; see ScriptWorld::AddFiles

 private:
  friend class WorldBehaviour;
  using Batch = std::vector<Engine::Handle<WorldBehaviour>>;
  void Register(Engine::Node& node, uint32_t& nextNetworkId, Batch& batch);
  void Register(WorldBehaviour& behaviour, uint32_t& nextNetworkId);
  void CreateShared(const std::vector<SerializedPropertyValue>& values, std::vector<LuaScriptableObject*>& created);
  void Begin(std::span<const Engine::Handle<WorldBehaviour>> batch);
  static void Awaken(WorldBehaviour& behaviour);
  void Forget(WorldBehaviour& behaviour);

  ScriptWorld& _world;
  uint32_t _id;
  Engine::Handle<Engine::Node> _root;
  std::vector<WorldBehaviour*> _behaviours;
  std::map<std::string, LuaBehaviour*> _modules;
  std::set<Ref<LuaScriptableObject>> _shared;  // data that the scripts' values lead to; the global scene has that of all
};

}  // namespace Vaziza::Lua
