/*
 * Offers the ways to pay for a sale or a pack on up to two buttons, and carries the purchase out.
 * The footer splits the payment methods into an offer for each button and replaces them with a
 * notice before the sale starts and after it ends. Each button derives its text, price and arrow
 * from its offer whenever something changes. A press goes on to the purchase, or to a picker first
 * if the offer has several methods.
 */
#include "screens/cash/UICashShopSalePurchaseButton.h"

#include "commands/PopupCommands.h"
#include "core/Async.h"
#include "items/CurrencyDescriptor.h"
#include "items/IInventoryManager.h"
#include "l10n/strings/screens/cash.h"
#include "screens/cash/UIPaymentMethodPicker.h"
#include "shop/IAPSaleV2.h"
#include "shop/IIapManager.h"
#include "shop/IShopManager.h"
#include "shop/PaymentMethod.h"
#include "shop/PurchaseSignals.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICashShopSalePurchaseButton, UIView)
VIEW_CLASS(UICashShopSaleFooter, UIView)

namespace {

std::string NameOf(const CurrencyCost& cost) {
  // The name is empty as long as the currency's descriptor isn't there; Bind loads it and then
  // updates the button.
  const auto currency = FindCurrency(cost);
  return currency ? currency->DisplayName(false) : "";
}

}  // namespace

// --- One button

void UICashShopSalePurchaseButton::Bind() {
  BindPress(*_purchaseButton, [this] { Press(); });
}

void UICashShopSalePurchaseButton::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Shop::PurchaseInProgress>([this](auto&) { UpdatePurchase(); });
  UpdatePurchase();
}

void UICashShopSalePurchaseButton::Bind(Offer offer) {
  _offer = std::move(offer);
  // Takes back a notice such as "coming soon", which would otherwise still hide the offer and keep
  // the button disabled.
  _state.reset();
  SetDisplay(!_offer.Methods.empty());
  EnableInClassList("background-v2-style", _offer.IsSecond);
  UpdatePurchase();
  const auto priced = std::ranges::find_if(_offer.Methods, [](auto& method) { return method->Cost.has_value(); });
  // If no method has a cost, or its currency is already known, the text is complete and nothing
  // needs loading.
  if (priced == _offer.Methods.end() || FindCurrency(*(*priced)->Cost)) return;
  _descriptors.Run([this, cost = *(*priced)->Cost]() -> Task<> {  // its name comes later
    co_await Async::Wait(LoadCurrencies({cost}));
    UpdatePurchase();
  });
}

void UICashShopSalePurchaseButton::BindState(LocalizedString text) {
  _state = text;
  // An earlier offer without methods may have hidden the button.
  SetDisplay(true);
  UpdatePurchase();
}

UICashShopSalePurchaseButton::Contents UICashShopSalePurchaseButton::GetContents() const {
  // The order of the cases matters: a notice beats the offer, several methods beat any single one,
  // and for a single one web comes before store product, then free, then a cost in currency.
  if (_state) return {.Text = *_state};
  if (_offer.Methods.empty()) return {};
  const auto& first = *_offer.Methods.front();
  if (_offer.Methods.size() > 1) {
    const auto priced = std::ranges::find_if(_offer.Methods, [](auto& method) { return method->Cost.has_value(); });
    if (priced == _offer.Methods.end()) return {.Text = Strings::pay_in_app, .HasArrow = true};
    // Only the first method with a cost is named on the button; the picker gets all of them.
    const auto& cost = *(*priced)->Cost;
    return {.Text = Strings::pay_in_app_or_with.Format(NameOf(cost)), .Cost = cost, .HasArrow = true};
  }
  const auto product = first.ProductId ? Module::Get<IIapManager>().GetProduct(*first.ProductId) : std::nullopt;
  // Next to a web button, this one says that it pays in the app and leaves the price out. With a
  // single method it still buys directly, without the picker.
  if (_offer.IsUsingWebPurchase && product) return {.Text = Strings::pay_in_app, .HasArrow = true};
  if (first.IsWeb()) {
    const auto text = _offer.SaleId.empty() ? Strings::buy_direct_amount : Strings::buy_icon_amount;
    return {.Text = text.Format(first.DisplayWebUsdPrice())};
  }
  if (product) return {.Text = product->PriceText};
  if (first.IsFree()) return {.Text = Strings::free};
  // Neither a price from the store nor a cost: the contents stay empty, and UpdatePurchase hides
  // the label.
  if (!first.Cost) return {};
  return {.Text = _offer.IsSecond ? Strings::buy_with_currency.Format(NameOf(*first.Cost)) : std::string(Strings::buy),
          .Cost = first.Cost};
}

