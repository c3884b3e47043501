#pragma once

// What analytics call items and their categories. AnalyticsName of items and types of items: items/ItemTypes.h.
namespace Vaziza {

class GameItem;

std::string AnalyticsName(fbs::clothing::ClothingType type);
std::string AnalyticsName(fbs::furniture::FurnitureType type);
// Its id; for currencies and the like the type, perhaps with how much it is: "20 Gold".
std::string AnalyticsItemId(const GameItem& item, bool withAmount);

}  // namespace Vaziza
