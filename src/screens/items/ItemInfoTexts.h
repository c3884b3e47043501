#pragma once
#include "items/ItemInfoConfiguration.h"

// What is said about items, on their page and elsewhere.
namespace Vaziza {

struct CharacterDescriptor;

// --- What a use of the page leaves out

bool ShouldShowGetFromOtherPlaceButton(ItemInfoMode mode);
bool ShouldShowFavoriteButton(ItemInfoMode mode);
bool ShouldShowInspiredBy(ItemInfoMode mode);
bool ShouldShowHashtags(ItemInfoMode mode);

// --- Labels. Texts may be empty, and may have tags and links.

// In the order in which they are shown. The pet is what it is, or who wears it; it may be none.
std::vector<ItemInfoTextLabel> EnumerateItemLabels(const ItemInfoConfiguration& about, const CharacterDescriptor* pet);
Task<Ref<const CharacterDescriptor>> GetPetDescriptor(Ref<const GameItem> item);  // which may have to be fetched
std::string_view IconClass(const ItemInfoTextLabel& label);
std::string TitleString(const ItemInfoTextLabel& label, bool verbose);
std::string DescriptionString(const ItemInfoTextLabel& label);

// --- Others

std::string WithRarityColor(std::string_view text, ItemRarity rarity);
std::string FormatTradable(Clock::Utc becomesTradableAt);  // how long until then
using GachaBonusRewardType = ItemInfoConfiguration::GachaItemInfo::BonusType;
std::string BonusRewardName(GachaBonusRewardType type);
std::string BonusRewardDescription(GachaBonusRewardType type, const GameItem& item);

}  // namespace Vaziza
