/*
 * Shows the gold bar shop as two pages, one for buying bars and one for turning them back into
 * gold. The vault keeps the offers and builds a separate list view for each page; that list makes
 * a cell for each offer and listens to its callbacks. Cells hold only what is owned and what was
 * typed, while the list decides on payment, talks to the shop manager and keeps the cooldowns.
 * Whatever changes, be it a typed amount, the inventory, the clock or a finished request, ends in
 * the list's Update, which works out all button states afresh.
 */
#include "screens/cash/UICashShopVault.h"

#include "commands/PopupCommands.h"
#include "items/CurrencyDescriptor.h"
#include "items/GameItem.h"
#include "items/IInventoryManager.h"
#include "items/InventorySignals.h"
#include "l10n/strings/screens/cash.h"
#include "notify/INotificationManager.h"
#include "notify/Notification.h"
#include "shop/CanPay.h"
#include "shop/IShopManager.h"
#include "shop/Tips.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/fields/ReadQuantity.h"
#include "ui/fields/UITextField.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UILoadingCell.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICashShopOfferCell, UIView)
VIEW_CLASS(UICashShopOffers, UIView)
VIEW_CLASS(UICashShopVault, UINavigationView)

using Configuration = UICashShopOfferConfiguration;

constexpr int Cooldown = 3;              // seconds between two purchases of the same
// One key for redeeming as a whole, so the pause after it holds for every kind of bar, unlike
// buying, which is counted by item id.
constexpr std::string_view Redeemed;  // among the cooldowns

// --- One offer

Ref<UICashShopOfferCell> UICashShopOfferCell::Instantiate(Shop::CashShopItem offer, Configuration configuration) {
  auto cell = UIView::Instantiate<UICashShopOfferCell>();
  cell->_offer = std::move(offer);
  cell->_configuration = configuration;
  cell->_image->Load(cell->_offer.IconUrl);
  cell->_nameLabel->SetPrelocalizedText(cell->_offer.Item->DisplayName());
  cell->_purchaseButton->SetDisplay(configuration == Configuration::Items);
  cell->_purchaseButtonCurrency->SetCurrency(cell->_offer.Cost);
  cell->_redeemAmountField->SetDisplay(configuration == Configuration::Redeem);
  // Reads both _offer and _configuration, so it has to come after they are set.
  cell->UpdateOwned();
  return cell;
}

void UICashShopOfferCell::Bind() {
  BindPress(*_purchaseButton, [this] {
    if (OnPurchase) OnPurchase();
  });
  _redeemAmountField->TouchKeyboardType = NativeKeyboardType::Number;
  _redeemAmountField->SetPlaceholderText("0");
  _redeemAmountField->RegisterCallback<Engine::ChangeEvent<std::string>>([this](auto&) {
    // The amount owned is passed along as the limit, and input that gives no quantity counts as 0.
    // The list can therefore add up RedeemAmount without checking it.
    _redeemAmount = ReadQuantity(*_redeemAmountField, _owned).value_or(0);
    if (OnRedeemAmountChanged) OnRedeemAmountChanged();
  }).Keep();
}

void UICashShopOfferCell::UpdateOwned() {
  _owned = Module::Get<IInventoryManager>().GetAvailableItemCount(_offer.Item->Key());
  _ownedLabel->SetText(Strings::you_own_item_amount_simple, _owned);
  // Only redeeming needs bars in hand; on the buying page a cell with none stays as it is.
  const bool hasNone = _owned < 1 && _configuration == Configuration::Redeem;
  EnableInClassList("cash-shop-offer-cell__faded", hasNone);
  _redeemAmountField->SetEnabled(!hasNone);
  // An amount that is no longer covered is dropped, not cut down: with 5 typed and 3 left, the
  // field becomes empty and the amount 0.
  if (_redeemAmount > _owned) ClearRedeemAmount();
}

void UICashShopOfferCell::ClearRedeemAmount() {
  _redeemAmount = 0;
  // Changes the field silently, so OnRedeemAmountChanged isn't called. Whoever clears an amount
  // has to see to the list's Update, as the inventory listener and the end of Redeem do.
  _redeemAmountField->SetValueWithoutNotify("");
}

