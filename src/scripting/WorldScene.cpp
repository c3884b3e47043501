/*
 * Brings the scripts below a node to life and keeps the lists by which the scene knows them. Load
 * first walks the tree, numbers and binds what has no scene yet, and gathers it in a batch; Begin
 * then takes the batch through constructing, awakening and starting, one whole round after
 * another. Scripts run in between and may destroy what a later round would visit, so batches hold
 * handles and check them again before each call. The flags _scene, _hasBegun and _isStarted keep a
 * behaviour from going through the same step twice.
 */
#include "scripting/WorldScene.h"

#include "base/EraseLast.h"
#include "engine/scene/Scene.h"

namespace Vaziza::Lua {

WorldScene::WorldScene(ScriptWorld& world, std::string name, uint32_t id)
    : _world(world), _id(id), _root(&world.GetScene().AddNode(std::move(name))) {}

WorldScene::~WorldScene() {
  if (_root) _root->DestroyNow();
  // Whoever is still listed once the root is gone must not keep a pointer to a scene that ends
  // here.
  for (auto* behaviour : std::exchange(_behaviours, {})) behaviour->_scene = nullptr;
}

void WorldScene::Load(Engine::Node& node, uint32_t& nextNetworkId) {
  Batch batch;
  Register(node, nextNetworkId, batch);
  Begin(batch);
}

// Depth first, and on each node in the order of its components: the server counts the same way.
void WorldScene::Register(Engine::Node& node, uint32_t& nextNetworkId, Batch& batch) {
  // An id that is already set stays. Counting from 5 in a world of API 1.61.0 or later, the node
  // gets 5, its transform 6, and the first networked behaviour on it 7; in an older world that
  // behaviour gets 6. A number too many or too few here shifts those that follow, and they no
  // longer match the server's.
  if (auto* known = node.Get<NetworkObject>(); known && nextNetworkId && !known->NetworkId) {
    known->NetworkId = nextNetworkId++;
    _world.RegisterNetworkObject(known->NetworkId, node);
    if (_world.IsAPIVersionOrLater({1, 61, 0})) known->TransformNetworkId = nextNetworkId++;
    _world.RegisterNetworkObject(known->TransformNetworkId, node);
  }
  // By index, with the size read anew: iterators would break if the list grew during the loop.
  for (size_t i = 0; i < node.Components().size(); ++i) {
    auto* behaviour = dynamic_cast<WorldBehaviour*>(node.Components()[i].get());
    // Loading a node again passes over what already belongs to a scene, so it is neither listed
    // nor numbered twice.
    if (!behaviour || behaviour->_scene) continue;
    batch.push_back(behaviour);
    Guarded([&] { Register(*behaviour, nextNetworkId); });
  }
  for (size_t i = 0; i < node.Children().size(); ++i) Register(*node.Children()[i], nextNetworkId, batch);
}

void WorldScene::Load(Engine::Node& node) {
  // Zero fails the tests in Register, so no number is given and the counter stays at zero.
  uint32_t none = 0;
  Load(node, none);
}

void WorldScene::Register(WorldBehaviour& behaviour, uint32_t& nextNetworkId) {
  if (auto* network = dynamic_cast<NetworkBehaviour*>(&behaviour); network && nextNetworkId && network->IsNetworked()) {
    network->NetworkId = nextNetworkId++;
  }
  if (auto* script = dynamic_cast<LuaBehaviour*>(&behaviour); script && script->IsModule()) {
    // A later module of the same name takes the place of the earlier one.
    _modules[script->Script()->Name] = script;
  }
  _behaviours.push_back(&behaviour);
  behaviour.Bind(*this);
  if (auto* network = dynamic_cast<NetworkBehaviour*>(&behaviour)) {
    _world.RegisterNetworkObject(network->NetworkId, behaviour);
  }
}

// Once for each world. All of them are there before the first begins, and what one leads to begins before it.
void WorldScene::CreateShared(const std::vector<SerializedPropertyValue>& values,
                              std::vector<LuaScriptableObject*>& created) {
  // A std::function, because it calls itself for lists within values.
  const std::function<void(const std::any&)> create = [&](const std::any& raw) {
    if (auto* list = std::any_cast<std::vector<std::any>>(&raw)) std::ranges::for_each(*list, create);
    auto object = Raw<Ref<LuaScriptableObject>>::As(raw);
    // The insertion is also what ends a circle. If A leads to B and B back to A, A is already in
    // the set when B's values are followed, and created becomes B, A.
    if (!object || !_world.Global()._shared.insert(object).second) return;
    object->CreateInstance(_world);
    CreateShared(object->Properties(), created);
    created.push_back(object.get());
  };
  for (auto& [property, value] : values) {
    if (value) create(value->RawValue());
  }
}

void WorldScene::Construct(WorldBehaviour& behaviour) {
  if (auto* script = dynamic_cast<LuaBehaviour*>(&behaviour)) {
    std::vector<LuaScriptableObject*> created;
    CreateShared(script->Properties(), created);
    // Only what this call has newly found is in the list, so data shared with an earlier script
    // isn't initialized again. The global scene's _shared holds a Ref to each, which keeps these
    // plain pointers good.
    for (auto* object : created) Guarded([&] { object->Initialize(_world); });
  }
  behaviour.WorldConstructor();
}

// Any of them may destroy another, or add some: whoever is still there goes on.
void WorldScene::Begin(std::span<const Engine::Handle<WorldBehaviour>> batch) {
  auto forEach = [&](auto call) {
    for (auto& behaviour : batch) {
      if (behaviour && behaviour->_scene && behaviour->IsActive()) Guarded([&] { call(*behaviour); });
    }
  };
  forEach([this](auto& behaviour) { Construct(behaviour); });
  std::vector<Engine::Handle<WorldBehaviour>> awakened;
  forEach([&](auto& behaviour) {
    // Marked before its script runs, so a nested Begin finds it already begun.
    if (std::exchange(behaviour._hasBegun, true)) return;
    awakened.push_back(&behaviour);
    Awaken(behaviour);
    // WorldAwake may have destroyed the behaviour: the handle is asked before the reference is
    // touched.
    if (awakened.back() && behaviour.IsActive()) behaviour.WorldOnEnable();
  });
  // Unlike the rounds before, this one doesn't ask IsActive: a script that switched itself off
  // while awakening is still started.
  for (auto& behaviour : awakened) {
    if (behaviour && behaviour->_scene) Guarded([&] { behaviour->WorldStart(); });
  }
}

void WorldScene::Awaken(WorldBehaviour& behaviour) {
  // Apart from _hasBegun, since InstantiateLuaBehaviour awakens without enabling or starting.
  if (!std::exchange(behaviour._isStarted, true)) behaviour.WorldAwake();
}

void WorldScene::Forget(WorldBehaviour& behaviour) {
  EraseLast(_behaviours, &behaviour);
  // Compared by pointer, not by name, so a module that has since taken over the name stays.
  std::erase_if(_modules, [&](auto& module) { return module.second == &behaviour; });
}

LuaBehaviour& WorldScene::InstantiateLuaBehaviour(Engine::Node& node, Ref<const LuaScript> script) {
  auto& behaviour = node.Add<LuaBehaviour>(std::move(script));
  const Engine::Handle<LuaBehaviour> added = &behaviour;
  Load(node);
  // Begin passes over an inactive node, so construction and awakening are made up for here. Either
  // may destroy the script, hence the handle is checked between them.
  if (added && added->Scene() && !added->IsStarted()) {
    Guarded([&] { Construct(*added); });
    if (added && added->Scene()) Guarded([&] { Awaken(*added); });
  }
  return behaviour;
}

void WorldScene::RegisterInstantiatedGameObject(Engine::Node& node) {
  node.SetParent(*_root);
  Load(node);
}

LuaBehaviour* WorldScene::FindModule(const std::string& name) const {
  auto found = _modules.find(name);
  return found == _modules.end() ? nullptr : found->second;
}

}  // namespace Vaziza::Lua
