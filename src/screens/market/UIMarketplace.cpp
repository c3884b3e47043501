/*
 * Shows the marketplace as three tabs and is itself their provider. Instantiate chooses the first
 * tab from the route, while TabForPage and ViewForPage build title and content for an index. As
 * long as the page is displayed, the count of the user's unseen listings goes to the title of the
 * last tab.
 */
#include "screens/market/UIMarketplace.h"

#include "l10n/strings/screens/market.h"
#include "screens/market/UIMarketplaceAllListings.h"
#include "screens/market/UIMarketplaceFeatured.h"
#include "screens/market/UIMarketplaceMyListings.h"
#include "social/UnseenIndicators.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMarketplace, UINavigationView)

Ref<UIMarketplace> UIMarketplace::Instantiate(Route route) {
  auto page = UIView::Instantiate<UIMarketplace>();
  // Stored before the pages are added, because ViewForPage reads it to choose the category.
  page->_route = route;
  page->_tabPageView->SetProvider(page.get());
  page->_tabPageView->PerformUpdates([&] { page->_tabPageView->AddPages(3); });
  // AllListingsEmotes has no tab of its own: it falls through to all listings, where ViewForPage
  // starts with the emotes.
  const auto first = route == Route::Featured     ? MarketplacePage::Featured
                     : route == Route::MyListings ? MarketplacePage::MyListings
                                                  : MarketplacePage::AllListings;
  // The enum value is the index of the page: 0, 1 and 2. The titles in TabForPage and the number
  // of pages added above have to keep to that order.
  page->_tabPageView->SetPage(static_cast<int>(first), false);
  return page;
}

void UIMarketplace::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().SetTitle(Strings::marketplace);
  NavigationItem().SetRight(UIWallet::Instantiate(WalletConfig::Gold()));
}

void UIMarketplace::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  WhileDisplayed(Indicators::Follow([this](auto& unseen) {
    // The tab exists only once TabForPage has been asked for it.
    if (_myListingsTab) _myListingsTab->UpdateUnseenCount(unseen.UnseenMyMarketplaceListings);
  }));
}

Ref<Engine::VisualElement> UIMarketplace::TabForPage(int index) {
  const std::string titles[] = {Strings::featured, Strings::all_listings, Strings::my_listings};
  auto tab = UITabPageTitleView::Instantiate(titles[static_cast<size_t>(index)],
                                             UITabPageTitleView::UnseenIndicatorMode::Count);
  if (MarketplacePage(index) == MarketplacePage::MyListings) _myListingsTab = tab;
  return tab;
}

Ref<UIView> UIMarketplace::ViewForPage(int index) {
  switch (MarketplacePage(index)) {
    case MarketplacePage::Featured: return UIView::Instantiate<UIMarketplaceFeatured>();
    case MarketplacePage::AllListings:
      return UIMarketplaceAllListings::Instantiate(_route == Route::AllListingsEmotes
                                                       ? Shop::MarketplaceCategoryType::Emotes
                                                       : Shop::MarketplaceCategoryType::All);
    case MarketplacePage::MyListings: return UIView::Instantiate<UIMarketplaceMyListings>();
  }
  // Reached only by an index outside 0 to 2.
  throw Error(fmt::format("The marketplace has no page {}", index));
}

}  // namespace Vaziza::UI
