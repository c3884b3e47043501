#include "items/GameItem.h"

namespace Vaziza {

using enum fbs::item::GameItemType;

bool GameItem::IsSimpleCurrency() const {
  switch (Type) {
    case Gold: case Bubbles: case Grab: case Energy: case LuckyTokens: case PromoTokens: case RoomBoostTokens:
    case RoomVoiceTokens: case QuillCoins: case Cash: return true;
    default: return false;
  }
}

bool IsSwappableInGacha(const GameItem& item, std::span<const fbs::item::ItemRarity> swappableRarities) {
  if (item.IsCurrency() || item.Type == Collectible || item.Type == Furniture || item.Type == Pet) return false;
  return !item.IsNFT() && !item.IsNFI() && std::ranges::count(swappableRarities, item.Rarity) > 0;
}

}  // namespace Vaziza