void UICashShopSalePurchaseButton::UpdatePurchase() {
  const auto* shop = Module::TryGet<IShopManager>();
  const auto purchase = shop ? shop->PurchaseInProgress() : nullptr;
  // The sale has to match as well as the method, so a purchase made elsewhere doesn't show as
  // progress here.
  const bool isMine = purchase && purchase->SaleId == _offer.SaleId &&
                      std::ranges::find(_offer.Methods, purchase->Method) != _offer.Methods.end();
  const auto contents = GetContents();
  // Any purchase disables the button, also one that isn't its own. While its own runs, the label,
  // the currency and the arrow give way to the progress style.
  _purchaseButton->SetEnabled(!purchase && !_state);
  EnableInClassList("cash-shop-sale-purchase-button-in-progress", isMine);
  _priceLabel->SetDisplay(!isMine && !contents.Text.empty());
  _priceLabel->SetPrelocalizedText(contents.Text);
  _currency->SetDisplay(!isMine && contents.Cost);
  if (contents.Cost) _currency->SetCurrency(*contents.Cost);
  _carrow->SetDisplay(!isMine && contents.HasArrow);
}

void UICashShopSalePurchaseButton::Press() {
  if (_offer.Methods.empty()) return;
  if (_offer.Methods.size() == 1) return InitiatePurchase(_offer.Methods.front());
  // The picker is a view of its own and may outlast this button; the wrapper guards the use of
  // this in the callback.
  const auto buy = WhileThere(*this, [this](auto& method) { InitiatePurchase(method); });
  ScheduleCommand(OpenPopup{.View = UIPaymentMethodPicker::Instantiate(_offer.Methods, buy),
                            .Config = PopupConfig::ActionSheet()});
}

void UICashShopSalePurchaseButton::InitiatePurchase(const Ref<const Shop::PaymentMethod>& method) {
  Module::Get<IShopManager>().ReportPurchaseButtonTap(*method);
  // The offer and the text are taken now, since the button may be bound to something else, or be
  // gone, while the purchase runs.
  Async::Run([method, offer = _offer, text = GetContents().Text] {
    return PurchaseAsync(method, offer, fmt::format("{} {}", std::string(Strings::sale), text));
  });
}

// What is paid with a currency of the game is gone with one tap: it asks first.
Task<> UICashShopSalePurchaseButton::PurchaseAsync(Ref<const Shop::PaymentMethod> method, Offer offer,
                                                   std::string description) {
  if (method->Cost) {
    description.clear();
    // Checked before asking, so nobody confirms a purchase they can't pay for.
    if (!Module::Get<IInventoryManager>().CanPay(*method->Cost)) {
      // The message names the currency, whose descriptor may still have to be loaded.
      const auto currency = co_await LoadCurrency(*method->Cost);
      UIGenericMenu::Open({.Title = currency.NotEnoughString(),
                           .Icon = UIGenericMenu::IconType::Alert,
                           .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary, .Text = Strings::close}}});
      co_return;
    }
    const bool isSure = co_await UIGenericMenu::Confirm(
        {.Title = Strings::confirm_purchase,
         .Icon = UIGenericMenu::IconType::Alert,
         .Content = Engine::Make<UILabel>(Strings::are_you_sure_you_want_to_buy_this_item),
         .Buttons = {UIGenericMenu::Button::Cost(UIGenericMenu::ButtonType::Primary, Strings::buy, *method->Cost, nullptr),
                     UIGenericMenu::Button::Cancel()}});
    if (!isSure) co_return;
  }
  // The method and the offer are parameters by value, so they live in the coroutine and are still
  // there after the waits above. Anything without a cost comes here directly, with no question
  // asked.
  co_await Module::Get<IShopManager>().MakePurchase(method, offer.SaleId, offer.Drop, description);
}

