#pragma once
#include "engine/scene/Node.h"

namespace Vaziza::Engine {

// Draws particles towards itself, those between its two ranges.
class ParticleSystemForceField final : public Component {
 public:
  float startRange = 0, endRange = 2, length = 1;
  float gravity = 0;       // metres a second, in each second
  float gravityFocus = 0;  // 0: to its middle, 1: to its border
  bool multiplyDragByParticleSize = true, multiplyDragByParticleVelocity = true;
  Vector2 rotationRandomness;

  Vector3 PullOn(Vector3 position) const;  // in the world
  static Vector3 PullOfAll(const Scene& scene, Vector3 position);
  static bool AreThereAny() { return !_active.empty(); }

 protected:
  void OnEnabled() override { _active.push_back(this); }
  void OnDisabled() override { std::erase(_active, this); }
  void ReadFields(ComponentFields& fields) override;

 private:
  static inline std::vector<ParticleSystemForceField*> _active;
};

}  // namespace Vaziza::Engine
