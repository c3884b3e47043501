#pragma once
#include "avatar/CharacterOutfit.h"
#include "avatar/CharacterPalette.h"
#include "avatar/IsoDirections.h"
#include "content/ImageQuality.h"

namespace Vaziza {

class CharacterSkeleton;
class ClothingAsset;
class ClothingPaletteMap;
struct ClothingSlot;

struct CharacterDrawingOptions {
  CharacterSide Side = CharacterSide::Front;
  ImageQuality Quality = ImageQuality::Standard;
  Ref<const ClothingPaletteMap> Colors{};  // over those of the outfit
  std::optional<ItemRarity> Rarity{};      // drawn in its colours, where the skeleton has some
  bool IsVibrant = false, NoLightMode = false;
  // Told which slot of the skeleton it is, and whether that is usually shown.
  std::function<bool(uint64_t slotRuntimeId, bool isShown, const ClothingSlot& art)> IsLeftOut{};
};

// What an outfit is drawn from, seen from one side: sorted by the slots of the skeleton, from back to front, in the
// colours in which it is worn. What can't be loaded is left out.
class CharacterDrawing {
 public:
  static Task<CharacterDrawing> LoadAsync(CharacterOutfit outfit, CharacterDrawingOptions options);

  // The outfit's own, then those that clothes have brought along; none of them where one could not be used.
  std::vector<Ref<const CharacterSkeleton>> Skeletons;
  std::vector<Ref<const ClothingAsset>> Clothes;
  bool IsComplete = true;  // all that is worn could be had
  std::vector<CharacterRasterizer::Group> Groups;  // each is a slot of a skeleton, with the area of all that lies on it
  std::vector<CharacterRasterizer::Slot> Slots;    // what is drawn there

 private:
  struct Piece {
    ClothingEntity Entity;
    Ref<const ClothingDescriptor> Descriptor;
    Ref<const ClothingAsset> Asset{};
    size_t Skeleton = 0;  // on which it lies
  };
  struct Layer {
    size_t Skeleton, Piece;
    int Slot, Order;
    const ClothingSlot* Art;
    bool IsHidden;
  };

  Task<> LoadClothes(const Outfit& outfit, ImageQuality quality);
  Task<> LoadItemSkeletons();
  void Arrange(const CharacterDrawingOptions& options);
  bool IsHidden(const Layer& layer, CharacterSide side) const;
  ColorSwaps MakeSwaps(const Piece& piece, const CharacterDrawingOptions& options) const;
  // The palette and row in which something is drawn as `type`; what is worn as that may be none.
  struct Coloring {
    const CharacterPalette* Palette;
    ColorId Row;
    bool IsCustom = false;
  };
  Coloring ColoringOf(ClothingType type, const Piece* worn, const CharacterDrawingOptions& options,
                      std::optional<ItemRarity> rarity) const;
  ColorSwaps MakeLegacySwaps(const Piece& piece, const CharacterDrawingOptions& options) const;
  ColorId ColorOf(ClothingType type, const Piece& piece, const CharacterDrawingOptions& options) const;

  std::vector<Piece> _pieces;
  std::vector<ColorSwaps> _swaps;  // of each piece
};

}  // namespace Vaziza
