#pragma once
#include "world/VirtualScene.h"

namespace Vaziza {

namespace Engine {
class Scene;
}

// Holds the worlds in which virtual scenes live, one for each.
class VirtualSceneManager final : public ModuleOf<VirtualSceneManager> {
 public:
  VirtualSceneManager();
  ~VirtualSceneManager() override;

  Ref<VirtualSceneGroup> defaultGroup;  // for scenes whose template names none

  template <std::derived_from<VirtualScene> T = VirtualScene>
  static T& Instantiate(const VirtualSceneTemplate& prefab) {
    return VirtualScene::Instantiate<T>(prefab);
  }

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;  // with all scenes that are left
  void ReadFields(Engine::DataReader& fields) override { FIELDS(defaultGroup); }

 private:
  friend class VirtualScene;
  struct World {
    std::unique_ptr<Engine::Scene> scene;
    Engine::Handle<VirtualScene> content;  // none: disposed
  };
  void Sweep();

  std::vector<World> _worlds;
  Connection _sweeping;
};

}  // namespace Vaziza
