/*
 * Sums up how the enabled force fields of a scene change the velocity of a particle at a given
 * point.
 */
#include "engine/scene/ParticleForceField.h"

#include "engine/scene/ComponentClass.h"

namespace Vaziza::Engine {

COMPONENT_CLASS(ParticleSystemForceField);

void ParticleSystemForceField::ReadFields(ComponentFields& fields) {
  Component::ReadFields(fields);
  FIELDS(startRange, endRange, length, gravity, gravityFocus, multiplyDragByParticleSize, multiplyDragByParticleVelocity,
         rotationRandomness);
}

Vector3 ParticleSystemForceField::PullOn(Vector3 position) const {
  const auto way = Owner().Position() - position;
  // With a gravityFocus of 0.5 and an endRange of 2 this is 1: positive gravity pushes nearer
  // particles away and draws in those beyond, equally strongly at any distance.
  const float distance = Length(way), focus = gravityFocus * endRange;
  if (distance < startRange || distance > endRange || distance == 0 || gravity == 0) return {};
  return way * (gravity * (distance < focus ? -1.0f : 1.0f) / distance);
}

Vector3 ParticleSystemForceField::PullOfAll(const Scene& scene, Vector3 position) {
  Vector3 pull;
  for (auto* field : _active) {
    // The static list holds the fields of all scenes.
    if (&field->Owner().GetScene() == &scene) pull += field->PullOn(position);
  }
  return pull;
}

}  // namespace Vaziza::Engine
