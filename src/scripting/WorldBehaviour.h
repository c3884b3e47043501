#pragma once
#include "engine/scene/Node.h"

namespace Vaziza::Lua {

class ScriptWorld;
class WorldScene;

// A component that takes part in a world. Its scene calls, in this order: Bind, WorldConstructor once all of a batch
// are bound, WorldAwake and WorldOnEnable once all of it are constructed, WorldStart when the batch is awake.
class WorldBehaviour : public Engine::Component {
 public:
  WorldScene* Scene() const { return _scene; }
  ScriptWorld* World() const;  // none while it belongs to no scene
  bool IsStarted() const { return _isStarted; }

  virtual void Bind(WorldScene& scene) { _scene = &scene; }
  virtual void Dispose();  // the scene forgets it
  virtual void WorldConstructor() {}
  virtual void WorldAwake() {}
  virtual void WorldStart() {}
  virtual void WorldOnEnable() {}
  virtual void WorldOnDisable() {}
  virtual void WorldOnDestroy() {}

 protected:
  void OnEnabled() override;
  void OnDisabled() override;
  void OnDestroyed() override;

 private:
  friend class WorldScene;
  WorldScene* _scene = nullptr;
  bool _isStarted = false, _hasBegun = false;  // it is awake, and has been enabled since
};

// Makes the server know a node, and from API 1.61.0 on its place by another number.
class NetworkObject final : public Engine::Component {
 public:
  uint32_t NetworkId = 0, TransformNetworkId = 0;  // 0: none

 protected:
  void ReadFields(Engine::ComponentFields& fields) override;  // a copy is another object: it has no number
};

// One that the world's server knows, too.
class NetworkBehaviour : public WorldBehaviour {
 public:
  uint32_t NetworkId = 0;  // 0: none
  virtual bool RunsOnServer() const { return true; }
  virtual bool RunsOnClient() const { return true; }
  bool IsNetworked() const { return RunsOnServer() && RunsOnClient(); }
};

}  // namespace Vaziza::Lua
