/*
 * Shows a page of the shop as tabs, the featured one first and then one for each of its item tabs.
 * Load fetches the page, ShowTabs makes the titles and adds the pages, and the tab view asks this
 * class for their content. Index 0 therefore means the featured page throughout, and index n means
 * ItemTabs[n - 1].
 */
#include "screens/shop/UITabbedShop.h"

#include "l10n/strings/screens/shop.h"
#include "screens/shop/UIShopFeatured.h"
#include "screens/shop/UIShopItems.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopPage.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/pages/PageEvents.h"
#include "ui/pages/UINavigationController.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

VIEW_CLASS(UITabbedShop, UINavigationView)

using TitleMode = UITabPageTitleView::UnseenIndicatorMode;

static LocalizedString NameOf(Shop::ShopPageIdentifier page) {
  using enum Shop::ShopPageIdentifier;
  switch (page) {
    case Clothes: return Strings::clothes;
    case Furniture: return Strings::furniture;
    case Grabs: return Strings::grabs;
    default: return Strings::shop;
  }
}

Ref<UITabbedShop> UITabbedShop::Instantiate(Shop::ShopPageIdentifier page) {
  auto view = UIView::Instantiate<UITabbedShop>();
  view->_shopPageId = page;
  view->NavigationItem().SetTitle(NameOf(page));
  return view;
}

bool UITabbedShop::DuplicatesView(const UINavigationView& other) const {
  const auto* shop = dynamic_cast<const UITabbedShop*>(&other);
  return shop && shop->_shopPageId == _shopPageId;
}

void UITabbedShop::Bind() {
  NavigationItem().SetRight(UIWallet::Instantiate(WalletConfig::Gold()));
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  _failed->SetDisplay(false);
  // No pages are added before ShowTabs, which matters because the provider methods read _shopPage
  // and _tabViews.
  _tabPageView->SetProvider(this);
}

void UITabbedShop::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (!_shopPage) Load();
  WhileDisplayed(Indicators::Follow([this](auto& unseen) {
    // Until the page has loaded there are no titles, so TabAt is not called without a _shopPage.
    for (size_t i = 0; i < _tabViews.size(); ++i) _tabViews[i]->UpdateUnseenCount(unseen.CountNewItems(TabAt(int(i))));
  }));
}

void UITabbedShop::Load() {
  _failed->SetDisplay(false);
  RunAsync(UIFailedCell::Explaining(*_failed, [this](Ref<AsyncContext>) -> Task<> {
    auto page = co_await Module::Get<IShopCatalogue>().GetShopPageAsync(_shopPageId);
    // A missing page leaves _shopPage empty, and the callback below then shows the cell to try
    // again.
    if (IsDisposed() || !page) co_return;
    _shopPage = std::move(page);
    ShowTabs();
  }), {.modal = false, .disable = false, .callback = [this] { _failed->SetDisplay(!_shopPage); }});
}

void UITabbedShop::ShowTabs() {
  EnableInClassList("tabbed-shop--single-page", _shopPage->ItemTabs.empty());
  _tabViews.clear();
  const auto* indicators = Module::TryGet<Indicators::IUnseenIndicatorsManager>();
  // One more than there are item tabs, for the featured page: three item tabs make four titles.
  for (int i = 0; i <= int(_shopPage->ItemTabs.size()); ++i) {
    _tabViews.push_back(UITabPageTitleView::Instantiate(TabTitleForPage(i), i == 0 ? TitleMode::Count : TitleMode::Dot));
    // New titles get their count now, as Follow may have begun before they were made.
    if (indicators) _tabViews.back()->UpdateUnseenCount(indicators->Unseen().CountNewItems(TabAt(i)));
  }
  // The titles must be complete by now, since TabForPage takes them from _tabViews.
  _tabPageView->PerformUpdates([this] {
    _tabPageView->RemoveAllPages();
    _tabPageView->AddPages(int(_tabViews.size()));
  });
}

Indicators::ShopTab UITabbedShop::TabAt(int index) const {
  const auto page = Shop::ToRawId(_shopPageId);
  // The featured page has no entry in ItemTabs, so the id of the page serves as its tab id.
  return {page, index == 0 ? page : _shopPage->ItemTabs[index - 1].TabId};
}

Ref<UIView> UITabbedShop::ViewForPage(int index) {
  if (index > 0) return UIShopItems::Instantiate(_shopPageId, _shopPage->ItemTabs[index - 1].TabId);
  auto featured = UIShopFeatured::Instantiate(_shopPageId, _shopPage);
  // A bare pointer, as the callback is registered on this same view: a Ref could keep it alive
  // through itself.
  featured->RegisterCallback<PageReset>([page = featured.get()](auto&) { page->Reset(); }).Keep();
  return featured;
}
Ref<UITabbedShop::VisualElement> UITabbedShop::TabForPage(int index) { return _tabViews[index]; }
std::string UITabbedShop::TabTitleForPage(int index) {
  return index == 0 ? std::string(Strings::featured) : _shopPage->ItemTabs[index - 1].Title;
}

void UITabbedShop::Reset() {
  if (auto* stack = NavigationController()) stack->Reset();
  // On an item tab the cast gives null, and that tab is left as it is.
  if (auto* featured = dynamic_cast<UIShopFeatured*>(_tabPageView->Page().get())) featured->Reset();
}

}  // namespace Vaziza::UI
