#pragma once
#include "engine/graphics/Material.h"
#include "engine/scene/NodeTemplate.h"
#include "engine/scene/ParticleSystem.h"

namespace Vaziza {

namespace Engine {
class Scene;
}

// An effect of particles that is needed often.
class VFXSource final : public Engine::DataAsset {
 public:
  const std::string& Id() const { return Name(); }

 protected:
  void ReadFields(Engine::DataReader& fields) override { FIELDS(_defaultPoolSize, _canExpandPool, _particleSystem); }

 private:
  friend class VFXManager;
  int _defaultPoolSize = 1;  // made when the program starts
  bool _canExpandPool = false;
  Ref<Engine::NodeTemplate> _particleSystem;
};

// Keeps effects ready. Whoever gets one puts it in its place and plays it; once it has played it may serve the next.
class VFXManager final : public ModuleOf<VFXManager> {
 public:
  VFXManager();
  ~VFXManager() override;

  static Engine::PropertyId DefaultColorMatProp() { return Engine::Material::MainColorId(); }  // tints the particles

  // None for an unknown effect, or if it has no instance and may not make one.
  Engine::ParticleSystem* GetParticleSystem(const VFXSource& source) { return GetParticleSystem(source.Id()); }
  Engine::ParticleSystem* GetParticleSystem(const std::string& id);

  Task<> LoadAsync(Ref<AsyncContext> context) override;
  void Unload() override;
  void ReadFields(Engine::DataReader& fields) override { FIELDS(_vfxSources); }

 private:
  class ParticlePool;
  std::vector<Ref<VFXSource>> _vfxSources;
  std::unique_ptr<Engine::Scene> _scene;
  std::map<std::string, std::unique_ptr<ParticlePool>> _vfxPools;  // by the effect's id
};

}  // namespace Vaziza
