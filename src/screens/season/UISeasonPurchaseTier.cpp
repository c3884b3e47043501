/*
 * Sells tiers up to a target that one moves up and down. Show() fits _targetTier to the season,
 * counts the tiers still missing into _count and lists their rewards, and Price() multiplies the
 * cost of one tier by that count, so it is right only after Show(). Buy() asks, checks the means,
 * buys and closes the popup.
 */
#include "screens/season/UISeasonPurchaseTier.h"

#include "commands/PopupCommands.h"
#include "device/audio/PlaySound.h"
#include "events/season/SeasonRewards.h"
#include "l10n/strings/screens/season.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/UISeasonPremiumPass.h"
#include "shop/CanPay.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/lists/UIScrollView.h"
#include "ui/popups/UIGenericMenu.h"
#include "ui/rewards/UICurrency.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeasonPurchaseTier, UIView)

void UISeasonPurchaseTier::Open(int32_t targetTier) {
  ScheduleCommand(OpenPopup{.View = Instantiate(targetTier), .Config = PopupConfig::ActionSheet()});
}

Ref<UISeasonPurchaseTier> UISeasonPurchaseTier::Instantiate(int32_t targetTier) {
  auto view = UIView::Instantiate<UISeasonPurchaseTier>();
  // Set before Show(), which raises a target already reached to the next tier.
  view->_targetTier = targetTier;
  view->Show();
  return view;
}

void UISeasonPurchaseTier::Bind() {
  BindPress(*_minusButton, [this] { Move(-1); });
  BindPress(*_plusButton, [this] { Move(1); });
  BindPress(*_cancelButton, [this] { ClosePopupOrNavigateBack(*this); });
  BindPress(*_purchaseButton, [this] { Buy(); });
}

void UISeasonPurchaseTier::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::SeasonUpdated>([this](auto&) {
    const auto season = CurrentSeason();
    const bool isAllReached = season && season->CurrentTier().Number >= std::ssize(season->Tiers());
    // A running purchase may itself reach the last tier. The popup then stays, since Buy() closes
    // it when done. Without a season it closes in any case.
    if (season && (!isAllReached || IsRunningAsync())) Show();
    else ClosePopupOrNavigateBack(*this);
  });
}

std::optional<CurrencyCost> UISeasonPurchaseTier::Price(const Season& season) const {
  // No price means that the season sells no tiers: the button is disabled and Buy() returns at
  // once.
  if (!season.TierPurchaseCost) return std::nullopt;
  return season.TierPurchaseCost->MultipliedBy(_count);
}

// May step out of range, Show() brings the target back.
void UISeasonPurchaseTier::Move(int32_t by) {
  _targetTier += by;
  Show();
}

void UISeasonPurchaseTier::Show() {
  const auto season = CurrentSeason();
  if (!season) return;
  const auto tiers = season->Tiers();
  // With 7 tiers reached, a target of 5 becomes 8. With all 30 reached it is raised to 31 and then
  // cut to 30, so _count stays 0 and nothing can be bought.
  const auto reached = std::max(season->CurrentTier().Number, 0);
  // The user may be further by now, or the season another one.
  _targetTier = std::min(std::max(_targetTier, reached + 1), int32_t(std::ssize(tiers)));
  _minusButton->SetEnabled(_targetTier > reached + 1);
  _plusButton->SetEnabled(_targetTier < std::ssize(tiers));
  _tierCountLabel->SetPrelocalizedText(fmt::to_string(_targetTier));

  _count = 0;
  GameItemList rewards;
  // Index i holds tier i + 1: from 7 reached to a target of 10 it takes indexes 7 to 9 and counts
  // 3. The count goes up in the loop's header so that the continue below doesn't skip it.
  for (int32_t i = reached; i < std::min<int64_t>(_targetTier, std::ssize(tiers)); ++i, ++_count) {
    rewards.insert(rewards.end(), tiers[i]->BasicRewards.begin(), tiers[i]->BasicRewards.end());
    if (!season->HasPremium) continue;
    rewards.insert(rewards.end(), tiers[i]->PremiumRewards.begin(), tiers[i]->PremiumRewards.end());
  }
  // Counts rewards before they are grouped, so the number can be higher than that of the cells
  // beneath.
  _descriptionLabel->SetText(Strings::purchase_to_immediately_advance, _targetTier, std::ssize(rewards));
  const auto price = Price(*season);
  _purchaseButton->SetEnabled(price && _count > 0);
  if (price) _price->SetCurrency(*price);
  ClearAndDisposeChildren(*_rewardsContainer);
  for (auto& reward : GroupedRewards(rewards)) {
    _rewardsContainer->Add(UISeasonPremiumPassItemCell::Instantiate({{reward}, reward->Amount}));
  }
}

void UISeasonPurchaseTier::Buy() {
  const auto season = CurrentSeason();
  const auto price = season ? Price(*season) : std::nullopt;
  if (!price || IsRunningAsync()) return;
  // Price, target and count are copied, because a season update during the confirmation can change
  // the members. What is bought is what was asked about.
  RunAsync([this, price = *price, target = _targetTier, count = _count](Ref<AsyncContext>) -> Task<> {
    auto yes = UIGenericMenu::Button::Cost(UIGenericMenu::ButtonType::Primary, Strings::confirm, price, nullptr);
    if (!co_await UIGenericMenu::Confirm({.Title = Strings::confirm_purchase_tiers,
                                          .Icon = UIGenericMenu::IconType::Alert,
                                          .Content = UILabel::PreLocalized(Strings::are_you_sure_purchase_tiers.Format(count)),
                                          .Buttons = {yes, UIGenericMenu::Button::Cancel()}})) {
      co_return;
    }
    if (!CanPayOrOffer(price)) co_return;
    // Goes by index: tier 10 is sent as 9.
    co_await Module::Get<SeasonPassManager>().PurchaseTierAsync(target - 1);
    PlaySound("shop/Coin");
    Signal::Dispatch(Signals::SeasonTierPurchaseCompleted());
    // The view may be disposed of during the waiting. Sound and signal come regardless, only the
    // closing needs it.
    if (!IsDisposed()) ClosePopupOrNavigateBack(*this);
  }, {.modal = false, .disable = false});
}

}  // namespace Vaziza::UI
