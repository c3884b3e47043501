/*
 * Offers the subscription plans and carries out the purchase or the change of plan. Load fetches
 * shop and active subscription, and Show builds a cell for each plan and preselects one. Select
 * then derives title, start date and hints from the chosen plan, while UpdateButton also follows
 * running purchases. Subscribe decides between keeping, upgrading and buying. The end of a
 * purchase arrives as a signal, and OnSubscribed refreshes the subscription, confirms with a toast
 * and closes the page.
 */
#include "screens/cash/UISubscriptionPlans.h"

#include "commands/Account.h"
#include "commands/AppCommandScheduler.h"
#include "commands/PopupCommands.h"
#include "commands/Shop.h"
#include "commands/Toasts.h"
#include "core/Async.h"
#include "items/CurrencyCost.h"
#include "l10n/strings/screens/cash.h"
#include "screens/cash/UIPremiumOverview.h"
#include "screens/settings/UIManageSubscription.h"
#include "shop/CashShop.h"
#include "shop/IIapManager.h"
#include "shop/IPremiumManager.h"
#include "shop/IShopManager.h"
#include "shop/PurchaseSignals.h"
#include "shop/Subscription.h"
#include "social/StringExtensions.h"
#include "social/UserSupportManager.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/lists/UIFailedCell.h"
#include "ui/pages/UINavigationController.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISubscriptionPlanCell, UIView)
VIEW_CLASS(UISubscriptionPlans, UINavigationView)
VIEW_CLASS(UICashShopSubscriptionCell, UIView)
VIEW_CLASS(UICashShopActiveSubscriptionCell, UIView)

// --- One plan

Ref<UISubscriptionPlanCell> UISubscriptionPlanCell::Instantiate(Ref<const Shop::IapItem> plan) {
  auto cell = UIView::Instantiate<UISubscriptionPlanCell>();
  cell->_planImage->Load(plan->IconUrl);
  if (plan->Reward) cell->_goldReward->SetCurrency(*plan->Reward);
  cell->_additionalValue->SetPrelocalizedText(plan->AdditionalInfo);
  // Moved only after the fields above have been read from it, and before ShowPrice, which needs
  // _plan.
  cell->_plan = std::move(plan);
  cell->ShowPrice();
  return cell;
}

void UISubscriptionPlanCell::ShowPrice() {
  _price->SetText(Strings::price_per_month, Boldened(Shop::GetInappPrice(_plan->ProductId)));
}

void UISubscriptionPlanCell::Select(bool isSelected) {
  EnableInClassList("selected", isSelected);
  // The two classes are opposites: a cell carries one of them on itself or the other on its tile.
  _tile->EnableInClassList("tile--free", !isSelected);
}

// --- The page

void UISubscriptionPlans::Bind() {
  BindPress(*_subscribeButton, [this] { Subscribe(); });
  BindPress(*_upgradeInfoLink, [] {
    if (auto* support = UserSupportManager::Instance()) support->ShowPremiumFaq();
  });
  _disclaimer->SetOnLinkPress([](auto& link) { ExecuteCommand(RouteToExternalUrl{link}); });
  _failed->Add(UIFailedCell::Instantiate([this] { Load(); }));
  _title->SetText(Strings::subscriptions_choose_amount_of_gold);
  // What depends on the loaded plans stays hidden until Load, Show or Select displays it.
  for (VisualElement* element : std::initializer_list<VisualElement*>{
           &*_subtitle, &*_failed, &*_upgradeInfo, &*_upgradeInfoLink, &*_subscribeButton}) {
    element->SetDisplay(false);
  }
}

void UISubscriptionPlans::OnDisplayBegin() {
  UINavigationView::OnDisplayBegin();
  ListenWhileDisplayed<Shop::PurchaseInProgress>([this](auto&) { UpdateButton(); });
  ListenWhileDisplayed<Shop::SubscriptionPurchased>([this](auto&) { OnSubscribed(); });
  ListenWhileDisplayed<Shop::StoreProductsChanged>([this](auto&) {
    // Only the prices are written anew; cells and selection stay as they are.
    for (auto& cell : _cells) cell->ShowPrice();
  });
  // On return the cells and the choice are still there; after a failed load this tries again.
  if (_cells.empty()) Load();
}

