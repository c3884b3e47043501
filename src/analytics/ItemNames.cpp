/*
 * Turns clothing, furniture and items into the texts that analytics use, with "Other" for types
 * beyond the known range.
 */
#include "analytics/ItemNames.h"

#include "items/GameItem.h"

namespace Vaziza {

using fbs::clothing::ClothingType;
using fbs::furniture::FurnitureType;

std::string AnalyticsName(ClothingType type) {
  if (type < ClothingType::Bag || type > ClothingType::Sock) return "Other";
  std::string name;
  for (char letter : std::string_view(EnumNameClothingType(type))) {  // "FaceHair": "Face Hair"
    // A capital gets a space before it unless it is the first letter.
    if (!name.empty() && letter >= 'A' && letter <= 'Z') name += ' ';
    name += letter;
  }
  return name;
}

std::string AnalyticsName(FurnitureType type) {
  return type > FurnitureType::Backdrop ? "Other" : EnumNameFurnitureType(type);
}

std::string AnalyticsItemId(const GameItem& item, bool withAmount) {
  using enum GameItemType;
  // These are told apart by id, so withAmount changes nothing for them.
  if (item.Type == Clothing || item.Type == Emote || item.Type == Furniture) return item.Id;
  const std::string name(AnalyticsName(item.Type));
  return withAmount ? fmt::format("{} {}", item.Amount, name) : name;
}

}  // namespace Vaziza
