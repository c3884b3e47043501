/*
 * Keeps released nodes for reuse, with one pool for each template, below the inactive root of a
 * scene of its own. A request takes the node that was put back last, or builds one if none is
 * idle. Each built node carries a mark that points weakly to its pool, so a release needs only a
 * component of the node to find the way back. Warming builds nodes ahead through the same build
 * and release steps.
 */
#include "world/GameObjectPool.h"

#include "core/Log.h"
#include "engine/scene/Scene.h"

namespace Vaziza {

using Engine::Handle;
using Engine::Node;

namespace {

class PooledPrefab;

// Marks the nodes of a pool.
class PooledInstance final : public Engine::Component {
 public:
  explicit PooledInstance(Weak<PooledPrefab> pool) : pool(std::move(pool)) {}
  const Weak<PooledPrefab> pool;  // none: cleared meanwhile
  bool isIdle = false;

 protected:
  void OnDestroyed() override;
};

// The pool of one template.
class PooledPrefab : public std::enable_shared_from_this<PooledPrefab> {
 public:
  explicit PooledPrefab(GameObjectPool::Template prefab) : _prefab(std::move(prefab)) {}

  Node& Get() {
    while (!_idle.empty()) {
      auto node = _idle.back();
      _idle.pop_back();
      if (!node) continue;  // somebody else has destroyed it
      node->Get<PooledInstance>()->isIdle = false;
      return *node;
    }
    return Build();
  }

  void Release(Node& node) {
    auto& mark = *node.Get<PooledInstance>();
    // Without this check a node could be in the idle list twice and be handed to two users at
    // once.
    if (mark.isIdle) return Log::Error("{} was released twice", node.Name());
    if (auto* pooled = node.Get<IPooledObject>()) pooled->PrepareForReuse();
    if (_idle.size() >= MaxIdle) return node.Destroy();
    node.SetParent(GameObjectPool::PoolRoot());
    mark.isIdle = true;
    _idle.push_back(&node);
  }

  void Warm(int count, int delayMs) {
    // The target only grows: after a call for 5, one for 3 leaves it at 5. Nodes in use count too,
    // so with 4 in use and a target of 6, two are built.
    _wanted = std::max(_wanted, count);
    _warming = Engine::RunRoutine(Warm(*this, delayMs));
  }

  void Clear() {
    // The routine holds a plain reference to this pool, so it has to end before the pool goes.
    _warming.Close();
    for (auto& node : std::exchange(_idle, {})) {
      if (node) node->Destroy();
    }
  }

  int instances = 0;  // idle and in use

 private:
  static constexpr size_t MaxIdle = 10000;

  Node& Build() {
    auto& node = _prefab->Instantiate(GameObjectPool::PoolRoot());
    // This needs a pool that a shared pointer owns, which is how Pools::Of makes them.
    node.Add<PooledInstance>(weak_from_this());
    ++instances;
    return node;
  }
  static Engine::Routine Warm(PooledPrefab& pool, int delayMs) {
    while (pool.instances < pool._wanted) {
      pool.Release(pool.Build());
      // With no delay the loop never pauses and builds all of them in one go.
      if (delayMs >= 1) co_await Engine::Seconds(delayMs / 1000.0);
    }
  }

  GameObjectPool::Template _prefab;
  std::vector<Handle<Node>> _idle;
  int _wanted = 0;
  Connection _warming;
};

void PooledInstance::OnDestroyed() {
  if (auto owner = pool.lock()) --owner->instances;
}

// All pools, for as long as the frame loop lives.
struct Pools {
  Engine::Scene scene{"GameObjectPool"};
  std::map<GameObjectPool::Template, Ref<PooledPrefab>> byTemplate;

  Pools() { scene.Root().SetActive(false); }
  ~Pools() { s_current = nullptr; }
  static Pools& Current() {
    if (!s_current) {
      auto pools = std::make_shared<Pools>();
      s_current = pools.get();
      // The callback does nothing: its capture is what owns the pools. When the frame loop drops
      // it, the destructor clears s_current, and a later call starts afresh.
      Engine::FrameLoop::Current().Add(Engine::Phase::EndOfFrame, "GameObjectPool", [pools] {}).Keep();
    }
    return *s_current;
  }
  static PooledPrefab& Of(const GameObjectPool::Template& prefab) {
    auto& pool = Current().byTemplate[prefab];
    if (!pool) pool = std::make_shared<PooledPrefab>(prefab);
    return *pool;
  }

 private:
  static inline Pools* s_current = nullptr;
};

}  // namespace

Node* GameObjectPool::GetNode(const Template& prefab, Node* parent) {
  if (!prefab) return nullptr;
  auto& node = Pools::Of(prefab).Get();
  if (parent) node.SetParent(*parent, false);
  // The last user may have moved the node. Whatever else was changed has to be undone in
  // PrepareForReuse.
  node.SetLocalPosition({});
  node.SetLocalRotation({});
  return &node;
}

void GameObjectPool::Release(Engine::Component* instance) {
  if (!instance) return;
  auto& node = instance->Owner();
  auto* mark = node.Get<PooledInstance>();
  if (auto pool = mark ? mark->pool.lock() : nullptr) return pool->Release(node);
  Log::Error("Trying to release {}, but no pool was found. Destroying.", node.Name());
  node.Destroy();
}

void GameObjectPool::Warm(const Template& prefab, int count, int delayMs) {
  if (prefab) Pools::Of(prefab).Warm(count, delayMs);
}

void GameObjectPool::ClearAll() {
  // The pools die with this loop, so nodes still in use find none on release and are destroyed
  // there.
  for (auto& [prefab, pool] : std::exchange(Pools::Current().byTemplate, {})) pool->Clear();
}

Node& GameObjectPool::PoolRoot() { return Pools::Current().scene.Root(); }

}  // namespace Vaziza