// The countdown and the price take turns on the button. With 2 seconds left it shows "2" and can't
// be pressed; with 0 left while another purchase runs it shows the price but still can't be
// pressed.
void UICashShopOfferCell::ShowCooldown(int seconds, bool isBuyingAnything) {
  _purchaseButton->SetEnabled(seconds == 0 && !isBuyingAnything);
  _purchaseButtonLabel->SetDisplay(seconds > 0);
  _purchaseButtonLabel->SetPrelocalizedText(fmt::to_string(seconds));
  _purchaseButtonCurrency->SetDisplay(seconds == 0);
}

void UICashShopOfferCell::ForgetCallbacks() {
  UIView::ForgetCallbacks();
  OnPurchase = OnRedeemAmountChanged = nullptr;
}

// --- All of them

Ref<UICashShopOffers> UICashShopOffers::Instantiate(std::vector<Shop::CashShopItem> offers, Configuration configuration) {
  auto view = UIView::Instantiate<UICashShopOffers>();
  view->_hint->SetText(configuration == Configuration::Redeem ? Strings::redeem_gold_bars : Strings::wanna_trade_gold);
  for (auto& offer : offers) {
    auto cell = UICashShopOfferCell::Instantiate(offer, configuration);
    // The list owns its cells, so the callbacks hold a plain pointer to it; a Ref would make a
    // circle that keeps both alive. The offer is copied, since the loop's reference doesn't last
    // until the press.
    cell->OnPurchase = [view = view.get(), offer] { view->OfferToBuy(offer); };
    cell->OnRedeemAmountChanged = [view = view.get()] { view->Update(); };
    view->_purchaseCells->Add(cell);
    view->_cells.push_back(std::move(cell));
  }
  view->Update();
  return view;
}

void UICashShopOffers::Bind() {
  BindPress(*_redeemButton, [this] { Redeem(); });
}

void UICashShopOffers::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  const auto updateOwned = [this] {
    for (auto& cell : _cells) cell->UpdateOwned();
    Update();
  };
  ListenWhileDisplayed<Signals::InventoryUpdated>([updateOwned](auto&) { updateOwned(); });
  // Nothing signals that a cooldown has moved on, so the seconds are read anew twice a second.
  WhileDisplayed(Schedule([this] { Update(); }, {.every = 0.5}));
  updateOwned();
}

// Seconds are rounded up, so 2.3 left gives 3, and 0 comes only once the time is fully over.
// Entries stay in the map after that; the lower limit of zero keeps them from turning negative.
int UICashShopOffers::CooldownOf(const std::string& id) const {
  const auto found = _cooldowns.find(id);
  return found == _cooldowns.end() ? 0 : int(std::ceil(std::chrono::duration<double>(std::max(
                                             found->second - Clock::Current().UtcNow(), Clock::Utc::duration())).count()));
}

void UICashShopOffers::Update() {
  int64_t gold = 0;
  for (auto& cell : _cells) {
    cell->ShowCooldown(CooldownOf(cell->Offer().Item->Id), IsRunningAsync());
    // Takes the value of a single bar times the typed amount. On the buying page all amounts stay
    // 0, which is also what hides the redeem button there.
    gold += GoldValueMultipliedByAmount(*cell->Offer().Item->WithAmount(1)) * cell->RedeemAmount();
  }
  const int left = CooldownOf(std::string(Redeemed));
  _redeemButton->SetDisplay(gold > 0);
  _redeemButton->SetEnabled(left == 0 && !IsRunningAsync());
  _redeemLabel->SetPrelocalizedText(left > 0 ? fmt::to_string(left) : std::string(Strings::redeem));
  _redeemCurrency->SetDisplay(left == 0);
  // The sum is kept in 64 bits and is brought into the 32 bits of a cost only here. Redeem does
  // the same, so button and reward agree.
  _redeemCurrency->SetCurrency({CurrencyCost::CurrencyType::Gold, Saturate<int32_t>(double(gold))});
}

void UICashShopOffers::ShowReward(const Ref<const GameItem>& reward, const std::string& cooldown) {
  // The pause counts from the moment of success, not from the press, so a slow request doesn't use
  // it up.
  _cooldowns[cooldown] = Clock::Current().UtcNow() + std::chrono::seconds(Cooldown);
  ScheduleCommand(OpenRewardPopup{.Rewards = {reward}});
  Notify(Toast::OfItem(Strings::notification_got_amount_of_items.Format(reward->DisplayName(), reward->Amount), reward));
}

