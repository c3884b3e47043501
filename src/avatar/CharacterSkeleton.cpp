/*
 * Builds a character's skeleton from a flatbuffer and then answers questions about it. LoadAsync
 * finds the version and has the file loaded; the constructor reads the bones and slots of each
 * side, then animations and palettes, and throws where the checks here fail. Only afterwards does
 * LoadAsync set the ids, which the file's bytes don't supply. Bone names and slots point into the
 * buffer that _data holds, so they must not outlive the skeleton. Once loaded, the const methods
 * just search these lists or read the buffer.
 */
#include "avatar/CharacterSkeleton.h"

#include "avatar/CharacterAnimation.h"
#include "avatar/CharacterContent_generated.h"
#include "avatar/CharacterDescriptor.h"
#include "avatar/ClothingDescriptor.h"
#include "content/AssetBundle.h"
#include "core/HashBuilder.h"
#include "engine/Random.h"
#include "items/IDescriptors.h"

namespace Vaziza {

namespace {

Vector2 Read(const fbs::content::Vec2* v) { return v ? Vector2{v->x(), v->y()} : Vector2(); }

void Require(bool isTrue) {
  if (!isTrue) throw WireError("The skeleton is damaged");
}

bool IsNear(float place) { return std::abs(place) < 100; }  // in units; false for what is no number

// Bone numbers and indices are compared with the sizes here, so that whoever draws the mesh can
// use them without looking again. The indices come in threes, one triple for each triangle.
void Check(const fbs::content::Mesh& mesh, size_t boneCount) {
  for (auto* vertex : *mesh.vertices()) {
    Require(IsNear(vertex->position().x()) && IsNear(vertex->position().y()));
    for (const auto bone : *vertex->bones()) Require(bone < boneCount);
  }
  Require(mesh.indices()->size() % 3 == 0);
  for (const auto index : *mesh.indices()) Require(index < mesh.vertices()->size());
}

CharacterSkeleton::Side ReadSide(const fbs::content::SkeletonSide& data) {
  CharacterSkeleton::Side side;
  std::vector<Transform2D> places;
  for (auto* bone : *data.bones()) {
    // A parent has to stand before its children, as its place is looked up below while the list
    // still grows. The cast keeps the comparison signed: against an unsigned size, -1 would become
    // a huge number and be refused.
    Require(bone->parent() >= -1 && bone->parent() < int(side.Bones.size()));
    const auto position = Read(bone->position());
    // Art lies on the place and the turn of a bone. It is drawn as wide as the bone is, at rest too.
    auto place = Transform2D::TRS(position, -bone->rotation(), {1, 1});
    // From the parent's space to that of the whole figure. With no turns, a bone at (5, 0) below
    // one at (10, 0) lies at (15, 0), and its bind pose takes the art's point (15, 0) back to (0,
    // 0).
    if (bone->parent() >= 0) place = places[size_t(bone->parent())] * place;
    places.push_back(place);
    side.Bones.push_back({bone->name()->string_view(), HashBuilder::Hash32(bone->name()->string_view()),
                          bone->parent(), position, Read(bone->scale()), bone->rotation(), bone->length(),
                          bone->physics(), place.Inverse().value_or(Transform2D())});
  }
  // 127 bones pass, 128 do not.
  Require(side.Bones.size() < CharacterSkeleton::MaxBoneCount);
  for (auto* slot : *data.slots()) {
    // Slots come after all bones, since they may name any of them. A slot has both meshes or
    // neither, so finding one means that the other is there too.
    Require(slot->bone() < side.Bones.size() && !slot->mesh() == !slot->small_mesh());
    for (auto* mesh : {slot->mesh(), slot->small_mesh()}) {
      if (mesh) Check(*mesh, side.Bones.size());
    }
    side.Slots.push_back({HashBuilder::Hash32(slot->name()->string_view()), slot});
  }
  return side;
}

std::vector<std::string> ReadTexts(const flatbuffers::Vector<flatbuffers::Offset<flatbuffers::String>>* texts) {
  std::vector<std::string> read;
  for (unsigned i = 0; texts && i < texts->size(); ++i) read.push_back(texts->Get(i)->str());
  return read;
}

std::optional<CharacterPalette> ReadPalette(const fbs::content::Palette* data) {
  return data ? std::optional<CharacterPalette>(*data) : std::nullopt;
}

}  // namespace

// The id is taken by value because it is needed again after each wait, when a caller's string
// could be gone.
Task<std::unique_ptr<Asset>> CharacterSkeleton::LoadAsync(std::string id) {
  int version = 0;  // people come with the program
  if (id != HumanoidId) version = int((co_await LoadDescriptor<CharacterDescriptor>(id))->AssetVersion);
  auto asset = co_await AssetBundle::LoadAsync<CharacterSkeleton>(id, version);
  auto& skeleton = static_cast<CharacterSkeleton&>(*asset);
  // Until these two are set, IsHumanoid() is false and ToRuntimeId() has nothing of this skeleton
  // in its upper half.
  skeleton._descriptorId = id;
  skeleton._runtimeId = HashBuilder::Hash32(id);
  co_return asset;
}

CharacterSkeleton::CharacterSkeleton(std::span<const uint8_t> file, const NativeZipArchive&)
    : _data(ReadBuffer<fbs::content::Skeleton>({reinterpret_cast<const char*>(file.data()), file.size()})) {
  EstimatedSizeInBytes = int64_t(file.size());
  _sides[0] = ReadSide(*_data->front());
  // Without a back the second side stays empty, which GetSide reports as none.
  if (_data->back()) _sides[1] = ReadSide(*_data->back());
  // A scale that is not a number fails as well, as both comparisons are then false.
  Require(!_sides[0].Bones.empty() && Scale() > 1e-4f && Scale() < 1);
  for (unsigned i = 0; _data->animations() && i < _data->animations()->size(); ++i) {
    const Received<fbs::content::Animation> animation(_data, _data->animations()->Get(i));
    _animations.push_back(std::make_shared<CharacterAnimation>(animation));
  }
  for (unsigned i = 0; _data->palettes() && i < _data->palettes()->size(); ++i) {
    const auto& palette = *_data->palettes()->Get(i);
    _palettes.push_back({ClothingType(palette.type()), palette.usage(), CharacterPalette(*palette.palette()),
                         ReadPalette(palette.dark_faded_rarity()), ReadPalette(palette.light_faded_rarity()),
                         ReadPalette(palette.dark_vibrant_rarity()), ReadPalette(palette.light_vibrant_rarity())});
  }
}

// The first match counts. Case is ignored here, while the bone's Id is the hash of the name just
// as it is written.
int CharacterSkeleton::Side::FindBone(std::string_view name) const {
  const auto found = std::ranges::find_if(Bones, [&](auto& bone) { return EqualsIgnoreCaseAscii(bone.Name, name); });
  return found == Bones.end() ? -1 : int(found - Bones.begin());
}

int CharacterSkeleton::Side::FindSlot(uint32_t id) const {
  const auto found = std::ranges::find(Slots, id, &Slot::Id);
  return found == Slots.end() ? -1 : int(found - Slots.begin());
}

// The side's value is the index, so it has to agree with the order in which the constructor fills
// them: front, then back. The pointer is into this skeleton.
const CharacterSkeleton::Side* CharacterSkeleton::GetSide(CharacterSide side) const {
  const auto& found = _sides[size_t(side)];
  return found.Bones.empty() ? nullptr : &found;
}

float CharacterSkeleton::Scale() const { return _data->scale(); }
float CharacterSkeleton::ShadowSize() const { return _data->shadow_size(); }
Vector2 CharacterSkeleton::ShadowPosition() const { return Read(_data->shadow_position()); }
std::vector<std::string> CharacterSkeleton::DefaultOutfit() const { return ReadTexts(_data->default_outfit()); }
std::vector<std::string> CharacterSkeleton::Fallbacks() const { return ReadTexts(_data->fallbacks()); }

std::vector<CharacterAttribute> CharacterSkeleton::Attributes() const {
  std::vector<CharacterAttribute> read;
  for (unsigned i = 0; _data->attributes() && i < _data->attributes()->size(); ++i) {
    const auto* attribute = _data->attributes()->Get(i);
    read.push_back({CharacterAttributeType(attribute->type()), attribute->value()});
  }
  return read;
}

// An index outside the list, or a file without events, gives an empty string instead of an error.
std::string CharacterSkeleton::EventName(int index) const {
  const auto* names = _data->events();
  return names && index >= 0 && index < int(names->size()) ? names->Get(unsigned(index))->str() : std::string();
}

Ref<const CharacterAnimation> CharacterSkeleton::FindAnimation(std::string_view name) const {
  const auto found = std::ranges::find(_animations, name, [](auto& animation) { return animation->Name(); });
  return found == _animations.end() ? nullptr : *found;
}

bool CharacterSkeleton::HasAnimation(CharacterAnimationType type) const {
  return std::ranges::find(_animations, type, &CharacterAnimation::Type) != _animations.end();
}

Ref<const CharacterAnimation> CharacterSkeleton::GetRandomAnimation(CharacterAnimationType type) const {
  std::vector<Ref<const CharacterAnimation>> all;
  std::ranges::copy_if(_animations, std::back_inserter(all),
                       [&](auto& animation) { return animation->Type() == type; });
  if (all.empty()) return nullptr;
  float sum = 0;
  for (auto& animation : all) sum += animation->Weight();
  // Each animation takes a stretch of the sum as long as its weight. With weights 1 and 3, a draw
  // of 0.5 ends at the first (-0.5); one of 2.5 leaves 1.5 after the first and ends at the second
  // (-1.5).
  float rest = Engine::RandomBetween(0, sum);
  for (auto& animation : all) {
    rest -= animation->Weight();
    if (rest <= 0) return animation;
  }
  // Reached only if rounding leaves a little of the draw after the last subtraction.
  return all.back();
}

const CharacterPalette* CharacterSkeleton::FindPalette(ClothingType type) const {
  for (auto& palette : _palettes) {
    // Palettes for remapping are passed over, even if one of the same type stands first.
    if (palette.Type == type && palette.Usage != fbs::content::PaletteUsage::Remap) return &palette.Colors;
  }
  return nullptr;
}

bool CharacterSkeleton::IsValidColor(const std::string& descriptorId, ColorId color, bool allowPremium) const {
  const auto descriptor = FindDescriptor<ClothingDescriptor>(descriptorId);
  // This comes before the search for a row, so a premium colour is refused without permission even
  // if the palette has it.
  if (!descriptor || (color.IsPremium() && !allowPremium)) return false;
  // The default needs no palette, so it also suits clothing of a type for which this skeleton has
  // none.
  if (color == ColorId::Default) return true;
  const auto* palette = FindPalette(descriptor->ClothingType);
  return palette && palette->FindRow(color);
}

}  // namespace Vaziza
