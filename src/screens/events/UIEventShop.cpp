/*
 * Fills the event's shop page with a banner for its item collection and a row of machine banners.
 * Each update of the event's info or theme runs Show again, which throws the old content away and
 * builds it anew, while WithLucky decides what goes into the row.
 */
#include "screens/events/UIEventShop.h"

#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "screens/shop/ShopLinkNavigator.h"
#include "screens/shop/UIShopBannerCell.h"
#include "shop/ShopPageLink.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventGrabs, UIView)
VIEW_CLASS(UIEventShop, UIView)

Ref<UIEventGrabs> UIEventGrabs::Instantiate(const Links& links) {
  auto row = UIView::Instantiate<UIEventGrabs>();
  // Shared by the cells of the row, so a tap on a second banner shortly after the first is
  // throttled as well.
  const auto throttler = std::make_shared<Throttler>(1.f);  // the window takes a while to open
  for (auto& link : links) {
    auto cell = UIShopBannerCell::Instantiate([throttler](auto& link) {
      throttler->ThrottledAction = [link] { ShopLinkNavigator::OpenLink(*link, NavigationWindowType::Modal); };
      throttler->Invoke();
    });
    cell->BindShopPageLink(link);
    row->_container->Add(std::move(cell));
  }
  return row;
}

UIEventGrabs::Links UIEventGrabs::WithLucky(Links links, const Events::EventInfo* info) {
  const auto lucky = info ? info->LuckyGacha : nullptr;
  const auto isLucky = [&](auto& link) { return link->LinkId == lucky->LinkId; };
  // lucky is tested first because isLucky dereferences it; a machine already featured isn't added
  // twice.
  if (lucky && std::ranges::none_of(links, isLucky)) links.push_back(lucky);
  return links;
}

void UIEventShop::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Events::EventInfoUpdated>([this](auto&) { Show(); });
  ListenWhileDisplayed<Events::EventThemeUpdated>([this](auto&) { Show(); });
  Show();
}

void UIEventShop::Show() {
  const auto* manager = Events::EventManager::Instance();
  const auto event = manager ? manager->ActiveEvent() : nullptr;
  const auto theme = event ? event->ThemeToShow() : nullptr;
  // Without a theme the method leaves before clearing, so what was shown last stays.
  if (!theme) return;
  ClearAndDisposeChildren(*_content);
  const auto info = manager->Info();
  if (info && info->ItemCollection) {
    auto cell = UIShopBannerCell::Instantiate();
    cell->BindItemCollection(*info->ItemCollection);
    _content->Add(std::move(cell));
  }
  const auto links = UIEventGrabs::WithLucky(theme->FeaturedGachas, info.get());
  if (!links.empty()) _content->Add(UIEventGrabs::Instantiate(links));
}

}  // namespace Vaziza::UI
