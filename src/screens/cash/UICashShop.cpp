/*
 * Fetches the shop and lays it out as one scrolling page of sections. Load gets the data, stores
 * it in _cashShop and calls Show, which clears and refills the sections that depend on it. While
 * the page is displayed, signals either load anew, redraw the whole from what is there, or redraw
 * only the sales or the subscription. Sales and subscription come from their managers and not from
 * _cashShop, so they can be drawn before the shop has come. A static pointer to the displayed page
 * lets other code scroll it through ShowPage.
 */
#include "screens/cash/UICashShop.h"

#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "items/WhenInventoryIsLoaded.h"
#include "l10n/strings/screens/cash.h"
#include "net/IABTestingManager.h"
#include "screens/cash/UICashShopGoldPackCell.h"
#include "screens/cash/UICashShopOfferwallCell.h"
#include "screens/cash/UICashShopSaleCell.h"
#include "screens/cash/UICashShopSalePopup.h"
#include "screens/cash/UICashShopVault.h"
#include "screens/cash/UIPaymentCardCell.h"
#include "screens/season/UISeasonPremiumPass.h"
#include "screens/settings/UIManageSubscription.h"
#include "screens/shop/UIShopBannerCell.h"
#include "shop/CashShop.h"
#include "shop/IIapManager.h"
#include "shop/IPremiumManager.h"
#include "shop/IShopCatalogue.h"
#include "shop/IShopManager.h"
#include "shop/Offerwalls.h"
#include "shop/PurchaseSignals.h"
#include "shop/SaleGroups.h"
#include "social/StringExtensions.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UIWallet.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UICashShop, UINavigationView)

namespace {

// It doesn't own the view: OnDisplayBegin sets it and the end of the display clears it, so it must
// not be kept beyond that.
UICashShop* s_displayed = nullptr;  // the latest

// A pending subscription counts as one already. Without a premium manager nobody is a subscriber.
bool IsSubscriber() {
  const auto* premium = Module::TryGet<IPremiumManager>();
  return premium && premium->IsSubscriptionActiveOrPending();
}

}  // namespace

Ref<UICashShop> UICashShop::Instantiate(Options options) {
  auto view = UIView::Instantiate<UICashShop>();
  view->_options = std::move(options);
  return view;
}

// True means that a shop is on the screen, not that it has moved. Before the shop has come there
// is nothing to scroll to, so the page is only noted in the options.
bool UICashShop::ShowPage(CashShopPage page) {
  if (!s_displayed) return false;
  if (s_displayed->_cashShop) s_displayed->ScrollTo(page);
  else s_displayed->_options.Page = page;
  return true;
}

void UICashShop::Bind() {
  NavigationItem().SetTitle(Strings::cash_shop);
  NavigationItem().SetRight(UIWallet::Instantiate({WalletConfig::Gold().Currencies, false}));
  _goldPacksBanner->SetText(Strings::lm_plus_members_get_more_gold, Boldened(Strings::lm_plus.Format()));
  BindPress(*_goldPacksBanner, [] {
    // Asked at the moment of the press, so the banner leads to the right place even if the
    // subscription has changed since Bind.
    if (!IsSubscriber()) return ScheduleCommand(RouteToPremiumOverview());
    ScheduleCommand(OpenFullscreen{.View = UIView::Instantiate<UIManageSubscription>()});
  });
  BindPress(*_vault, [this] { OpenVault(); });
  // The options are read when retry is pressed, so a first load that failed still ends at the page
  // that was asked for.
  _failed->Add(UIFailedCell::Instantiate([this] { Load(_options.Page); }));
  _failed->SetDisplay(false);
  _content->SetDisplay(false);
  auto pass = UIView::Instantiate<UISeasonPremiumPass>();
  pass->SetInCashShop(true);
  _seasonPremiumPassSection->Add(pass);
  // Without a testing manager the section stays hidden, as it does when the flag is off.
  auto* tests = Module::TryGet<IABTestingManager>();
  _loyaltyWebShopSection->SetDisplay(tests && tests->IsFeatureFlagActive(FeatureFlagType::LoyaltyWebShop));
}

void UICashShop::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  s_displayed = this;
  // Runs when the display ends. Another shop may have begun its display by then and put itself
  // into s_displayed; the comparison keeps this one from wiping that out.
  WhileDisplayed(Connection([this] {
    if (s_displayed == this) s_displayed = nullptr;
  }));
  ListenWhileDisplayed<Shop::RefreshCashShop>([this](auto& signal) { Load(signal.Page); });
  WhileDisplayed(WhenInventoryIsLoaded([this] { Load(std::nullopt); }));
  ListenWhileDisplayed<Shop::StoreProductsChanged>([this](auto&) { Show(); });
  ListenWhileDisplayed<Shop::SalePurchased>([this](auto&) { ShowSales(); });
  ListenWhileDisplayed<Shop::IAPSalesChanged>([this](auto&) { ShowSales(); });
  ListenWhileDisplayed<Shop::ActiveSubscriptionChanged>([this](auto&) { ShowSubscription(); });
  ShowSubscription();
  // The first display goes to the page from the options. A later one loads only if the data is
  // stale, and names no page, so that it doesn't scroll away from where the user was.
  if (!_cashShop) Load(_options.Page);
  else if (IsStale()) Load(std::nullopt);
}

