/*
 * Defines the choices for filtering and sorting items, and maps a chosen colour both to the tag
 * that items carry and to the colour to paint it with.
 */
#pragma once
#include "device/Palettes.h"

// By what lists of items can be filtered and sorted.
namespace Vaziza::FilterTypes {

enum class ColorType : int32_t { All, Red, Orange, Yellow, Green, Blue, Purple, Pink, Brown, Black, White, Grey };
// Counts All as well as the eleven real colours; keep it in step with the enum.
constexpr int ColorTypeCount = 12;
enum class OwnershipType : int32_t { All, Owned, NotOwned };
enum class SortType : int32_t { LastUsed, LastAcquired, Rarity, Type };

// What the descriptors of items have; none for all colours.
constexpr std::optional<fbs::item::ColorTag> ToColorTag(ColorType color) {
  // All has no tag, which shifts the rest by one: Red is 1 here and becomes tag 0, Grey is 11 and
  // becomes 10. The order of the colours must therefore follow ColorTag.
  if (color == ColorType::All) return std::nullopt;
  return static_cast<fbs::item::ColorTag>(static_cast<int>(color) - 1);
}

constexpr Color ToColor(ColorType color) {
  using UI::Basic;
  switch (color) {
    case ColorType::Orange: return Basic::Orange;
    case ColorType::Yellow: return Basic::Yellow;
    case ColorType::Green: return Basic::Green;
    case ColorType::Blue: return Basic::Blue;
    case ColorType::Purple: return Basic::Purple;
    case ColorType::Pink: return Basic::Pink;
    case ColorType::Brown: return Basic::Brown;
    case ColorType::Black: return Basic::Black;
    case ColorType::White: return UI::DarkBasic::White;
    case ColorType::Grey: return Basic::Grey;
    // Serves Red, and also All, which has no colour of its own.
    default: return Basic::Red;
  }
}

}  // namespace Vaziza::FilterTypes
