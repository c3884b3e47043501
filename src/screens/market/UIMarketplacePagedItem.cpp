/*
 * Pages through the items of a MarketplaceItemsProvider that it shares with the list it was opened
 * from. Reaching the last page makes the provider fetch, its Loaded signal leads to AddPages, and
 * the new items become pages behind the present ones. Page and item have the same index
 * throughout.
 */
#include "screens/market/UIMarketplacePagedItem.h"

#include "screens/market/MarketplaceItemsProvider.h"
#include "screens/market/UIMarketplaceItem.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

VIEW_CLASS(UIMarketplacePagedItem, UINavigationView)

Ref<UIMarketplacePagedItem> UIMarketplacePagedItem::Instantiate(int index, Ref<MarketplaceItemsProvider> items) {
  auto pager = UIView::Instantiate<UIMarketplacePagedItem>();
  pager->_items = std::move(items);
  // Takes a plain pointer, since a Ref kept by the pager's own connection would keep the pager
  // alive.
  pager->_loaded = pager->_items->Loaded.Add([self = pager.get()] { self->AddPages(); });
  pager->_pageView->IsSettingPageDeferred = true;
  pager->AddPages();
  // The pages have to be added first, or there would be none at this index to go to.
  pager->_pageView->SetPage(index, false);
  return pager;
}

void UIMarketplacePagedItem::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().Style = UINavigationBarStyle::TransparentOverlay;
  NavigationItem().SetRight(UIWallet::Instantiate(WalletConfig::Gold()));
}

void UIMarketplacePagedItem::Bind() {
  _pageView->SetProvider(this);
  _pageView->RegisterCallback<PageDidChange>([this] { LoadMoreIfNeeded(); }).Keep();
}

void UIMarketplacePagedItem::OnDispose() {
  UINavigationView::OnDispose();
  // Sold out items leave the list only now, as removing one earlier would shift the indices the
  // pages go by. There are no items yet if the view is disposed before Instantiate has set them.
  if (_items) _items->LeaveOutSoldOut();
}

Ref<UIView> UIMarketplacePagedItem::ViewForPage(int index) {
  return UIMarketplaceItem::Instantiate(_items->Items().at(static_cast<size_t>(index)));
}

void UIMarketplacePagedItem::AddPages() {
  // With 40 items and 20 pages, 20 are added. A list that hasn't grown changes nothing.
  const int more = static_cast<int>(_items->Items().size()) - _pageView->PageCount();
  if (more > 0) _pageView->PerformUpdates([&] { _pageView->AddPages(more); });
}

void UIMarketplacePagedItem::LoadMoreIfNeeded() {
  const bool isLast = _pageView->PageIndex() == _pageView->PageCount() - 1;
  if (isLast && _items->Cells()) _items->Fetch();  // the list below is still there
}

}  // namespace Vaziza::UI
