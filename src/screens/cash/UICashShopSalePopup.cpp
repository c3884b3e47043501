/*
 * Puts a single sale into a popup with a close button. The sale becomes a group of one, so the
 * same cell as in the shop shows it, without page dots. While displayed, the popup listens for
 * purchases and closes itself after one.
 */
#include "screens/cash/UICashShopSalePopup.h"

#include "items/InventorySignals.h"
#include "shop/IAPSaleV2.h"
#include "shop/PurchaseSignals.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"

namespace Vaziza::UI {

VIEW_CLASS(UICashShopSalePopup, UIView)

Ref<UICashShopSalePopup> UICashShopSalePopup::Instantiate(const Ref<Shop::IAPSaleV2>& sale,
                                                          std::optional<ShopTracking::IapSaleSource> source,
                                                          UICashShopSingleSale::Drop drop) {
  auto popup = UIView::Instantiate<UICashShopSalePopup>();
  popup->_content->Add(UICashShopSaleCell::Instantiate(Shop::CashShopSaleGroup(sale), source, std::move(drop)));
  return popup;
}

void UICashShopSalePopup::Bind() {
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
}

void UICashShopSalePopup::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Shop::SalePurchased>([this](auto&) { ClosePopupOrNavigateBack(*this); });
  ListenWhileDisplayed<Signals::RewardReceived>([this](auto& reward) {
    using fbs::networking::socket::notification::InventoryChangeSource;
    // Other rewards may arrive while the popup is open, and those must not close it; only one from
    // a direct purchase does.
    if (reward.ChangeSource == InventoryChangeSource::DirectPurchase) ClosePopupOrNavigateBack(*this);
  });
}

}  // namespace Vaziza::UI
