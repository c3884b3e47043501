#pragma once
#include "engine/graphics/Material.h"
#include "engine/scene/NodeTemplate.h"
#include "engine/scene/ParticleSystem.h"

namespace Vaziza {

namespace Engine {
class Scene;
}
class VirtualScene;

// Builds particles of one kind.
class ParticleTemplate final : public Engine::NodeTemplate {
 public:
  Engine::ParticleSettings settings;
  std::string picture;  // that comes with the program; none: squares

 protected:
  void ReadFields(Engine::DataReader& fields) override { FIELDS(settings, picture); }
  void Build(Engine::Node& node) const override;
};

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

  // Plays assets/effects/NAME at a place in a scene, before all that stands there. An effect that doesn't end by itself
  // goes on until somebody stops it.
  static Engine::Handle<Engine::ParticleSystem> Show(const std::string& name, VirtualScene& scene, Vector3 place,
                                                     Color color = Color::White());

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
