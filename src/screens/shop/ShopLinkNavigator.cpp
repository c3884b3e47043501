/*
 * Opens what a shop link points to, passing along analytics data that names the drop. The deep
 * link is tried first; if it cannot be parsed or gives none of the three known commands, the
 * link's category decides.
 */
#include "screens/shop/ShopLinkNavigator.h"

#include "analytics/ShopTracking.h"
#include "commands/AppCommandScheduler.h"
#include "commands/DeepLink.h"
#include "core/Log.h"
#include "shop/ShopPageLink.h"

namespace Vaziza::ShopLinkNavigator {

using ShopTracking::DropAnalyticsData;

void OpenLink(const Shop::ShopPageLink& link, NavigationWindowType window) {
  if (link.HasEnded()) return;
  if (!OpenDeepLink(link.DeepLinkUrl, link.LinkId, link.Title, window)) FallbackNavigate(link);
}

bool OpenDeepLink(const std::string& url, const std::string& dropId, const std::string& dropTitle,
                  NavigationWindowType window) {
  const auto link = DeepLinkParser::Parse(url);
  if (!link) return false;
  // An address without an id in its query is still followed; the analytics data then carries an
  // empty id.
  const auto id = link->Query.find("id");
  const auto drop = std::make_shared<const DropAnalyticsData>(
      DropAnalyticsData{dropId, url, id == link->Query.end() ? "" : id->second, dropTitle});
  const auto command = DeepLinkProcessor::ParseCommand(*link);
  // The parsed command knows nothing of the drop, so each kind is built anew with the drop data
  // added. Only the gacha popup makes use of the window.
  if (const auto* gacha = command.As<OpenGachaPopup>()) {
    ExecuteCommand(OpenGachaPopup{gacha->GachaId, window, drop});
  } else if (const auto* collection = command.As<RouteToItemCollection>()) {
    ExecuteCommand(RouteToItemCollection{.CollectionId = collection->CollectionId, .DropAnalyticsData = drop});
  } else if (const auto* sale = command.As<RouteToSale>()) {
    ExecuteCommand(RouteToSale{sale->SaleId, sale->Source, drop});
  } else {
    Log::Warning("ShopLinkNavigator: the drop {} leads nowhere in the shop", dropId);
    return false;
  }
  return true;
}

void FallbackNavigate(const Shop::ShopPageLink& link) {
  // With no address to go by, the link's own id serves as both drop id and target id, and the
  // address stays empty.
  const auto drop =
      std::make_shared<const DropAnalyticsData>(DropAnalyticsData{link.LinkId, {}, link.LinkId, link.Title});
  if (link.Category == fbs::shop::ShopPageLinkCategory::Gacha) {
    return void(ExecuteCommand(OpenGachaPopup{link.LinkId, NavigationWindowType::Fullscreen, drop}));
  }
  ScheduleCommand(RouteToItemCollection{link.LinkId, link.Stock, drop});
}

}  // namespace Vaziza::ShopLinkNavigator