// --- Both

std::pair<UICashShopSaleFooter::Offer, UICashShopSaleFooter::Offer> UICashShopSaleFooter::Split(
    const PaymentMethods& methods) {
  const auto web = std::ranges::find_if(methods, [](auto& method) { return method->IsWeb(); });
  const auto product = std::ranges::find_if(methods, [](auto& method) { return method->ProductId.has_value(); });
  // The top button gets one method: the first for the web, else the first with a product, else
  // simply the first.
  const auto first = web != methods.end() ? web : product != methods.end() ? product : methods.begin();
  std::pair<Offer, Offer> offers;
  offers.second.IsSecond = true;
  // With no methods at all begin() is end(), which must not be dereferenced. Both offers stay
  // empty, and each button hides itself.
  if (first == methods.end()) return offers;
  offers.first.Methods = {*first};
  std::ranges::copy_if(methods, std::back_inserter(offers.second.Methods), [&](auto& method) { return method != *first; });
  if (web == methods.end()) return offers;
  offers.second.IsUsingWebPurchase = true;
  // With a cost, a product and a web method, web goes to the top and two are left, so the bottom
  // gets all three back for its picker. With only web and product, the bottom keeps the product
  // alone and needs no picker.
  if (offers.second.Methods.size() > 1) offers.second.Methods = methods;  // whoever is asked hears of all
  return offers;
}

void UICashShopSaleFooter::BindMethods(const PaymentMethods& methods, std::string saleId,
                                       Ref<const ShopTracking::DropAnalyticsData> drop) {
  auto [top, bottom] = Split(methods);
  top.SaleId = bottom.SaleId = saleId;
  // Evaluated from the right: the bottom offer takes the drop over and the top one copies it from
  // there.
  top.Drop = bottom.Drop = std::move(drop);
  _topButton->Bind(std::move(top));
  _bottomButton->Bind(std::move(bottom));
}

UICashShopSaleFooter::State UICashShopSaleFooter::StateOf(const Shop::IAPSaleV2& sale) {
  return !sale.HasStarted() ? State::Coming : sale.HasEnded() ? State::Ended : State::Running;
}

void UICashShopSaleFooter::BindSale(const Shop::IAPSaleV2& sale, Ref<const ShopTracking::DropAnalyticsData> drop) {
  _drop = std::move(drop);
  // Forgetting the state makes UpdateTime bind in any case, even if the new sale is in the same
  // state as the one before.
  _state.reset();
  UpdateTime(sale);
}

void UICashShopSaleFooter::UpdateTime(const Shop::IAPSaleV2& sale) {
  const auto state = StateOf(sale);
  // Stores the new state and compares it with the old one in one step. The ticks in between end
  // here, so the buttons aren't bound again every half second.
  if (state == std::exchange(_state, state)) return;
  if (state == State::Running) return BindMethods(sale.PaymentMethods, sale.SaleId, _drop);
  // One button is enough for a notice. Once the sale runs, BindMethods clears the notice and shows
  // whichever buttons have methods.
  _topButton->SetDisplay(false);
  _bottomButton->BindState(state == State::Coming ? Strings::coming_soon : Strings::expired);
}

}  // namespace Vaziza::UI
