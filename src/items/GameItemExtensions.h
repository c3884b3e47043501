#pragma once
#include "items/GameItem.h"
#include "l10n/LocalizedString.h"

// What can be done with items that are shown or exchanged.
namespace Vaziza {

enum class CharacterAnimationType : int32_t;
struct Container;
struct ShopAttributes;

std::optional<ShopAttributes> GetShopAttributes(const GameItem& item);
std::optional<Clock::Utc> GetAcquiredAt(const GameItem& item);  // by the user; none: not theirs
bool IsNewlyAcquired(const GameItem& item);  // all that the user has of it came within the last minutes
bool IsPartOfSet(const GameItem& item);
bool CanBeAddedToCollection(const GameItem& item);
bool IsRecyclable(const GameItem& item);
bool IsSwappableInGacha(const GameItem& item, std::span<const ItemRarity> swappableRarities);
bool ShowGetFromOtherPlaceButton(const GameItem& item);
bool IsPetNametag(const GameItem& item);
std::string_view AnalyticsName(const GameItem& item);  // of its type, where gold bars are one of their own
bool UseAltAppearance(const GameItem& item);
std::vector<CharacterAnimationType> GetAnimationOverrides(const GameItem& item);  // each kind of movement once

// How users see on themselves what they don't have yet. None for what can't be tried.
struct TryOnButton {
  Localization::LocalizedString Title;
  std::string_view IconClass;
};
std::optional<TryOnButton> GetTryOnButton(GameItemType type, const ItemDescriptor* descriptor);

// None for others.
Ref<const Container> GetContainer(const GameItem& item);
bool IsContainerOf(const GameItem& item, std::initializer_list<fbs::container::ContainerType> types);
inline bool IsDefaultContainer(const GameItem& item) {
  return IsContainerOf(item, {fbs::container::ContainerType::Default});
}
inline bool IsLootbox(const GameItem& item) { return IsContainerOf(item, {fbs::container::ContainerType::Lootbox}); }
inline bool IsGift(const GameItem& item) { return IsContainerOf(item, {fbs::container::ContainerType::Gift}); }
inline bool IsHatchable(const GameItem& item) {
  return IsContainerOf(item, {fbs::container::ContainerType::Hatchable});
}
inline bool IsLootboxOrHatchable(const GameItem& item) { return IsLootbox(item) || IsHatchable(item); }
inline bool IsImmediatelyOpenable(const GameItem& item) { return IsLootbox(item) || IsDefaultContainer(item); }
bool IsImmediatelyUsable(const GameItem& item);

}  // namespace Vaziza
