/*
 * Loads a collection by its id and shows its offers, with skeletons while it waits and a cell to
 * try again if that fails. OnDisplayBegin calls UpdateContent as long as no collection is held,
 * and SetUpUI then builds the list from the result. A tapped offer comes back to OpenOffer, which
 * opens its details together with the collection and the drop data.
 */
#include "screens/shop/UIShopOffers.h"

#include "commands/AppCommandScheduler.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/shop.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "screens/shop/UIShopItems.h"
#include "screens/shop/UIShopOffersCollection.h"
#include "shop/IShopCatalogue.h"
#include "shop/ItemCollection.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShopOffers, UINavigationView)

Ref<UIShopOffers> UIShopOffers::Instantiate(std::string collectionId, uint32_t stock,
                                            Ref<const ShopTracking::DropAnalyticsData> drop) {
  auto view = UIView::Instantiate<UIShopOffers>();
  LogInstantiation(*view, {collectionId});
  view->_linkId = std::move(collectionId);
  view->_stock = stock;
  view->_drop = std::move(drop);
  return view;
}

bool UIShopOffers::DuplicatesView(const UINavigationView& other) const {
  const auto* offers = dynamic_cast<const UIShopOffers*>(&other);
  // The id alone decides: the same collection opened with another stock or drop is still a
  // duplicate.
  return offers && offers->_linkId == _linkId;
}

void UIShopOffers::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  _wallet->Configure(WalletConfig::Gold());
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  _failed->Add(UIFailedCell::Instantiate([this] { UpdateContent(); }));
  _failed->SetDisplay(false);
}

void UIShopOffers::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (!_itemCollection) UpdateContent();
}

void UIShopOffers::UpdateContent() {
  _failed->SetDisplay(false);
  _skeletons->SetDisplay(true);
  RunAsync(UIFailedCell::Explaining(*_failed, [this](Ref<AsyncContext>) -> Task<> {
    _itemCollection = co_await Module::Get<IShopCatalogue>().GetItemCollectionAsync(_linkId);
    // The view may have been disposed of during the wait, so this comes before anything touches
    // its children.
    if (IsDisposed()) co_return;
    if (!_itemCollection) {  // whoever followed a link to it learns that it has gone
      Notify(Toast::Error(Strings::sale_ended_message));
      co_return void(ClosePopupOrNavigateBack(*this));
    }
    const bool isLimited = _itemCollection->SaleType == fbs::shop::LimitedSaleType::LimitedStockItem;
    const auto left = Saturate<uint32_t>(double(_itemCollection->CalculatedLimitedStock()));
    // The larger number wins: 5 from whoever opened the view and 3 from the collection show 5.
    // Other kinds of sale pass 0, which the header does not read for them.
    SetUpUI(isLimited ? std::max(_stock, left) : 0);
  }), {.modal = false, .disable = false, .callback = [this] {
    _skeletons->SetDisplay(false);
    _failed->SetDisplay(!_itemCollection);
  }});
}

void UIShopOffers::SetUpUI(uint32_t stock) {
  // Clears what an earlier load has built, so that two lists do not stand together.
  ClearAndDisposeChildren(*_content);
  _content->Add(UIShopOffersCollection::Instantiate(_itemCollection, stock, [this](auto& offer) { OpenOffer(offer); }));
  if (!_itemCollection->WalletCurrencies.empty()) _wallet->SetCurrencies(_itemCollection->WalletCurrencies);
}

void UIShopOffers::OpenOffer(const Ref<const Shop::CollectionOfferItem>& offer) {
  // Where no configuration can be made for the offer, the tap does nothing.
  if (auto about = ItemInfoConfiguration::ForCollectionItem({offer, _itemCollection, _drop})) ShowItemOfShop(*this, *about);
}

}  // namespace Vaziza::UI
