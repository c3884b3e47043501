/*
 * Filters the badges that servers send and gives each known one a text and a background colour. A
 * new badge needs a case in both switches, or it has neither.
 */
#include "shop/ShopBadge.h"

#include "device/Palettes.h"
#include "l10n/strings/shop.h"
#include "net/WireRead.h"

namespace Vaziza::Shop {

// FlatBuffers doesn't check values of enums, so a newer server may send numbers beyond MAX. They
// are dropped here, while the order and duplicates of the others stay.
std::vector<ShopBadge> ReadBadges(const flatbuffers::Vector<ShopBadge>* badges) {
  std::vector<ShopBadge> known;
  for (auto badge : Entries(badges)) {
    const auto one = ShopBadge(badge);
    if (one >= ShopBadge::MIN && one <= ShopBadge::MAX) known.push_back(one);
  }
  return known;
}

LocalizedString ToLocalizedString(ShopBadge badge) {
  switch (badge) {
    case ShopBadge::Event: return Strings::event;
    case ShopBadge::Limited: return Strings::limited;
    case ShopBadge::Sale: return Strings::sale;
    case ShopBadge::Recommended: return Strings::recommended;
    case ShopBadge::Featured: return Strings::featured;
    case ShopBadge::New: return Strings::_new;
    case ShopBadge::LimitedTime: return Strings::limited_time_reward;
    default: return LocalizedString::None;
  }
}

// Badges of similar meaning share a colour, so the colour alone doesn't tell Event from Limited.
Color ToBackgroundColor(ShopBadge badge) {
  switch (badge) {
    case ShopBadge::Event:
    case ShopBadge::Limited: return UI::Tertiary::Banana;
    case ShopBadge::Sale: return UI::Accents::Secondary;
    case ShopBadge::Recommended:
    case ShopBadge::Featured: return UI::Tertiary::Blueberry;
    case ShopBadge::New:
    case ShopBadge::LimitedTime: return UI::Tertiary::Dragonfruit;
    default: return Color::Clear();
  }
}

}  // namespace Vaziza::Shop
