/*
 * Lets things in the 3D scene follow the bones of a character that is drawn flat, with one
 * skeleton for the front and one for the back. Attach hangs a thing on a node made for the bone,
 * or keeps it inactive until the outfit is loaded. Update moves these nodes to the current pose
 * and then takes in what was waiting, and Detach ends either state. Positions come from the
 * renderer's animator, so Update has to run again whenever the pose changes.
 */
#include "world3d/characters/BoneAttachments.h"

#include "avatar/CharacterRenderer.h"
#include "avatar/CharacterSkeleton.h"
#include "core/Log.h"
#include "world3d/characters/Character.h"

namespace Vaziza {

namespace {

// The angle of the x axis in degrees: an axis of (0, 1) gives 90, whatever its length.
float AngleOf(const Transform2D& transform) { return std::atan2(transform.x.y, transform.x.x) / DegreesToRadians; }

// The turn that undoes the bind pose: a bone bound at 30 degrees gives -30 around z. A missing
// bone gives no turn.
Quaternion BindRotation(const CharacterSkeleton& skeleton, CharacterSide side, int bone) {
  return bone < 0 ? Quaternion() : Quaternion::Euler({0, 0, -AngleOf(skeleton.GetSide(side)->Bones[size_t(bone)].BindPose)});
}

// Scripts name the parts of a body. Skeletons of people name those of a picture, where near is what lies at its left: the
// right hand of whoever is seen from the front, the left one from behind.
int FindBoneOf(const CharacterSkeleton& skeleton, CharacterSide side, std::string_view name) {
  using Part = std::pair<std::string_view, std::string_view>;
  constexpr Part parts[] = {
      {"CoreBody", "chest"}, {"Glasses", "face"}, {"Nose", "face"}, {"Mouth", "jaw"}, {"Eye", "gaze"}, {"Eyepupil", "gaze"},
      {"Eyebrow", "brow"}, {"Shoulder", "arm"}, {"Elbow", "forearm"}, {"Wrist", "hand"}, {"Hip", "thigh"}, {"Knee", "shin"},
      {"Ankle", "foot"}};
  const auto* bones = skeleton.GetSide(side);
  if (!bones) return -1;
  // A bone that has the very name asked for comes before any translation.
  if (const int own = bones->FindBone(name); own >= 0) return own;
  const bool isLeft = name.starts_with("L_"), isRight = name.starts_with("R_");
  const auto part = std::ranges::find(parts, isLeft || isRight ? name.substr(2) : name, &Part::first);
  if (part == std::end(parts)) return -1;
  const int middle = bones->FindBone(part->second);
  // From the front, R_Wrist becomes hand_near and L_Wrist hand_far; from behind it is the other
  // way round. Bones without a side, such as chest, were already found as the middle one.
  const bool isNear = isLeft == (side == CharacterSide::Back);
  return middle >= 0 ? middle : bones->FindBone(fmt::format("{}_{}", part->second, isNear ? "near" : "far"));
}

Vector3 Divided(Vector3 a, Vector3 b) {
  // A scale of 0 can't be undone, so the value stays as it is instead of becoming infinite.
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
  Bone bone{.front = FindBoneOf(skeleton, CharacterSide::Front, name),
            .back = FindBoneOf(skeleton, CharacterSide::Back, name)};
  // A bone on one side is enough: Place hides the node while the other side is seen.
  if (bone.front < 0 && bone.back < 0) {
    Log::Error("Could not find bone {} on Character {}", name, _character.Owner().Name());
    return nullptr;
  }
  const auto front = BindRotation(skeleton, CharacterSide::Front, bone.front);
  // How far the two bind poses differ: with the front bound at 30 degrees and the back at 50, this
  // is -50 + 30 = -20 around z.
  bone.backOffset = BindRotation(skeleton, CharacterSide::Back, bone.back) * front.Inverse();
  bone.node = &_character.Owner().AddChild(name);
  // Placed at once, because Put reads the node's scale and may set world positions under it before
  // the next Update.
  Place(bone);
  return &(_bones[name] = bone);
}

void BoneAttachments::Attach(Engine::Node& thing, Request request) {
  const auto attached = std::ranges::find(_attached, &thing, [](auto& one) { return one.first.Get(); });
  if (attached != _attached.end()) {
    // The same bone again changes nothing, even if the request has another position or rotation.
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
  // Read before the parent changes, as these are world values that the new parent would alter.
  const auto position = thing.Position();
  const auto rotation = thing.Rotation();
  const auto scale = thing.LossyScale();
  thing.SetParent(*bone->node);
  if (request.keepsPosition) thing.SetPosition(position);
  else thing.SetLocalPosition(request.position.value_or(Vector3()));
  if (request.keepsRotation) thing.SetRotation(rotation);
  else thing.SetLocalRotation(request.rotation.value_or(Quaternion()));
  // Keeps the size the thing had in the world: a scale of 2 under a bone of 4 becomes 0.5, and
  // under a mirrored bone of -1 it becomes -2.
  thing.SetLocalScale(Divided(scale, bone->node->LossyScale()));
  _attached.emplace_back(&thing, request.bone);
}

void BoneAttachments::Detach(Engine::Node& thing) {
  std::erase_if(_waiting, [&](auto& one) {
    if (one.thing.Get() != &thing) return false;
    // A thing that still waits was never moved to a bone, so its active state is all there is to
    // restore.
    thing.SetActive(one.wasActive);
    return true;
  });
  const auto attached = std::ranges::find(_attached, &thing, [](auto& one) { return one.first.Get(); });
  if (attached == _attached.end()) return;
  // A copy, since the erase below destroys the entry that holds the name.
  const auto name = attached->second;
  _attached.erase(attached);
  auto* above = _character.Owner().Parent();
  if (above) thing.SetParent(*above);
  auto& node = _bones[name].node;
  // Other things may hang on the same bone, so its node goes only with the last of them.
  if (node && node->Children().empty()) node->Destroy();
  if (!node) _bones.erase(name);
}

void BoneAttachments::Update() {
  for (auto& [name, bone] : _bones) Place(bone);
  if (_waiting.empty() || !_character.IsOutfitLoaded()) return;
  // The list is emptied before the loop, so that an Attach set off by activating a thing can't
  // change what is being walked through.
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
  // Without a bone on the side that is seen, the node and whatever hangs on it disappear until the
  // character turns.
  bone.node->SetActive(index >= 0);
  if (index < 0) return;
  const auto& drawn = rig.Renderer().Owner();
  const auto matrix = rig.Renderer().Animator().BoneMatrix(index);
  const auto place = matrix.origin;
  auto rotation = drawn.Rotation() * Quaternion::Euler({0, 0, AngleOf(matrix)});
  // Makes up for the different bind poses, so that a thing fitted to the front points the same way
  // behind. With an offset of -20 degrees, BackLeft turns by -20 and BackRight by 20.
  if (direction == IsoDirection::BackLeft) rotation = rotation * bone.backOffset;
  if (direction == IsoDirection::BackRight) rotation = rotation * bone.backOffset.Inverse();
  bone.node->SetLocalScale({IsMirrored(direction) ? -1.0f : 1.0f, 1, 1});
  // The bone's origin is flat and in the renderer's own space, so it gets a z of 0 and is then
  // taken into the world.
  bone.node->SetPosition(drawn.ToWorld(Vector3{place.x, place.y, 0}));
  bone.node->SetRotation(rotation);
}

}  // namespace Vaziza
