#pragma once
#include "avatar/IsoDirections.h"
#include "items/ClothingType.h"

namespace Vaziza {

class NativeZipArchive;
struct ClothingDescriptor;

// What clothes are made of that are older than bundles. Their descriptor says where on a skeleton each piece of art
// belongs, and which colours it has; the art is a zip of SVGs.
struct LegacyClothingRenderData {
  using Colors = std::vector<Color32>;
  struct SkinAttachment {
    std::string Bone, Slot, Part, File;
  };
  struct ItemColorDependency {  // one of its colours is that of something else that is worn
    Vaziza::ClothingType ClothingType;
    int Source, Target;  // columns of the two palettes
  };

  // None: there is no such art.
  static Ref<const LegacyClothingRenderData> Read(const fbs::clothing::ClothingDescriptor& table);

  std::array<std::vector<SkinAttachment>, 2> Attachments;  // by side
  std::vector<std::string> HiddenSkinParts;                // with "-" before it: one that is shown
  std::vector<Colors> Palettes;                            // its own, if it is not coloured as the skeleton says
  Colors ExtendedPalette;                                  // columns behind those of the palette
  std::vector<ItemColorDependency> Dependencies, DependenciesUnchosen;  // the latter while nobody has chosen a colour

  // As a bundle would have it.
  std::vector<uint8_t> Convert(const ClothingDescriptor& descriptor, const NativeZipArchive& art) const;
  // Of a row of the palette in which something is worn as `type`; columns below 0 are those that palettes never had.
  static std::optional<Color32> GetColor(std::span<const Color32> row, int column, Vaziza::ClothingType type);
  static int AdjustDependencyIndex(Vaziza::ClothingType type, int column);  // to a palette of the skeleton
};

}  // namespace Vaziza
