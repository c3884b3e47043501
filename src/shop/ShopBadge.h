#pragma once
#include "l10n/LocalizedString.h"

namespace Vaziza::Shop {

// What links, collections and gachas are marked with.
using fbs::shop::ShopBadge;

std::vector<ShopBadge> ReadBadges(const flatbuffers::Vector<ShopBadge>* badges);  // without those that only newer servers know
LocalizedString ToLocalizedString(ShopBadge badge);
Color ToBackgroundColor(ShopBadge badge);  // clear for None, which is never shown

inline bool HasBadge(const std::vector<ShopBadge>& badges, ShopBadge badge) {
  return std::ranges::find(badges, badge) != badges.end();
}

}  // namespace Vaziza::Shop