void UICashShopOffers::OfferToBuy(const Shop::CashShopItem& offer) {
  // Ends here while a request of this list runs, or when the price can't be paid.
  if (IsRunningAsync() || !CanPayOrOffer(offer.Cost)) return;
  UIGenericMenu::Open({.Title = Strings::confirm_purchase,
                       .Item = offer.Item,
                       .Content = Engine::Make<UILabel>(Strings::are_you_sure_you_want_to_buy_this_item),
                       .Buttons = {UIGenericMenu::Button::Cost(UIGenericMenu::ButtonType::Primary, Strings::buy_for,
                                                               offer.Cost, WhileThere(*this, [this, offer] { Buy(offer); })),
                                   UIGenericMenu::Button::Cancel()}});
}

void UICashShopOffers::Buy(const Shop::CashShopItem& offer) {
  // Asked again, because the dialog may have been open for a while since OfferToBuy looked.
  if (IsRunningAsync()) return;
  RunAsync([this, offer](Ref<AsyncContext>) -> Task<> {
    const auto waiting = ShowLoadingSoon(*this);
    const auto bought = co_await Module::Get<IShopManager>().BuyItem(offer.Item);
    // A purchase that didn't succeed leaves no cooldown, so it can be tried again at once.
    if (bought) ShowReward(offer.Item, offer.Item->Id);
  }, {.modal = false, .disable = false, .callback = [this] { Update(); }});
  // The request is neither modal nor disables anything by itself; this call greys out the buttons
  // now, and the one in the callback brings them back.
  Update();
}

void UICashShopOffers::Redeem() {
  std::vector<Ref<const GameItem>> items;
  int64_t gold = 0;
  for (auto& cell : _cells) {
    if (cell->RedeemAmount() < 1) continue;
    // Items and sum are fixed before the request starts. What is typed while it runs changes
    // neither what is sold nor the gold shown as received.
    items.push_back(cell->Offer().Item->WithAmount(cell->RedeemAmount()));
    gold += GoldValueMultipliedByAmount(*items.back());
  }
  if (IsRunningAsync() || items.empty()) return;
  RunAsync([this, items, gold](Ref<AsyncContext>) -> Task<> {
    const auto waiting = ShowLoadingSoon(*_redeemButton);
    co_await Module::Get<IShopManager>().SellGoldBars(items);
    const CurrencyCost received{CurrencyCost::CurrencyType::Gold, Saturate<int32_t>(double(gold))};
    // Only after the sale: if it throws, the typed amounts are still there.
    for (auto& cell : _cells) cell->ClearRedeemAmount();
    if (const auto currency = FindCurrency(received)) ShowReward(GameItem::Of(*currency), std::string(Redeemed));
  }, {.modal = false, .disable = false, .callback = [this] { Update(); }});
  Update();
}

// --- The page

Ref<UICashShopVault> UICashShopVault::Instantiate(std::vector<Shop::CashShopItem> goldBarOffers) {
  auto vault = UIView::Instantiate<UICashShopVault>();
  vault->_offers = std::move(goldBarOffers);
  vault->_pageView->SetProvider(vault.get());
  // The provider needs _offers by the time pages are asked for, so they are stored first. Two
  // pages mean the indices 0 and 1 in ViewForPage.
  vault->_pageView->PerformUpdates([&] { vault->_pageView->AddPages(2); });
  return vault;
}

void UICashShopVault::Bind() {
  NavigationItem().SetTitle(Strings::vault);
  NavigationItem().SetRight(UIWallet::Instantiate(WalletConfig::Gold()));
}

Ref<UIView> UICashShopVault::ViewForPage(int index) {
  // Each page has its own cells, running request and cooldowns, so a purchase on one doesn't hold
  // up redeeming on the other.
  return UICashShopOffers::Instantiate(_offers, index == 0 ? Configuration::Items : Configuration::Redeem);
}
std::string UICashShopVault::TabTitleForPage(int index) { return index == 0 ? Strings::purchase : Strings::redeem; }

}  // namespace Vaziza::UI
