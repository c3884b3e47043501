#pragma once
#include "engine/models/Model.h"
#include "world3d/WorldManifest.h"

namespace Vaziza {

class WorldBundle;
namespace Lua {
class WorldScene;
}
namespace Engine {
class Texture;
}

// Fetches the scenes of a world and puts them into it. Whoever waits for one is cancelled before the manager goes.
class WorldSceneManager {
 public:
  explicit WorldSceneManager(Lua::ScriptWorld& world) : _world(world) {}

  // The world's manifest, and the scene that all others share, if there is one. The world then knows its version.
  Task<> LoadGlobalSceneAsync(std::string manifestAddress);
  Task<> LoadActiveSceneAsync(ObjectId sceneId);  // in place of the one before
  Engine::Node* Instantiate(ObjectId templateId);  // in the active scene; none if there is no such template

  const WorldManifest& Manifest() const { return _manifest; }
  const std::vector<Ref<Engine::Texture>>& LoadingScreens() const { return _loadingScreens; }  // one for each scene
  const Engine::ModelMaterials& Materials() const { return _materials; }  // with which it is drawn

 private:
  void LoadTexts();
  void UseSettings(Lua::WorldScene& scene) const;
  Task<> LoadPictures();
  Task<Ref<const WorldBundle>> LoadBundle(const WorldManifest::BundleInfo& info, Ref<const WorldBundle> shared);

  Lua::ScriptWorld& _world;
  WorldManifest _manifest;
  Ref<const WorldBundle> _global, _active;
  Engine::ModelMaterials _materials;
  std::vector<Ref<Engine::Texture>> _loadingScreens;
};

}  // namespace Vaziza