void UICashShop::Load(std::optional<CashShopPage> page) {
  _failed->SetDisplay(false);
  // Skeletons stand in only while there is nothing to show. On a reload the old content stays
  // visible until the new has come.
  _skeletons->SetDisplay(!_cashShop);
  _loading.Run(UIFailedCell::Explaining(*_failed, [this, page](Newest::Turn turn) -> Task<> {
    // Held in a local, so it runs however the coroutine is left, by a return or by an exception.
    // The failed cell appears only if there is still no shop by then; a reload that fails leaves
    // the old one standing.
    const auto end = turn.AtEnd([this] {
      _skeletons->SetDisplay(false);
      _failed->SetDisplay(!_cashShop);
    });
    auto cashShop = co_await Async::Wait(Module::Get<IShopManager>().GetCashShop());
    // An empty answer is not an exception: with no older shop to fall back on, it tells the user
    // and closes the page.
    if (!cashShop) {
      if (_cashShop) co_return;  // what was there stays
      UIGenericMenu::Error(Strings::cash_shop_not_available);
      co_return void(ClosePopupOrNavigateBack(*this));
    }
    // Has to be read before the next line, after which _cashShop is set in any case.
    const bool isFirst = !_cashShop;
    _cashShop = std::move(cashShop);
    EndLoading();
    _content->SetDisplay(true);
    Show();
    if (page) Schedule([this, page] { ScrollTo(*page); }).Keep();  // once all has its place
    // Only the first load opens the sale, or every refresh would bring the popup back.
    if (isFirst && _options.Sale) {
      ScheduleCommand(OpenAlert{.View = UICashShopSalePopup::Instantiate(_options.Sale, _options.Source),
                                .Animation = PopupAnimation::FadeIn});
    }
  }));
}

void UICashShop::Show() {
  // StoreProductsChanged can come before the first load has ended, and the packs, the card and the
  // vault below all read _cashShop.
  if (!_cashShop) return;
  ShowSales();
  ShowPacks();
  ShowPaymentCard();
  ShowOfferwalls();
  ShowMisc();
  _vault->SetDisplay(!_cashShop->GoldBarOffers.empty());
  // back() needs at least one offer, hence the check. The picture is that of the last offer.
  if (!_cashShop->GoldBarOffers.empty()) _vaultImage->Load(_cashShop->GoldBarOffers.back().IconUrl);
}

void UICashShop::ShowSales() {
  const auto groups = Shop::GroupSales(Module::Get<IShopManager>().Sales());
  // The cells are made anew each time, so a group the user had paged through starts again at its
  // default entry.
  ClearAndDisposeChildren(*_salesSection);
  _salesHeader->SetDisplay(!groups.empty());
  for (auto& group : groups) _salesSection->Add(UICashShopSaleCell::Instantiate(group, _options.Source));
}

void UICashShop::ShowPacks() {
  ClearAndDisposeChildren(*_goldPacksSection);
  for (auto& item : _cashShop->IapItems) {
    _goldPacksSection->Add(UICashShopGoldPackCell::Instantiate(
        {item, Module::Get<IIapManager>().GetProduct(item->ProductId)}));
  }
}

void UICashShop::ShowPaymentCard() {
  ClearAndDisposeChildren(*_paymentCardSection);
  if (_cashShop->PaymentCard) _paymentCardSection->Add(UIPaymentCardCell::Instantiate(_cashShop->PaymentCard));
}

void UICashShop::ShowSubscription() {
  const auto* premium = Module::TryGet<IPremiumManager>();
  // While the state is not known, the offer to subscribe stays hidden, so that it doesn't flash up
  // for somebody who has a subscription. At most one of the two sections is visible.
  const bool isKnown = premium && premium->IsKnown(), isActive = IsSubscriber();
  _subscriptionSection->SetDisplay(isKnown && !isActive);
  _activeSubscriptionSection->SetDisplay(isActive);
}

void UICashShop::ShowOfferwalls() {
  _offerwalls.Run([this]() -> Task<> {
    const auto features = co_await Async::Wait(Module::Get<IShopCatalogue>().GetShopFeaturesAsync());
    // Cleared only after the wait, so the old cells stay until the answer is in, and before the
    // checks, so that they also go when offerwalls have been turned off.
    ClearAndDisposeChildren(*_offersSection);
    auto* offerwalls = Module::TryGet<IOfferwallManager>();
    if (!offerwalls || !features->OfferwallsEnabled) co_return;
    if (const auto films = offerwalls->GetVideoAdService()) films->PreloadVideoAd();
    for (auto& offerwall : offerwalls->SupportedOfferwalls()) {
      _offersSection->Add(UICashShopOfferwallCell::Instantiate(offerwall));
    }
  });
}

void UICashShop::ShowMisc() {
  ClearAndDisposeChildren(*_miscSection);
  for (auto& section : _cashShop->ShopSections) {
    // A section without links would leave a heading with nothing under it.
    if (section.Pages.empty()) continue;
    auto title = UILabel::PreLocalized(section.Title);
    title->AddToClassList("cash__heading");
    _miscSection->Add(title);
    for (auto& link : section.Pages) {
      auto cell = UIShopBannerCell::Instantiate();
      cell->BindShopPageLink(link);
      _miscSection->Add(cell);
    }
  }
}

void UICashShop::ScrollTo(CashShopPage page) {
  const std::map<CashShopPage, VisualElement*> sections{{CashShopPage::DailyRewards, &*_dailyRewardsSection},
                                                        {CashShopPage::PaymentCard, &*_paymentCardSection},
                                                        {CashShopPage::Gold, &*_goldPacksHeaderSection}};
  // A page without an entry here, such as Sales, where the options begin by default, causes no
  // scrolling.
  if (const auto section = sections.find(page); section != sections.end()) _scrollView->ScrollToElement(*section->second);
}

// Needs a loaded shop, as it reads the offers without a check. Show displays the vault only when
// there are some.
void UICashShop::OpenVault() {
  ScheduleCommand(OpenFullscreen{.View = UICashShopVault::Instantiate(_cashShop->GoldBarOffers)});
}

}  // namespace Vaziza::UI
