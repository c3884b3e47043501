#pragma once
#include "avatar/ColorId.h"
#include "core/Constants.h"
#include "items/ClothingType.h"

namespace Vaziza {

class HashBuilder;
struct ClothingEntity;

// The colours of one character: of its skin, its hair, its eyes, each by the type of clothing.
class ClothingPaletteMap {
 public:
  ClothingPaletteMap() { _colors.fill(ColorId::Invalid); }

  ColorId operator[](ClothingType type) const { return GetColor(type); }
  ColorId GetColor(ClothingType type, std::optional<ColorId> otherwise = {}) const;
  bool HasColor(ClothingType type) const { return Find(type).IsValid(); }
  void Set(ClothingType type, ColorId color);  // tells ClothingPaletteChanged
  void SetNoNotify(ClothingType type, ColorId color);
  void AddTo(HashBuilder& hash) const;

 private:
  ColorId Find(ClothingType type) const;
  std::array<ColorId, Constants::ClothingTypeCount> _colors;
};

// Those that stay whatever one puts on: of skin, eyes, hair, brows, beard and mouth. All other clothes bring their own.
ClothingPaletteMap ColorsThatStay(std::span<const ClothingEntity> worn);

}  // namespace Vaziza
