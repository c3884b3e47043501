#pragma once
#include "avatar/CharacterAttribute.h"
#include "avatar/CharacterPalette.h"
#include "avatar/IsoDirections.h"
#include "base/Transform2D.h"
#include "content/Asset.h"
#include "items/ClothingType.h"
#include "net/WireReader.h"

namespace fbs::content {
struct BonePhysics;
struct Skeleton;
struct Slot;
enum class PaletteUsage : int8_t;
}

namespace Vaziza {

class CharacterAnimation;
class NativeZipArchive;
class Outfit;
enum class CharacterAnimationType : int32_t;

// What people, or one kind of pet, are made of: bones, the slots on which their clothes lie, their movements and the
// colours that they come in. Any thread may read one.
class CharacterSkeleton final : public Asset {
 public:
  static constexpr AssetAttribute Attribute{AssetType::Skeleton, ".json"};
  static constexpr std::string_view HumanoidId = "Humanoid";
  static constexpr int MaxBoneCount = 128;  // with those that clothes bring along

  static Task<std::unique_ptr<Asset>> LoadAsync(std::string id);
  CharacterSkeleton(std::span<const uint8_t> file, const NativeZipArchive&);  // throws if it makes no sense

  const std::string& DescriptorId() const { return _descriptorId; }
  bool IsHumanoid() const { return _descriptorId == HumanoidId; }
  uint32_t RuntimeId() const { return _runtimeId; }
  // Of a bone or a slot, among all skeletons.
  uint64_t ToRuntimeId(uint32_t partId) const { return uint64_t(RuntimeId()) << 32 | partId; }

  struct Bone {
    std::string_view Name;
    uint32_t Id;
    int Parent;  // -1: it has none; others stand before it
    Vector2 Position, Scale;
    float Rotation, Length;
    const fbs::content::BonePhysics* Physics;  // none: it only moves as animations say
    Transform2D BindPose;                      // from the art to the bone
  };
  struct Slot {
    uint32_t Id;
    const fbs::content::Slot* Data;
  };
  struct Side {
    std::vector<Bone> Bones;
    std::vector<Slot> Slots;  // from back to front
    int FindBone(std::string_view name) const;  // in any case; -1: there is none
    int FindSlot(uint32_t id) const;
  };
  const Side* GetSide(CharacterSide side) const;  // none: it is not seen from there

  float Scale() const;  // units of the world for each pixel of the art
  float ShadowSize() const;
  Vector2 ShadowPosition() const;
  std::vector<CharacterAttribute> Attributes() const;
  std::string EventName(int index) const;  // of its animations
  std::vector<std::string> DefaultOutfit() const;
  std::vector<std::string> Fallbacks() const;  // drawn where nothing is worn

  std::span<const Ref<const CharacterAnimation>> Animations() const { return _animations; }
  Ref<const CharacterAnimation> FindAnimation(std::string_view name) const;  // none if there is none
  bool HasAnimation(CharacterAnimationType type) const;
  Ref<const CharacterAnimation> GetRandomAnimation(CharacterAnimationType type) const;  // by their weights

  struct Palette {
    ClothingType Type;
    fbs::content::PaletteUsage Usage;
    CharacterPalette Colors;
    std::optional<CharacterPalette> DarkFadedRarity{}, LightFadedRarity{}, DarkVibrantRarity{}, LightVibrantRarity{};
  };
  std::span<const Palette> Palettes() const { return _palettes; }
  const CharacterPalette* FindPalette(ClothingType type) const;  // of what is worn as that; none if there is none
  // Whether a piece of clothing can have that colour. Of what is not known nobody can tell.
  bool IsValidColor(const std::string& descriptorId, ColorId color, bool allowPremium) const;

 private:
  const Received<fbs::content::Skeleton> _data;
  std::string _descriptorId;
  uint32_t _runtimeId = 0;
  std::array<Side, 2> _sides;
  std::vector<Ref<const CharacterAnimation>> _animations;
  std::vector<Palette> _palettes;
};

}  // namespace Vaziza
