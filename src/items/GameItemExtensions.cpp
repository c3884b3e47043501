/*
 * Answers what a user can do with a GameItem: buy, recycle, swap, try on, open or add to a
 * collection. Most answers combine the item's type with its descriptor, looked up by id, and its
 * metadata. When a descriptor is not here, the lookups give none and the answer is mostly no or
 * empty. Questions about ownership go to the inventory by the item's key instead.
 */
#include "items/GameItemExtensions.h"

#include "avatar/CharacterManager.h"
#include "avatar/ClothingDescriptor.h"
#include "core/Log.h"
#include "items/Container.h"
#include "items/IDescriptors.h"
#include "items/IInventoryManager.h"
#include "items/SetDescriptor.h"
#include "l10n/strings/items.h"
#include "world2d/furniture/FurnitureDescriptor.h"

namespace Vaziza {

using Kind = GameItemType;

std::optional<ShopAttributes> GetShopAttributes(const GameItem& item) {
  switch (item.Type) {
    case Kind::Clothing: case Kind::Emote: case Kind::Furniture: case Kind::Pet: case Kind::ProfileBackground:
    case Kind::Container: case Kind::Collectible: break;
    // Types that have no shop attributes leave before the lookup, so that they don't cause the
    // error below.
    default: return std::nullopt;
  }
  const auto descriptor = item.Descriptor();
  if (descriptor) return descriptor->ShopAttributes;
  // Collectibles may lack a descriptor without it being logged as an error.
  if (item.Type != Kind::Collectible) {
    Log::Error("Missing descriptor for item {} of type {}", item.Id, AnalyticsName(item.Type));
  }
  return std::nullopt;
}

namespace {

// Needs the same key, not just the same id: a bound item doesn't find an unbound stack.
Ref<Item> FindOwned(const GameItem& item) {
  auto* inventory = Module::TryGet<IInventoryManager>();
  return inventory ? inventory->Find(item.Key()) : nullptr;
}

}  // namespace

std::optional<Clock::Utc> GetAcquiredAt(const GameItem& item) {
  // Other types give none even if the user owns them.
  if (!item.IsStarrable() && item.Type != Kind::Set) return std::nullopt;
  const auto owned = FindOwned(item);
  return owned ? std::optional(owned->AcquiredAt) : std::nullopt;
}

bool IsNewlyAcquired(const GameItem& item) {
  const auto acquiredAt = GetAcquiredAt(item);
  // The counts must match: if the user had 2 and a reward brings 1 more, the stack holds 3, the
  // item says 1, and it is not new.
  return acquiredAt && FindOwned(item)->Count() == item.Amount &&
         Clock::Current().UtcNow() < *acquiredAt + std::chrono::minutes(5);
}

// A set is not a part of itself, even if it carries the metadata.
bool IsPartOfSet(const GameItem& item) {
  return item.Type != Kind::Set && item.Metadata && item.Metadata->SetMetadata;
}

bool CanBeAddedToCollection(const GameItem& item) {
  return !IsPartOfSet(item) && !item.IsNFT() && CanBeAddedToCollection(item.Type);
}

bool IsRecyclable(const GameItem& item) {
  const auto descriptor = item.Descriptor();
  // Needs a sell price, so an item whose descriptor is not here can't be recycled.
  return descriptor && descriptor->ShopAttributes && descriptor->ShopAttributes->SellPrice && !IsPartOfSet(item) &&
         IsDiscardable(item.Type) && !item.IsNFI();
}

bool IsSwappableInGacha(const GameItem& item, std::span<const ItemRarity> swappableRarities) {
  if (item.IsCurrency() || item.Type == Kind::Collectible || item.Type == Kind::Furniture) return false;
  // An empty list of rarities makes nothing swappable.
  return item.Type != Kind::Pet && !item.IsNFT() && !item.IsNFI() &&
         std::ranges::count(swappableRarities, item.Rarity) > 0;
}

bool IsPetNametag(const GameItem& item) {
  const auto clothing = item.Type == Kind::Clothing ? FindDescriptor<ClothingDescriptor>(item.Id) : nullptr;
  return clothing && clothing->ClothingType == ClothingType::Nametag;
}

// Looks at furniture first, since the type alone can't tell a gold bar from a chair.
std::string_view AnalyticsName(const GameItem& item) {
  const auto furniture = FindDescriptor<FurnitureDescriptor>(item.Id);
  return furniture && furniture->FurnitureType == FurnitureType::GoldBar ? "Gold Bar" : AnalyticsName(item.Type);
}

// Only clothing needs the descriptor, to rule out nametags, which go on pets. A null one gives no
// button for clothing, while the other types ignore it.
std::optional<TryOnButton> GetTryOnButton(Kind type, const ItemDescriptor* descriptor) {
  const auto* clothing = dynamic_cast<const ClothingDescriptor*>(descriptor);
  const TryOnButton wear{Strings::try_it_on, "icon-closet"};
  switch (type) {
    case Kind::Clothing:
      return clothing && clothing->ClothingType != ClothingType::Nametag ? std::optional(wear) : std::nullopt;
    case Kind::Set: return wear;
    case Kind::Emote: return TryOnButton{Strings::preview, "icon-emote-animation"};
    case Kind::ProfileBackground: return TryOnButton{Strings::preview_background, "icon-background"};
    default: return std::nullopt;
  }
}

bool ShowGetFromOtherPlaceButton(const GameItem& item) {
  // For clothing, being known and not a nametag decides, and the rule for its type is not asked.
  if (item.Type == Kind::Clothing) return FindDescriptor<ClothingDescriptor>(item.Id) && !IsPetNametag(item);
  return CanBeAddedToCollection(item.Type);
}

bool UseAltAppearance(const GameItem& item) {
  if (item.IsCurrency()) return !item.IsBlindBoxSpinCurrency();
  return item.Type == Kind::Collectible || item.Type == Kind::Furniture;
}

namespace {

// Folds the variants of a movement into one: each run animation becomes Run, and likewise for Jog
// and Walk. Names that match nothing and animations that are no movement give Unknown.
CharacterAnimationType MovementNamed(std::string_view name) {
  using enum CharacterAnimationType;
  for (auto& [known, type] : NamesOf(CharacterAnimationType())) {
    if (!EqualsIgnoreCaseAscii(known, name)) continue;
    if (CharacterManager::IsRunAnimation(type)) return Run;
    if (CharacterManager::IsJogAnimation(type)) return Jog;
    if (CharacterManager::IsWalkAnimation(type)) return Walk;
    return type == Idle ? Idle : Unknown;
  }
  return Unknown;
}

}  // namespace

std::vector<CharacterAnimationType> GetAnimationOverrides(const GameItem& item) {
  std::vector<std::string> clothes;
  if (item.Type == Kind::Clothing) clothes.push_back(item.Id);
  // Looked up whatever the type is; only the id of a set finds something.
  if (auto set = FindDescriptor<SetDescriptor>(item.Id)) {
    for (auto& piece : set->Clothing) clothes.push_back(piece.DescriptorId);
  }
  std::vector<CharacterAnimationType> movements;
  for (auto& id : clothes) {
    const auto descriptor = FindDescriptor<ClothingDescriptor>(id);
    // Pieces of a set that are not here are skipped, so the result may grow once they are.
    if (!descriptor) continue;
    for (auto& name : descriptor->AnimationOverrides) {
      const auto movement = MovementNamed(name);
      // Unknown counts as known already, which keeps it out of the list. Two pieces that override
      // run animations and one that overrides a walk give Run and Walk, in the order they were
      // found.
      const bool isKnown = movement == CharacterAnimationType::Unknown || std::ranges::count(movements, movement) > 0;
      if (!isKnown) movements.push_back(movement);
    }
  }
  return movements;
}

Ref<const Container> GetContainer(const GameItem& item) { return FindDescriptor<Vaziza::Container>(item.Id); }

bool IsContainerOf(const GameItem& item, std::initializer_list<fbs::container::ContainerType> types) {
  const auto container = GetContainer(item);
  return container && std::ranges::find(types, container->ContainerType) != types.end();
}

bool IsImmediatelyUsable(const GameItem& item) {
  // Of containers only gifts are kept back, as they are for somebody else. What is no container
  // counts only if it pays for a blind box spin.
  return GetContainer(item) ? !IsGift(item) : item.IsBlindBoxSpinCurrency();
}

}  // namespace Vaziza
