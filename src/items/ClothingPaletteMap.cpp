/*
 * Keeps one colour for each clothing type in a fixed array, where Invalid marks a type without
 * one. Lookups fall back to a default, and Set tells listeners of a change, while SetNoNotify
 * serves to fill a map quietly.
 */
#include "items/ClothingPaletteMap.h"

#include "avatar/ClothingDescriptor.h"
#include "core/HashBuilder.h"
#include "items/ClothingEntity.h"
#include "shop/ShopSignals.h"

namespace Vaziza {

ColorId ClothingPaletteMap::Find(ClothingType type) const {
  const auto index = static_cast<size_t>(type);
  return index < _colors.size() ? _colors[index] : ColorId::Invalid;
}

ColorId ClothingPaletteMap::GetColor(ClothingType type, std::optional<ColorId> otherwise) const {
  const auto color = Find(type);
  return color.IsValid() ? color : otherwise.value_or(ColorId::Default);
}

void ClothingPaletteMap::Set(ClothingType type, ColorId color) {
  // The range is checked first: for an unknown type Find gives Invalid, and a signal would go out
  // for a colour that is stored nowhere.
  if (static_cast<size_t>(type) >= _colors.size() || Find(type) == color) return;  // newer servers know more types
  SetNoNotify(type, color);
  Signal::Dispatch(Signals::ClothingPaletteChanged{this, type, color});
}

void ClothingPaletteMap::SetNoNotify(ClothingType type, ColorId color) {
  const auto index = static_cast<size_t>(type);
  if (index < _colors.size()) _colors[index] = color;
}

void ClothingPaletteMap::AddTo(HashBuilder& hash) const {
  for (auto color : _colors) hash.AddInt(color);
}

ClothingPaletteMap ColorsThatStay(std::span<const ClothingEntity> worn) {
  using enum ClothingType;
  ClothingPaletteMap colors;
  for (auto& [piece, descriptor] : WithDescriptors(worn)) {
    const auto type = descriptor->ClothingType;
    if (type == Body || type == Eye || type == HairBack || type == HairFront || type == Mouth || type == Eyebrow) {
      colors.SetNoNotify(type, piece.ColorId);
    }
    // The beard follows the brows. With brows of colour 3 and a beard of colour 7 both end up as
    // 3, since the beard's own colour is not read above.
    if (type == Eyebrow) colors.SetNoNotify(FaceHair, piece.ColorId);
  }
  return colors;
}

}  // namespace Vaziza