void UISubscriptionPlans::Load() {
  _failed->SetDisplay(false);
  RunAsync(UIFailedCell::Explaining(*_failed, [this](Ref<AsyncContext>) -> Task<> {
    const auto shop = co_await Module::Get<IShopManager>().GetCashShop();
    const auto active = co_await Module::Get<IPremiumManager>().GetAndCacheActiveSubscriptionAsync();
    // Without a shop _cells stays empty, and by that the callback below shows the failure. A shop
    // without plans ends the same way, and so does an error, while nothing has been loaded before.
    if (IsDisposed() || !shop) co_return;
    _active = active;
    Show(*shop);
  }), {.modal = false, .disable = false, .callback = [this] { _failed->SetDisplay(_cells.empty()); }});
}

void UISubscriptionPlans::Show(const Shop::CashShop& shop) {
  const auto product = Module::Get<IIapManager>().FindActiveSubscriptionInfo();
  if (product && !_active) {  // this device pays for somebody else's
    // A click beside it doesn't close it; its button also closes the page. Show goes on meanwhile
    // and builds the plans behind it.
    UIGenericMenu::Open({.Title = ToAlreadySubscribedTitle(std::nullopt),
                         .Icon = UIGenericMenu::IconType::Alert,
                         .Content = UILabel::PreLocalized(ToAlreadySubscribedMessage(std::nullopt)),
                         .Buttons = {{.Type = UIGenericMenu::ButtonType::Primary,
                                      .Text = Strings::okay,
                                      .Callback = WhileThere(*this, [this] { ClosePopupOrNavigateBack(*this); })}}},
                        {.CloseOnBackgroundClick = false});
  }
  for (auto& plan : shop.SubscriptionItems) {
    auto cell = UISubscriptionPlanCell::Instantiate(plan);
    cell->Select(false);
    BindPress(*cell, [this, plan] { Select(plan); });
    _plansContainer->Add(cell);
    _cells.push_back(std::move(cell));
  }
  _subscribeButton->SetDisplay(!_cells.empty());
  UpdateButton();
  if (_cells.empty()) return;
  // Without a subscription the second plan is preselected: index 1 of three plans, but index 0 if
  // there is just one.
  if (!_active) return Select(_cells[_cells.size() > 1 ? 1 : 0]->Plan());
  // If the current plan is no longer among those offered, nothing is selected, and the button
  // stays disabled as UpdateButton left it above.
  for (auto& cell : _cells) {
    if (cell->Plan()->ProductId == _active->Subscription.ProductId) return Select(cell->Plan());
  }
}

// Empty if there is no subscription or none that can be upgraded, such that the callers take an
// empty id for "no plan to change".
std::string UISubscriptionPlans::CurrentPlanId() const {
  const auto* current = _active ? _active->TryGetUpgradeableSubscription() : nullptr;
  return current ? current->ProductId : "";
}

void UISubscriptionPlans::Select(const Ref<const Shop::IapItem>& plan) {
  _selected = plan;
  for (auto& cell : _cells) cell->Select(cell->Plan() == plan);
  UpdateButton();
  auto& store = Module::Get<IIapManager>();
  const auto current = CurrentPlanId();
  const bool hasPlan = !current.empty();
  const auto before = store.GetProduct(current), after = store.GetProduct(plan->ProductId);
  // Compared by store price: from 9.99 to 4.99 is a downgrade. If the store doesn't know one of
  // the two, the change counts as none.
  const bool isDowngrade = hasPlan && before && after && after->Price < before->Price;
  const auto now = std::optional(Clock::Current().UtcNow());
  // A downgrade waits for the next billing day, anything else begins now. _active can be
  // dereferenced here, since a downgrade requires a current plan, and that comes from _active. The
  // billing day itself may be missing, hence the test of begins below.
  const auto begins = isDowngrade ? _active->TryGetUpgradeableSubscription()->NextBillingDateAt : now;
  _title->SetText(hasPlan ? Strings::change_plan : Strings::subscriptions_choose_amount_of_gold);
  _subtitle->SetDisplay(hasPlan);  // also without a text: the plans don't move under the finger
  if (plan->ProductId == current || !begins) _subtitle->SetPrelocalizedText("");
  else _subtitle->SetText(Strings::your_new_plan_will_apply_starting, LocalizedValue::DayAndMonthAndYear(*begins));
  _disclaimer->SetDisplay(!hasPlan);
  _multipleSubscriptionsDisclaimer->SetDisplay(!hasPlan);
  const auto prorated = plan->SubscriptionGoldProrated;
  // A prorated amount takes precedence over the downgrade text. With neither, the text is still
  // set, but hidden.
  _upgradeInfo->SetDisplay(prorated || isDowngrade);
  _upgradeInfoLink->SetDisplay(prorated.has_value());
  if (prorated) _upgradeInfo->SetText(Strings::upgrade_plan_description, *prorated);
  else _upgradeInfo->SetText(Strings::downgrade_plan_description);
}

