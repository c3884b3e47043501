/*
 * Keeps a pool of particle instances for each effect, so that showing one seldom has to build it.
 * Loading makes a scene of its own and fills the pools with inactive instances below its root.
 * Show takes an instance by name, moves it into the caller's scene and plays it there. Pools hold
 * handles, because an instance may be destroyed while it is away.
 */
#include "world/VFXManager.h"

#include "content/ShippedPictures.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneCamera.h"
#include "world/VirtualScene.h"

namespace Vaziza {

using Engine::Handle;
using Engine::ParticleSystem;

MODULE_CLASS(VFXManager)
DATA_CLASS(ParticleTemplate)

void ParticleTemplate::Build(Engine::Node& node) const {
  auto& particles = node.Add<ParticleSystem>();
  particles.settings = settings;
  if (!picture.empty()) particles.texture = ShippedPictures::Find(picture);
}

// The instances of one effect.
class VFXManager::ParticlePool {
 public:
  ParticlePool(Ref<VFXSource> source, Engine::Node& root) : _source(std::move(source)), _root(root) {
    for (int i = 0; i < _source->_defaultPoolSize; ++i) _particles.emplace_back(Instantiate());
  }

  ParticleSystem* Get() {
    std::erase_if(_particles, [](auto& particles) { return !particles; });  // whoever had them destroyed them
    // The search starts behind the instance handed out last and wraps round: with three instances
    // and _index 0 it tries 1, 2, 0.
    const size_t count = _particles.size(), start = count ? (_index + 1) % count : 0;
    for (size_t i = 0; i < count; ++i) {
      const size_t index = (start + i) % count;
      const bool isFree = !_particles[index]->Owner().IsActive() || !_particles[index]->IsPlaying();
      if (isFree) return Activate(index);
    }
    if (_source->_canExpandPool) {
      // Without a template this inserts a null handle; the caller then gets null and the next Get
      // erases the entry.
      _particles.insert(_particles.begin() + static_cast<ptrdiff_t>(start), Instantiate());
      return Activate(start);
    }
    if (!count) return nullptr;
    // Erasing may have left _index past the end. The instance there is stopped and handed out
    // again, so its former user shares it from now on.
    _index = std::min(_index, count - 1);
    _particles[_index]->Stop();
    return Activate(_index);
  }

 private:
  ParticleSystem* Instantiate() {
    if (!_source->_particleSystem) return nullptr;
    auto& node = _source->_particleSystem->Instantiate(_root);
    // Inactive means free to Get, so a new instance can be handed out at once.
    node.SetActive(false);
    return node.Get<ParticleSystem>();
  }
  ParticleSystem* Activate(size_t index) {
    _index = index;
    auto& particles = _particles[index];
    if (particles) particles->Owner().SetActive(true);
    return particles.Get();
  }

  const Ref<VFXSource> _source;
  Engine::Node& _root;
  std::vector<Handle<ParticleSystem>> _particles;
  size_t _index = 0;  // handed out last
};

VFXManager::VFXManager() = default;
VFXManager::~VFXManager() = default;

Task<> VFXManager::LoadAsync(Ref<AsyncContext>) {
  _scene = std::make_unique<Engine::Scene>("VFXManager");
  for (auto& source : _vfxSources) {
    auto& pool = _vfxPools[source->Id()];
    // operator[] has just made an empty entry for a new id, so a filled one means that the id came
    // before.
    if (pool) throw Error(fmt::format("VFXManager: there are two effects '{}'", source->Id()));
    pool = std::make_unique<ParticlePool>(source, _scene->Root());
  }
  co_return;
}

void VFXManager::Unload() {
  // The pools refer to the root of the scene, so they go first.
  _vfxPools.clear();
  _scene.reset();
}

Handle<ParticleSystem> VFXManager::Show(const std::string& name, VirtualScene& scene, Vector3 place, Color color) {
  constexpr float towardsViewer = 50;
  auto* manager = Instance();
  auto* particles = manager && scene.Camera() ? manager->GetParticleSystem("effects/" + name) : nullptr;
  if (!particles) return nullptr;
  const auto view = scene.Camera()->Owner().Rotation();
  auto& node = particles->Owner();
  node.SetParent(scene.Owner(), false);
  node.SetRotation(view);
  // Moves the effect 50 units against the direction of view: for an unrotated camera, a place at z
  // 0 becomes z -50.
  node.SetPosition(place - view * Vector3{0, 0, towardsViewer});
  // A pooled instance still has the colour of its last use, so this is set each time.
  particles->settings.color.colorKeys = {{color, 0}};
  particles->Play();
  return particles;
}

ParticleSystem* VFXManager::GetParticleSystem(const std::string& id) {
  auto found = _vfxPools.find(id);
  return found == _vfxPools.end() ? nullptr : found->second->Get();
}

}  // namespace Vaziza
