#pragma once
#include "avatar/CharacterAnimationType.h"
#include "avatar/IsoDirections.h"
#include "content/Asset.h"
#include "net/WireReader.h"

namespace fbs::content {
struct Animation;
struct AnimationSide;
}

namespace Vaziza {

class CharacterSkeleton;
class NativeZipArchive;

// A movement of one skeleton: curves of its bones, and which of its slots are shown when, and in which order. It may
// look different from behind, or be seen only from the front.
class CharacterAnimation : public Asset {
 public:
  static constexpr AssetAttribute Attribute{AssetType::CharacterAnimation};
  static constexpr float FrameRate = 30;  // of its keys
  // What they move of a bone. Offsets come on top.
  enum CurveProperty { PositionX, PositionY, ScaleX, ScaleY, Rotation, OffsetX, OffsetY, RotationOffset, PropertyCount };

  // What the skeleton knows, or an emote. Throws if there is none of that name.
  static Task<Ref<const CharacterAnimation>> LoadAsync(Ref<const CharacterSkeleton> skeleton, std::string name);

  explicit CharacterAnimation(Received<fbs::content::Animation> data);  // throws if it makes no sense

  std::string Name() const;
  CharacterAnimationType Type() const;
  bool IsLooping() const;
  float Weight() const;  // how often it is chosen among others of its type
  bool HasSide(CharacterSide side) const { return FrameCount(side) > 0; }
  bool IsFrontOnly() const { return !HasSide(CharacterSide::Back); }
  int FrameCount(CharacterSide side) const;
  float Duration(CharacterSide side = CharacterSide::Front) const { return float(FrameCount(side)) / FrameRate; }
  Vector2 RootMotionExtents() const;  // how far it leads; 0: the character stays where it is put
  bool IsRootMotionEnabled() const { return RootMotionExtents() != Vector2(); }
  std::string PetAnimation() const;  // that a pet plays meanwhile; mostly none
  const fbs::content::Animation& Data() const { return *_data; }

 private:
  const Received<fbs::content::Animation> _data;
};

// One that users own and play; it has a bundle of its own.
class EmoteAsset final : public CharacterAnimation {
 public:
  static constexpr AssetAttribute Attribute{AssetType::Emote, ".asset"};
  static Task<std::unique_ptr<Asset>> LoadAsync(std::string id);
  EmoteAsset(std::span<const uint8_t> file, const NativeZipArchive&);
};

ENUM_NAMES(CharacterAnimation::CurveProperty, PositionX, PositionY, ScaleX, ScaleY, Rotation, OffsetX, OffsetY,
           RotationOffset)

}  // namespace Vaziza