void UISubscriptionPlans::UpdateButton() {
  const bool isCurrent = _selected && _selected->ProductId == CurrentPlanId();
  // An active subscription that can't be upgraded gives an empty id, so the button reads "change
  // plan" and not "keep".
  _subscribeButtonLabel->SetText(isCurrent  ? Strings::keep_current_plan
                                 : _active ? Strings::change_plan
                                           : Strings::subscribe);
  _subscribeButton->SetEnabled(_selected && !Module::Get<IShopManager>().PurchaseInProgress());
}

void UISubscriptionPlans::Subscribe() {
  if (!_selected) return;
  const auto current = CurrentPlanId();
  // Keeping the plan costs nothing and just closes the page.
  if (current == _selected->ProductId) return void(ClosePopupOrNavigateBack(*this));
  auto& store = Module::Get<IIapManager>();
  if (!store.GetProduct(_selected->ProductId)) {
    UIGenericMenu::Error(Strings::error, {}, Engine::Make<UILabel>(Strings::purchase_failed));
    return;
  }
  auto& shop = Module::Get<IShopManager>();
  // Needs both a plan to upgrade and a subscription known to the store; in other cases an ordinary
  // purchase follows.
  const bool isPaidHere = !current.empty() && store.FindActiveSubscriptionInfo();
  if (isPaidHere) return shop.UpgradeSubscription(current, _selected);  // or both would be paid for
  Async::Run([&shop, plan = _selected] { return shop.MakePurchase(plan->StoreMethod, "", nullptr, Strings::lm_plus); });
}

void UISubscriptionPlans::OnSubscribed() {
  // The choice is copied at the start, so a later selection doesn't alter the message.
  RunAsync([chosen = _selected](Ref<AsyncContext>) -> Task<> {
    const auto active = co_await Module::Get<IPremiumManager>().GetAndCacheActiveSubscriptionAsync();
    if (!active) co_return;
    const auto* paid = active->TryGetUpgradeableSubscription();
    // If the refreshed subscription still names the old product, the change is yet to come: with A
    // paid until 1 May and B chosen, the toast gives 1 May as the start of B. If it already names
    // B, the toast confirms the subscription.
    const bool isLater = chosen && paid && paid->ProductId != chosen->ProductId && paid->NextBillingDateAt;
    ScheduleCommand(ShowConfirmationToast{
        isLater ? Strings::your_new_plan_will_apply_starting.Format(LocalizedValue::DayAndMonthAndYear(*paid->NextBillingDateAt))
                : Strings::you_are_now_subscribed_to.Format(Boldened(active->Features.DisplayName()))});
  }, {.modal = false, .callback = [this] {  // also if nobody could say which plan it is
    if (IsDisposed()) return;
    // Whoever has been won over needs no more reasons: the page with them goes, too.
    auto* stack = NavigationController();
    // Found before this page closes, as the stack is reached through it.
    const auto reasons = stack ? stack->Q<UIPremiumOverview>() : nullptr;
    ClosePopupOrNavigateBack(*this, !reasons);
    if (reasons) ClosePopupOrNavigateBack(*reasons);
  }});
}

// --- The ways there

void UICashShopSubscriptionCell::Bind() {
  // Like the cell below, it captures nothing and only schedules a command, so opening the page
  // doesn't depend on the cell.
  BindPress(*_seePlans, [] { ScheduleCommand(RouteToPremiumOverview()); });
}
void UICashShopActiveSubscriptionCell::Bind() {
  BindPress(*_manageSubscription, [] {
    ScheduleCommand(OpenFullscreen{.View = UIView::Instantiate<UIManageSubscription>()});
  });
}

}  // namespace Vaziza::UI
