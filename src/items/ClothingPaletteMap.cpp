#include "items/ClothingPaletteMap.h"

#include "core/HashBuilder.h"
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

}  // namespace Vaziza
