/*
 * Fills two pages: one presents what a subscription gives, the other lists the plans that the user
 * has. The first loads its features when displayed with an empty container. The second refreshes
 * the active subscription and the shop at each display, then draws everything in Show, which runs
 * again whenever the subscription changes. Both lead to the page of plans through PushPlans.
 */
#include "screens/cash/UIPremiumOverview.h"

#include "l10n/strings/screens/cash.h"
#include "net/InBackground.h"
#include "screens/cash/UISubscriptionPlans.h"
#include "screens/main/TestPurchases.h"
#include "screens/settings/UIManageSubscription.h"
#include "shop/CashShop.h"
#include "shop/IIapManager.h"
#include "shop/IPremiumManager.h"
#include "shop/IShopManager.h"
#include "shop/PurchaseSignals.h"
#include "shop/Subscription.h"
#include "social/User.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/pages/UINavigationController.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIPremiumFeatureCell, UIView)
VIEW_CLASS(UIPremiumOverview, UINavigationView)
VIEW_CLASS(UIManageSubscriptionPlanCell, UIView)
VIEW_CLASS(UIManageSubscriptionPlan, UINavigationView)

static void PushPlans(UINavigationView& page) {
  // Outside a navigation controller there is nothing to push onto, and the press has no effect.
  if (auto* stack = page.NavigationController()) stack->Push(UIView::Instantiate<UISubscriptionPlans>());
}

// --- What one gets

Ref<UIPremiumFeatureCell> UIPremiumFeatureCell::Instantiate(const SubscriptionFeatureInfo& feature) {
  auto cell = UIView::Instantiate<UIPremiumFeatureCell>();
  cell->EnableInClassList("spotlight", feature.Design == fbs::shop::SubscriptionFeatureInfoDesign::Spotlight);
  cell->EnableInClassList("coming-soon", feature.Badge == fbs::shop::SubscriptionFeatureInfoBadge::ComingSoon);
  cell->_icon->Load(feature.IconUrl);
  cell->_title->SetPrelocalizedText(feature.Title);
  cell->_description->SetPrelocalizedText(feature.Description);
  return cell;
}

void UIPremiumOverview::Bind() {
  NavigationItem().Style = UINavigationBarStyle::Hidden;
  BindPress(*_closeButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_seePlansButton, [this] { PushPlans(*this); });
}

void UIPremiumOverview::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  if (User::Local()) _self->Load(User::Local());
  // Coming back to a filled page loads nothing; after a load that brought nothing, the next
  // display tries again.
  if (_featuresContainer->ChildCount() == 0) Load();
}

void UIPremiumOverview::Load() {
  RunAsync([this](Ref<AsyncContext>) {
    return KeepAsking("UIPremiumOverview.Load", [this]() -> Task<> {
      const auto features = co_await Module::Get<IPremiumManager>().GetSubscriptionFeaturesAsync("");
      // The page may have gone during the request. Without an answer the container stays as it
      // was.
      if (IsDisposed() || !features) co_return;
      // Two loads can overlap if the page is displayed again before the first is done; clearing
      // keeps the features from standing there twice.
      ClearAndDisposeChildren(*_featuresContainer);
      for (auto& feature : features->FeatureInfos) _featuresContainer->Add(UIPremiumFeatureCell::Instantiate(feature));
    });
  }, {.modal = false, .disable = false});
}

// --- What one has

Ref<UIManageSubscriptionPlanCell> UIManageSubscriptionPlanCell::Instantiate(const Subscription& subscription,
                                                                            int32_t goldStipend) {
  auto cell = UIView::Instantiate<UIManageSubscriptionPlanCell>();
  const bool isActive = subscription.Status == fbs::shop::SubscriptionStatus::Active;
  cell->_planName->SetText(Strings::amount_of_gold_subscription, goldStipend);
  // The date needs both an active status and a known billing day. A plan that lacks either shows
  // "free" if it comes from the one source compared below, and otherwise its name alone.
  if (isActive && subscription.NextBillingDateAt) {
    cell->_planCaption->SetText(Strings::next_billing_date,
                                LocalizedValue::DayAndMonthAndFullYear(*subscription.NextBillingDateAt));
  } else {
    cell->_planCaption->SetDisplay(subscription.Source == SubscriptionSource::LM);
    cell->_planCaption->SetText(Strings::free);
  }
  return cell;
}

