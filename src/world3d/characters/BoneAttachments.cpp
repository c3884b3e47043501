#include "world3d/characters/BoneAttachments.h"

#include "avatar/CharacterRenderer.h"
#include "avatar/CharacterSkeleton.h"
#include "core/Log.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

namespace {

float AngleOf(const Transform2D& transform) { return std::atan2(transform.x.y, transform.x.x) / DegreesToRadians; }

Quaternion BindRotation(const CharacterSkeleton& skeleton, CharacterSide side, int bone) {
  return bone < 0 ? Quaternion() : Quaternion::Euler({0, 0, -AngleOf(skeleton.GetSide(side)->Bones[size_t(bone)].BindPose)});
}

Vector3 Divided(Vector3 a, Vector3 b) {
  auto divide = [](float x, float y) { return y == 0 ? x : x / y; };
  return {divide(a.x, b.x), divide(a.y, b.y), divide(a.z, b.z)};
}

}  // namespace

// What still waits goes back to where it was.
BoneAttachments::~BoneAttachments() {
  for (auto& waiting : _waiting) {
    if (waiting.thing) waiting.thing->SetActive(waiting.wasActive);
  }
}

BoneAttachments::Bone* BoneAttachments::FindBone(const std::string& name) {
  if (auto known = _bones.find(name); known != _bones.end() && known->second.node) return &known->second;
  const auto& skeleton = *_character.Rig().Skeleton();
  auto find = [&](CharacterSide side) {
    auto* bones = skeleton.GetSide(side);
    return bones ? bones->FindBone(name) : -1;
  };
  Bone bone{.front = find(CharacterSide::Front), .back = find(CharacterSide::Back)};
  if (bone.front < 0 && bone.back < 0) {
    Log::Error("Could not find bone {} on Character {}", name, _character.Owner().Name());
    return nullptr;
  }
  const auto front = BindRotation(skeleton, CharacterSide::Front, bone.front);
  bone.backOffset = BindRotation(skeleton, CharacterSide::Back, bone.back) * front.Inverse();
  bone.node = &_character.Owner().AddChild(name);
  Place(bone);
  return &(_bones[name] = bone);
}

void BoneAttachments::Attach(Engine::Node& thing, Request request) {
  const auto attached = std::ranges::find(_attached, &thing, [](auto& one) { return one.first.Get(); });
  if (attached != _attached.end()) {
    if (attached->second == request.bone) return;
    Detach(thing);
  }
  if (_character.IsOutfitLoaded()) return Put(thing, request);
  std::erase_if(_waiting, [&](auto& one) { return one.thing.Get() == &thing; });
  _waiting.push_back({&thing, thing.Parent(), thing.IsActive(), std::move(request)});
  thing.SetActive(false);
}

void BoneAttachments::Put(Engine::Node& thing, const Request& request) {
  auto* bone = FindBone(request.bone);
  if (!bone) return;
  const auto position = thing.Position();
  const auto rotation = thing.Rotation();
  const auto scale = thing.LossyScale();
  thing.SetParent(*bone->node);
  if (request.keepsPosition) thing.SetPosition(position);
  else thing.SetLocalPosition(request.position.value_or(Vector3()));
  if (request.keepsRotation) thing.SetRotation(rotation);
  else thing.SetLocalRotation(request.rotation.value_or(Quaternion()));
  thing.SetLocalScale(Divided(scale, bone->node->LossyScale()));
  _attached.emplace_back(&thing, request.bone);
}

void BoneAttachments::Detach(Engine::Node& thing) {
  std::erase_if(_waiting, [&](auto& one) {
    if (one.thing.Get() != &thing) return false;
    thing.SetActive(one.wasActive);
    return true;
  });
  const auto attached = std::ranges::find(_attached, &thing, [](auto& one) { return one.first.Get(); });
  if (attached == _attached.end()) return;
  const auto name = attached->second;
  _attached.erase(attached);
  auto* above = _character.Owner().Parent();
  if (above) thing.SetParent(*above);
  auto& node = _bones[name].node;
  if (node && node->Children().empty()) node->Destroy();
  if (!node) _bones.erase(name);
}

void BoneAttachments::Update() {
  for (auto& [name, bone] : _bones) Place(bone);
  if (_waiting.empty() || !_character.IsOutfitLoaded()) return;
  for (auto& waiting : std::exchange(_waiting, {})) {
    if (!waiting.thing) continue;
    waiting.thing->SetActive(waiting.wasActive);
    Put(*waiting.thing, waiting.request);
  }
}

void BoneAttachments::Place(const Bone& bone) const {
  if (!bone.node) return;
  auto& rig = _character.Rig();
  const auto direction = rig.BillboardDirection();
  const int index = IsFront(direction) ? bone.front : bone.back;
  bone.node->SetActive(index >= 0);
  if (index < 0) return;
  const auto& drawn = rig.Renderer().Owner();
  const auto matrix = rig.Renderer().Animator().BoneMatrix(index);
  const auto place = matrix.origin;
  auto rotation = drawn.Rotation() * Quaternion::Euler({0, 0, AngleOf(matrix)});
  if (direction == IsoDirection::BackLeft) rotation = rotation * bone.backOffset;
  if (direction == IsoDirection::BackRight) rotation = rotation * bone.backOffset.Inverse();
  bone.node->SetLocalScale({IsMirrored(direction) ? -1.0f : 1.0f, 1, 1});
  bone.node->SetPosition(drawn.ToWorld(Vector3{place.x, place.y, 0}));
  bone.node->SetRotation(rotation);
}

}  // namespace Vaziza
