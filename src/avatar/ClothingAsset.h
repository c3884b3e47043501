#pragma once
#include "avatar/CharacterAttribute.h"
#include "avatar/CharacterPalette.h"
#include "avatar/IsoDirections.h"
#include "content/Asset.h"
#include "content/ImageQuality.h"
#include "content/LayeredSvg.h"
#include "items/ClothingType.h"
#include "net/WireReader.h"

namespace fbs::content {
struct Clothing;
enum class SlotVisibility : int8_t;
}

namespace Vaziza {

class NativeZipArchive;
class Outfit;
struct LegacyClothingRenderData;

// What a piece of clothing has on one slot of the skeleton.
struct ClothingSlot {
  std::string Slot;  // "arm_near"
  std::string Part;  // "arm_near.top": by which others hide it
  uint32_t SlotId;
  int Layer;  // among what lies on that slot
  Svg Art;    // in pixels of the skeleton
  std::string Bone;  // of what is older than bundles: another name for it

  bool IsCalled(std::string_view name) const;
};

// How a piece of clothing is drawn, and what it does to whoever wears it. Any thread may read one.
class ClothingAsset final : public Asset {
 public:
  static constexpr AssetAttribute Attribute{AssetType::Clothing, ".clothing"};

  static Task<std::unique_ptr<Asset>> LoadAsync(std::string id) {
    return LoadAsync(std::move(id), ImageQuality::Ultra, 0);
  }
  // Some clothes come in several styles; others have one, whatever is asked for. Each is a file of its own.
  static Task<std::unique_ptr<Asset>> LoadAsync(std::string id, ImageQuality quality, uint32_t style);
  static Task<Ref<ClothingAsset>> LoadCachedAsync(std::string id, ImageQuality quality, uint32_t style);
  static std::string GetCacheId(const std::string& id, ImageQuality quality, uint32_t style);
  ClothingAsset(std::span<const uint8_t> file, const NativeZipArchive&);  // throws if it can't be drawn

  ClothingType Type() const;
  std::string ItemSkeletonId() const;  // of a skeleton of its own, on which it lies; mostly none
  std::span<const ClothingSlot> Slots(CharacterSide side) const { return _sides[size_t(side)]; }
  fbs::content::SlotVisibility VisibilityOf(const ClothingSlot& slot) const;  // of something that is worn, too
  bool HasColorsOf(ClothingType type) const;

  // None: its colours are those that the skeleton has for its type.
  const CharacterPalette* CustomPalette() const { return _customPalette ? &*_customPalette : nullptr; }
  Ref<const LegacyClothingRenderData> RenderData;  // none: it came in a bundle

  // Its effects stand there: sizes of bones, attributes, other animations.
  const fbs::content::Clothing& Data() const { return *_data; }

 private:
  const Received<fbs::content::Clothing> _data;
  std::array<std::vector<ClothingSlot>, 2> _sides;
  std::optional<CharacterPalette> _customPalette;
};

// How far the face of whoever wears this is from the usual place, in units: bodies have sizes.
Task<Vector2> LoadFaceOffset(Outfit outfit);

}  // namespace Vaziza