void UIManageSubscriptionPlan::Bind() {
  NavigationItem().SetTitle(Strings::manage_plan);
  BindPress(*_changePlanButton, [this] { PushPlans(*this); });
  BindPress(*_cancelButton, [this] { RunAsync([](Ref<AsyncContext>) { return EndTestPlan(); }); });
  // Both stay hidden until Show knows what the plan allows.
  _changePlanButton->SetDisplay(false);
  _cancelButton->SetDisplay(false);
}

void UIManageSubscriptionPlan::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Shop::ActiveSubscriptionChanged>([this](auto&) {
    // Before the first load is done _shop is still empty, and Show would judge the plan without
    // it. A change in that time isn't lost, as the load ends with Show.
    if (_isLoaded) Show();
  });
  RunAsync([this](Ref<AsyncContext>) -> Task<> {
    co_await Module::Get<IPremiumManager>().GetAndCacheActiveSubscriptionAsync();
    _shop = co_await Module::Get<IShopManager>().GetCashShop();
    _isLoaded = true;
    if (!IsDisposed()) Show();
  }, {.modal = false, .disable = false});
}

void UIManageSubscriptionPlan::Show() {
  const auto current = Module::Get<IPremiumManager>().ActiveSubscriptionInfo();
  if (!current) {  // it has run out: there is nothing to manage on the page before this one, either
    auto* stack = NavigationController();
    // Looked up before anything closes, while this page can still reach its stack.
    const auto manager = stack ? stack->Q<UIManageSubscription>() : nullptr;
    ClosePopupOrNavigateBack(*this, !manager);
    if (manager) ClosePopupOrNavigateBack(*manager);
    return;
  }
  // This and the pointer below refer into current, which therefore has to live to the end of the
  // method.
  const auto& active = *current;
  const auto* free = active.TryGetFreeSubscription();
  const bool hasExtra = !active.ExtraSubscriptions.empty(), isGiftAlone = free && !hasExtra;
  const bool isKnownToStore = Module::Get<IIapManager>().FindActiveSubscriptionInfo().has_value();
  // A gift alone can always be added to. A paid plan has to be known to the store, bought on this
  // platform, and have an alternative: with one plan in the shop, 1 > 1 fails and the button is
  // disabled. The test of _shop stands before its use, as it may be null.
  const bool canChange = isGiftAlone || (isKnownToStore && _shop && _shop->SubscriptionItems.size() > 1 &&
                                         active.IsPaidSubscriptionFromCurrentPlatform());
  _currentPlans->SetText(hasExtra ? Strings::current_plans : Strings::current_plan);
  _changePlanLabel->SetText(isGiftAlone ? Strings::buy_additional_plan : Strings::change_plan);
  // Show runs repeatedly, so the cells of the previous run have to go first.
  ClearAndDisposeChildren(*_plansContainer);
  const auto add = [this](const Subscription& subscription, const SubscriptionFeatures& features) {
    _plansContainer->Add(UIManageSubscriptionPlanCell::Instantiate(subscription, features.GoldStipend));
  };
  add(active.Subscription, active.Features);
  for (auto& extra : active.ExtraSubscriptions) add(extra.Subscription, extra.Features);
  // Hidden only for a plan that isn't free and that the store knows.
  _infoLabel->SetDisplay(free || !isKnownToStore);
  _infoLabel->SetText(ToManagePlanInfo(free ? free->Source : active.Subscription.Source, hasExtra, canChange));
  _changePlanButton->SetDisplay(true);
  _changePlanButton->SetEnabled(canChange);
  _cancelButton->SetDisplay(isKnownToStore && active.IsPaidSubscriptionFromCurrentPlatform() && HasTestStore());
}

}  // namespace Vaziza::UI
