/*
 * Lets a node follow another one, and reshapes a bone a single time. KineticBone copies the
 * target's place in each late update; BoneShaper multiplies the scale and adds an offset when it
 * starts.
 */
#include "avatar/BoneComponents.h"

#include "engine/scene/ComponentClass.h"

namespace Vaziza {

COMPONENT_CLASS(KineticBone);
COMPONENT_CLASS(BoneShaper);

KineticBone& KineticBone::CreateInstance(Engine::Node& node, Engine::Node& target) {
  auto& bone = node.Add<KineticBone>();
  bone._target = &target;
  return bone;
}

void KineticBone::OnLateUpdate() {
  if (!_target) return;
  Owner().SetPosition(_target->Position());
  Owner().SetRotation(_target->Rotation());
}

void KineticBone::ReadFields(Engine::ComponentFields& fields) {
  Behaviour::ReadFields(fields);
  FIELDS(_target);
}

void BoneShaper::OnStart() {
  if (!std::exchange(_isShaped, true)) Apply();
}

void BoneShaper::Apply() {
  if (!_target) return;
  // Builds on the present scale, so a second call with 2 would make the bone four times as large.
  _target->SetLocalScale(_target->LocalScale() * _scale);
  _target->SetLocalPosition(_target->LocalPosition() + _offset);
}

void BoneShaper::ReadFields(Engine::ComponentFields& fields) {
  Component::ReadFields(fields);
  FIELDS(_target, _scale, _offset);
  fields.Keep(_isShaped);
}

}  // namespace Vaziza
