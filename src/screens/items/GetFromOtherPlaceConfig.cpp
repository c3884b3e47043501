/*
 * Builds menu entries that lead to another source of an item. Each factory joins a localized title
 * and an icon class with a deep link, which is kept as text until OpenDeepLink parses and
 * processes it.
 */
#include "screens/items/GetFromOtherPlaceConfig.h"

#include "analytics/ShopTracking.h"
#include "commands/DeepLink.h"
#include "commands/DeepLinkBuilder.h"
#include "commands/Shop.h"
#include "items/GameItem.h"
#include "l10n/strings/screens/items.h"

namespace Vaziza {

GetFromOtherPlaceConfig GetFromOtherPlaceConfig::Grab(std::string_view grabId) {
  return {Strings::get_from_blindbox, "icon-gacha-blindbox",
          DeepLinkBuilder::BuildGachaLink(grabId, NavigationWindowType::Fullscreen)};
}

GetFromOtherPlaceConfig GetFromOtherPlaceConfig::Marketplace(const GameItem& item) {
  return {Strings::get_from_marketplace, "icon-marketplace",
          DeepLinkBuilder::BuildMarketplaceItemLink(item.Id, item.Type, item.IsNFI())};
}

GetFromOtherPlaceConfig GetFromOtherPlaceConfig::SetSale(std::string_view saleId) {
  return {Strings::get_this_set, "icon-outfit-sets",
          DeepLinkBuilder::BuildSaleLink(saleId, ShopTracking::IapSaleSource::ItemModal)};
}

void GetFromOtherPlaceConfig::OpenDeepLink() const {
  // A link that can't be parsed does nothing, and the caller isn't told.
  if (const auto link = DeepLinkParser::Parse(DeeplinkUrl)) DeepLinkProcessor::Process(*link);
}

}  // namespace Vaziza
