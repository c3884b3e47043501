/*
 * Wraps the FlatBuffers data of a movement and checks its offsets and indices on construction,
 * since later readers follow them without looking. LoadAsync asks the skeleton first and the asset
 * manager second; there an emote's descriptor gives the version of the bundle, whose file becomes
 * an EmoteAsset.
 */
#include "avatar/CharacterAnimation.h"

#include "avatar/CharacterContent_generated.h"
#include "avatar/CharacterSkeleton.h"
#include "avatar/EmoteItem.h"
#include "content/AssetBundle.h"
#include "content/IAssetManager.h"
#include "core/Constants.h"
#include "items/IDescriptors.h"

namespace Vaziza {

namespace {

// All that is read without a look afterwards: ranges and indices.
void Check(const fbs::content::Animation& data) {
  auto require = [&](bool isTrue) {
    if (!isTrue) throw WireError(fmt::format("The animation '{}' is damaged", data.name()->str()));
  };
  // A range may end exactly at the end: of 10 entries, offset 8 with count 2 passes, with count 3
  // it throws.
  auto requireRange = [&](size_t offset, size_t count, const auto* all) { require(offset + count <= all->size()); };
  // FrameCount and the animator take a side by its index, so none may be lacking.
  require(data.sides()->size() == Constants::CharacterSideCount);
  for (auto* side : *data.sides()) {
    requireRange(side->bone_offset(), side->bone_count(), data.bone_bindings());
    requireRange(side->slot_offset(), side->slot_count(), data.slot_bindings());
  }
  for (auto* bone : *data.bone_bindings()) requireRange(bone->curve_offset(), bone->curve_count(), data.curves());
  for (auto* curve : *data.curves()) {
    // The animator reads a curve's first key without asking whether there is one.
    require(curve->key_count() > 0);
    requireRange(curve->key_offset(), curve->key_count(), data.curve_keys());
  }
  for (auto* steps : *data.steps()) requireRange(steps->key_offset(), steps->key_count(), data.step_keys());
  // 65535 stands for no timeline; any other number must be an index into the steps.
  auto requireTimeline = [&](uint16_t index) { require(index == 65535 || index < data.steps()->size()); };
  for (auto* slot : *data.slot_bindings()) {
    requireTimeline(slot->visibility());
    requireTimeline(slot->order());
  }
  requireTimeline(data.events());
}

}  // namespace

CharacterAnimation::CharacterAnimation(Received<fbs::content::Animation> data) : _data(std::move(data)) {
  // The data is already moved into the member here; if the check throws, no object comes into
  // being.
  Check(*_data);
}

Task<Ref<const CharacterAnimation>> CharacterAnimation::LoadAsync(Ref<const CharacterSkeleton> skeleton,
                                                                  std::string name) {
  // Without a skeleton, or if it has no such animation, the name is taken for that of an emote.
  if (auto own = skeleton ? skeleton->FindAnimation(name) : nullptr) co_return own;
  co_return co_await Module::Get<IAssetManager>().LoadAssetAsync<EmoteAsset>(name);
}

std::string CharacterAnimation::Name() const { return _data->name()->str(); }
CharacterAnimationType CharacterAnimation::Type() const { return CharacterAnimationType(_data->type()); }
bool CharacterAnimation::IsLooping() const { return _data->looping(); }
float CharacterAnimation::Weight() const { return _data->weight(); }
// GetString turns a field that is absent into an empty string.
std::string CharacterAnimation::PetAnimation() const { return flatbuffers::GetString(_data->pet_animation()); }

int CharacterAnimation::FrameCount(CharacterSide side) const { return _data->sides()->Get(int(side))->duration(); }

Vector2 CharacterAnimation::RootMotionExtents() const {
  const auto* extents = _data->root_motion();
  return extents ? Vector2{extents->x(), extents->y()} : Vector2();
}

Task<std::unique_ptr<Asset>> EmoteAsset::LoadAsync(std::string id) {
  const auto descriptor = co_await LoadDescriptor<EmoteDescriptor>(id);
  co_return co_await AssetBundle::LoadAsync<EmoteAsset>(id, int(descriptor->AssetVersion));
}

EmoteAsset::EmoteAsset(std::span<const uint8_t> file, const NativeZipArchive&)
    : CharacterAnimation(ReadBuffer<fbs::content::Animation>(
          std::string_view(reinterpret_cast<const char*>(file.data()), file.size()))) {
  EstimatedSizeInBytes = int64_t(file.size());
}

}  // namespace Vaziza
