#pragma once
#include "base/Event.h"
#include "scripting/WorldBehaviour.h"

namespace Vaziza {

class Anchor;

// Makes something that can be pressed. The world's scripts ask who is under a finger, and perform it.
class TapHandler final : public Lua::WorldBehaviour {
 public:
  // How near one has to be, and whether one goes there first.
  float Distance() const { return _checkDistance ? _distance : std::numeric_limits<float>::max(); }
  void SetDistance(float distance) { _distance = distance; }
  bool MoveTo() const { return _checkDistance && _moveTo; }
  void SetMoveTo(bool moveTo) { _moveTo = moveTo; }
  bool CheckDistance() const { return _checkDistance; }
  void SetCheckDistance(bool check) { _checkDistance = check; }
  Vector3 MoveTarget() const { return (_moveTarget ? *_moveTarget : Owner()).Position(); }

  // The seats that belong to it.
  bool HasAnchors() const { return !_anchors.empty(); }
  Anchor* GetClosestAnchor(Vector3 position) const;  // the first of several; none: there are none
  void RegisterAnchor(Anchor& anchor) { _anchors.push_back(&anchor); }
  void UnregisterAnchor(Anchor& anchor);

  void Perform(std::optional<Vector3> position = {}) { Tapped.SendToAll(position); }
  Event<const std::optional<Vector3>&> Tapped;  // where, if whoever performed it says so

 protected:
  void ReadFields(Engine::ComponentFields& fields) override;

 private:
  bool _checkDistance = true, _moveTo = true;
  float _distance = 1;
  Engine::Handle<Engine::Node> _moveTarget;
  std::vector<Engine::Handle<Anchor>> _anchors;  // in the order in which they came; one may be there twice
};

// Opens a link of the client when the tap handler beside it is performed.
class DeepLinkExecutor final : public Lua::WorldBehaviour {
 public:
  void WorldOnEnable() override;
  void WorldOnDisable() override { _listening.Close(); }

 protected:
  void ReadFields(Engine::ComponentFields& fields) override;

 private:
  std::string _url;
  Connection _listening;
};

// Where people arrive.
class SpawnPoint final : public Engine::Component {};

}  // namespace Vaziza
