/*
 * Passes the engine's enabling, disabling and destroying on to the World methods while the
 * behaviour belongs to a scene. The first enabling goes through the scene's Begin, later ones
 * straight to WorldOnEnable. Dispose ends the tie to the scene.
 */
#include "scripting/WorldBehaviour.h"

#include "engine/scene/ComponentClass.h"
#include "scripting/WorldScene.h"

namespace Vaziza::Lua {

COMPONENT_CLASS(NetworkObject);
COMPONENT_CLASS(WorldBehaviour);
COMPONENT_CLASS(NetworkBehaviour);

void NetworkObject::ReadFields(Engine::ComponentFields& fields) { Component::ReadFields(fields); }

ScriptWorld* WorldBehaviour::World() const { return _scene ? &_scene->World() : nullptr; }

void WorldBehaviour::Dispose() {
  // Cleared before the call, so that a second Dispose does nothing.
  if (auto* scene = std::exchange(_scene, nullptr)) scene->Forget(*this);
}

void WorldBehaviour::OnEnabled() {
  if (!_scene) return;
  if (_hasBegun) {
    WorldOnEnable();
  } else {
    Engine::Handle<WorldBehaviour> batch[] = {this};
    _scene->Begin(batch);
  }
}

void WorldBehaviour::OnDisabled() {
  if (_scene && _isStarted) WorldOnDisable();
}

void WorldBehaviour::OnDestroyed() {
  if (_scene && _isStarted) Guarded([this] { WorldOnDestroy(); });
  Dispose();
}

}  // namespace Vaziza::Lua
