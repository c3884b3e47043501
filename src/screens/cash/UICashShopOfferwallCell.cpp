/*
 * Fills a cell for one offerwall and sets what a press on it does, and binds the button that leads
 * to the loyalty shop on the web. Neither view keeps any state: what a press needs is captured or
 * made on the spot.
 */
#include "screens/cash/UICashShopOfferwallCell.h"

#include "core/Async.h"
#include "ui/popups/WatchAd.h"
#include "shop/IShopManager.h"
#include "shop/PaymentMethod.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICashShopOfferwallCell, UIView)
VIEW_CLASS(UILoyaltyWebShop, UIView)
VIEW_CLASS(UISell, UIView)

using Shop::Offerwalls::VideoAdPlacement, Shop::Offerwalls::VideoAdService;

Ref<UICashShopOfferwallCell> UICashShopOfferwallCell::Instantiate(Ref<Shop::Offerwalls::Offerwall> offerwall) {
  auto cell = UIView::Instantiate<UICashShopOfferwallCell>();
  cell->_label->SetText(offerwall->LabelTitle);
  cell->_iconView->Load(offerwall->Icon());
  BindPress(*cell->_button, [offerwall] {
    // A video service is also an offerwall, but its ads go through WatchAd, with the placement and
    // source given here. Any other offerwall opens itself.
    if (!dynamic_cast<VideoAdService*>(offerwall.get())) return offerwall->ShowOfferwallAd();
    Async::Run([]() -> Task<> { co_await WatchAd(VideoAdPlacement::Offerwall(), Shop::VideoAdSource::CashShop); });
  });
  return cell;
}

void UILoyaltyWebShop::Bind() {
  BindPress(*_button, [] {
    // The web shop is opened as if it were a purchase: a web payment method is made up here, with
    // nothing but its kind and path.
    const auto page = std::make_shared<const Shop::PaymentMethod>(
        Shop::PaymentMethod{.MethodType = Shop::PaymentMethod::Kind::PaymentMethodWeb, .RemotePath = "loyalty-shop"});
    Async::Run([page] { return Module::Get<IShopManager>().MakePurchase(page, ""); });
  });
}

}  // namespace Vaziza::UI
