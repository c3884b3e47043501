/*
 * Lists the boxes that can be given to one user, page by page from the shop catalogue, with shop
 * links beside them. Pressing a box opens a preview, which leads on to the send page. While it
 * lives, the picker also registers its user with the item shop as the one being gifted. An
 * inventory change refreshes the list, and a gift sent to this user marks the picker as done, so
 * that it closes when it is next displayed.
 */
#include "screens/gifts/UIGiftPicker.h"

#include "items/InventorySignals.h"
#include "items/RewardSignals.h"
#include "l10n/strings/screens/gifts.h"
#include "screens/gifts/UIGiftPreview.h"
#include "screens/gifts/UISendGift.h"
#include "screens/profile/UIItemGrid.h"
#include "screens/shop/ShopLinkNavigator.h"
#include "screens/shop/UIShopBannerCell.h"
#include "shop/CashShop.h"
#include "shop/IItemShop.h"
#include "shop/IShopCatalogue.h"
#include "shop/ShopPageLink.h"
#include "ui/UIViewExtensions.h"
#include "ui/items/UIItemCardRecyclable.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionAsyncProvider.h"
#include "ui/lists/UIEmptyState.h"
#include "ui/lists/UIPullToRefresh.h"
#include "ui/rewards/RewardItem.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

VIEW_CLASS(UIGiftPicker, UINavigationView)

class UIGiftPicker::Provider final : public UICollectionAsyncProvider<Ref<ContainerItem>> {
 public:
  explicit Provider(UIGiftPicker& page) : _page(page) {}

 private:
  Task<Result> FetchPageAsync(PageRequest request) override {
    auto found = co_await Module::Get<IShopCatalogue>().GetGiftPage(request.Index);
    // Links are taken from the first page only, so scrolling on does not rebuild the banners,
    // while a refresh does. The picker may have been disposed during the wait, and then its
    // elements must not be touched.
    if (request.Index == 0 && !_page.IsDisposed()) {
      // Kept for EmptyCell, which offers the way to the shop only if there was a link.
      _shop = found.Links.empty() ? nullptr : found.Links.front();
      ClearAndDisposeChildren(*_page._pageLinks);
      for (auto& link : found.Links) {
        auto banner = UIShopBannerCell::Instantiate();
        banner->BindShopPageLink(link);
        _page._pageLinks->Add(banner);
      }
    }
    co_return PrefetchResult(std::move(found.Items), found.HasMore);
  }
  Ref<UIView> AsyncCellForIndex(int) override { return UIItemCardRecyclable::Instantiate(UIItemCardOptions::Default); }
  void BindCell(UIView& cell, int index) override {
    UICollectionAsyncProvider::BindCell(cell, index);
    auto& card = static_cast<UIItemCardRecyclable&>(cell);
    const Ref<const GameItem> box = Items().at(static_cast<size_t>(index))->ToGameItem();
    card.BindItem(box);
    // Who has given something is back where the gift was thought of, not at the boxes.
    const auto leave = WhileThere(_page, [&page = _page] { ClosePopupOrNavigateBack(page); });
    // The handler holds copies of the user id and the box, because the cell may be bound to
    // another index later.
    card.OnPress = [userId = _page._userId, box, leave] {
      const auto send = [=] {
        ScheduleCommand(OpenFullscreen{.View = UISendGift::Instantiate(userId, box, leave)});
      };
      // The preview shows a single box, while the send page gets the one with the full amount.
      ScheduleCommand(OpenPopup{.View = UIGiftPreview::Instantiate(box->WithAmount(1), send), .Config = PopupConfig::ActionSheet()});
    };
  }
  Ref<UIView> EmptyCell() override {
    auto empty = UIEmptyState::Instantiate(Strings::no_items_found);
    if (_shop) {
      empty->AddButton(Strings::go_to_shop,
                       [shop = _shop] { ShopLinkNavigator::OpenLink(*shop, NavigationWindowType::Fullscreen); });
    }
    return empty;
  }

  UIGiftPicker& _page;
  Ref<Shop::ShopPageLink> _shop;  // where there are some
};

Ref<UIGiftPicker> UIGiftPicker::Instantiate(std::string userId) {
  auto page = UIView::Instantiate<UIGiftPicker>();
  // Set before the provider is attached, since its cells copy the id when they are bound.
  page->_userId = std::move(userId);
  page->_provider = std::make_shared<Provider>(*page);
  page->_inventoryCells->SetCellLayout(UIItemGrid::MakeLayout());
  page->_inventoryCells->SetProvider(page->_provider);
  page->_pullToRefresh->RefreshWith(page->_provider);
  page->_listening = Signal::AddListener<Signals::InventoryUpdated>(  // also when the page that sends one lies above
      [provider = page->_provider](auto&) { provider->Refresh(); });
  // Only remembers it: the picker may be covered by the send page or the shop at this moment, so
  // the closing waits for OnDisplayBegin. Gifts to other users do not count.
  page->_hearing = Signal::AddListener<Signals::GiftSent>([self = page.get()](auto& sent) {
    if (sent.UserId == self->_userId) self->_isDone = true;
  });
  return page;
}

void UIGiftPicker::OnCreated() {
  UINavigationView::OnCreated();
  NavigationItem().SetTitle(Strings::gift);
  NavigationItem().SetRight(UIWallet::Instantiate(WalletConfig::Gold()));
}

// What is bought from here on may be for them.
void UIGiftPicker::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // Repeated at each display, so this user is set again if another page has changed it in the
  // meantime.
  if (auto* shop = Module::TryGet<IItemShop>()) shop->SetGiftingUserId(_userId);
  // Whoever has given something out of the shop and leaves it has no use for the boxes.
  if (_isDone) WhileDisplayed(Schedule([this] { ClosePopupOrNavigateBack(*this); }));
}

void UIGiftPicker::OnDispose() {
  UINavigationView::OnDispose();
  _listening.Close();
  _hearing.Close();
  auto* shop = Module::TryGet<IItemShop>();
  // Clears the shop's user only if it is still this one; a picker opened later for somebody else
  // keeps its own.
  if (shop && shop->GiftingUserId() == _userId) shop->SetGiftingUserId(std::nullopt);
}

}  // namespace Vaziza::UI
