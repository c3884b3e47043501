#pragma once
#include "engine/scene/Node.h"

// What scenes can do with the bones of a figure in them. Files and scripts add these by their names.
namespace Vaziza {

// Keeps its node where another one is, and turned like it: a lamp in somebody's hand.
class KineticBone final : public Engine::Behaviour {
 public:
  static KineticBone& CreateInstance(Engine::Node& node, Engine::Node& target);

 private:
  void OnLateUpdate() override;  // the animations have moved the bones
  void ReadFields(Engine::ComponentFields& fields) override;

  Engine::Handle<Engine::Node> _target;
};

// Makes a bone larger and moves it, once, before its first frame: a figure with a big head.
class BoneShaper final : public Engine::Component {
 public:
  void Apply();

 private:
  void OnStart() override;
  void ReadFields(Engine::ComponentFields& fields) override;

  Engine::Handle<Engine::Node> _target;
  float _scale = 1;
  Vector3 _offset;
  bool _isShaped = false;  // copies have a bone that is so already
};

}  // namespace Vaziza
