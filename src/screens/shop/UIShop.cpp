/*
 * Sets up the shop's storefront page with wallet, feature header and drops. The drops refresh
 * after a sale is purchased and when the server reports a shop update, without the page being
 * reopened.
 */
#include "screens/shop/UIShop.h"

#include "device/Screen.h"
#include "net/Envelope.h"
#include "screens/main/UIHamburgerButton.h"
#include "screens/shop/UIShopFeatured.h"
#include "screens/shop/UIShopFeaturesHeader.h"
#include "shop/Offerwalls.h"
#include "shop/PurchaseSignals.h"
#include "shop/ShopPage.h"
#include "ui/rewards/UIWallet.h"

namespace Vaziza::UI {

VIEW_CLASS(UIShop, UINavigationView)

void UIShop::Bind() {
  SetReportToAnalytics(true);
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  NavigationItem().OnSwipeBack = [] {};  // there is nowhere to go back to
  _wallet->Configure(WalletConfig::Gold());
  // The offerwall module may be absent or not loaded yet; then no video ad is preloaded and the
  // page works without it.
  auto* offerwalls = Module::TryGet<IOfferwallManager>();
  const auto films = offerwalls && offerwalls->AreOfferwallsLoaded() ? offerwalls->GetVideoAdService() : nullptr;
  if (films) films->PreloadVideoAd();
  _drops->SetHeader(_features.Get());
  _drops->SetUp(Shop::ShopPageIdentifier::Storefront);
  _news.push_back(Signal::AddListener<Shop::SalePurchased>([this](auto&) { _drops->Refresh(); }));
  _news.push_back(Signal::AddListener<ServerMessage<fbs::networking::socket::shop::DropShopUpdateEvent>>(
      [this](auto&) { _drops->Refresh(); }));
}

void UIShop::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  // Checked at each display rather than in Bind, since the orientation may have changed in
  // between.
  _hamburgerButton->SetDisplay(!Screen::IsLandscape());
}

void UIShop::Reset() {
  // A page that is not displayed ignores the reset and keeps its drops as they are.
  if (IsDisplayed()) _drops->Reset();
}

}  // namespace Vaziza::UI
