#pragma once

// The types of clothing and their groups, and the rules of each.
namespace Vaziza {

namespace Localization {
struct LocalizedString;
}

using fbs::clothing::ClothingGroupType;
using fbs::clothing::ClothingType;

// Types that only newer servers know are accessories without any rule.
ClothingGroupType ToClothingGroupType(ClothingType type);
bool IsFaceItem(ClothingType type);
bool IsHeadItem(ClothingType type);
bool IsOnHeadItem(ClothingType type);
bool IsNeckItem(ClothingType type);
bool IsBodyItem(ClothingType type);
bool IsDeselectable(ClothingType type);  // others can only be replaced, not taken off
bool IsStackable(ClothingType type);     // several can be worn
bool IsTop(ClothingType type);
bool IsBottom(ClothingType type);
bool IsFullBody(ClothingType type);
bool IsLinked(ClothingType type);             // comes and goes with another piece: the hair behind the head
ClothingType ToLinkedType(ClothingType type);  // has the same colour; mostly the type itself

std::vector<ClothingType> ToClothingTypes(ClothingGroupType group);
Localization::LocalizedString DisplayName(ClothingGroupType group);
Localization::LocalizedString ClosetDisplayName(ClothingGroupType group);

}  // namespace Vaziza
