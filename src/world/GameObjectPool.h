#pragma once
#include "engine/scene/NodeTemplate.h"

namespace Vaziza {

// A component that has to forget something before its node is used again.
class IPooledObject {
 public:
  virtual ~IPooledObject() = default;
  virtual void PrepareForReuse() = 0;
};

// Nodes that are costly to build, kept for the next one who needs such a node. Idle ones wait below an inactive root.
//
//   auto* card = GameObjectPool::Get<Card>(_cardTemplate, &parent);
//   ...
//   GameObjectPool::Release(card);
class GameObjectPool {
 public:
  using Template = Ref<const Engine::NodeTemplate>;

  // At the parent's origin, active as it is; without a parent it stays below the root. None without a template.
  template <std::derived_from<Engine::Component> T>
  static T* Get(const Template& prefab, Engine::Node* parent = nullptr) {
    auto* node = GetNode(prefab, parent);
    return node ? node->Get<T>() : nullptr;
  }
  static void Release(Engine::Component* instance);  // destroys what no pool has made

  // Builds instances until there are so many in all, with a pause after each.
  static void Warm(const Template& prefab, int count, int delayMs = 0);
  static void ClearAll();  // forgets what is in use
  static Engine::Node& PoolRoot();

 private:
  static Engine::Node* GetNode(const Template& prefab, Engine::Node* parent);
};

}  // namespace Vaziza
