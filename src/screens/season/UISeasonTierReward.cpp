/*
 * Draws the rewards along the season's way: the tile for one reward, the cell of a tier with its
 * basic and premium tiles, the cell for the repeated reward beyond the last tier, and the popup
 * for a reward that isn't to be had yet. The cells get a display item and hand it back through
 * onPress, so what a tap does is decided by whoever binds them. Cells are bound again and again,
 * so a binding also has to undo what the one before set. The popup instead is filled once, then
 * follows the season's signals and closes when it has nothing more to wait for.
 */
#include "screens/season/UISeasonTierReward.h"

#include "commands/PopupCommands.h"
#include "items/GameItem.h"
#include "items/ItemInfoConfiguration.h"
#include "l10n/strings/screens/season.h"
#include "screens/season/CurrentSeason.h"
#include "screens/season/Percent.h"
#include "screens/season/UISeasonPremiumPass.h"
#include "screens/season/UISeasonPurchaseTier.h"
#include "social/User.h"
#include "ui/UIAnimation.h"
#include "ui/UIViewExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/ItemImages.h"
#include "ui/images/RadialProgress.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UISeasonTierReward, UIView)
VIEW_CLASS(UISeasonPassTierCell, UIRecyclableCell)
VIEW_CLASS(UISeasonTierLastCell, UIView)
VIEW_CLASS(UISeasonTierRewardInfo, UIView)

using Engine::Length;
using ClaimingState = UISeasonTierReward::ClaimingState;
using TierState = SeasonTierDisplayItem::TierState;

// A tile has room for one reward, so only the first of a side is shown. An empty side gives
// nullptr, for which BindReward hides the content.
static Ref<const GameItem> FirstOf(const std::vector<Ref<const GameItem>>& rewards) {
  return rewards.empty() ? nullptr : rewards.front();
}

// --- A reward

void UISeasonTierReward::BindReward(const Ref<const GameItem>& reward, ClaimingState state, bool isLocked) {
  _content->SetDisplay(reward != nullptr);
  // Kept for OnDisplayBegin, as a tile can be bound before it is displayed. Without a reward
  // nothing is claimable, whatever the state says.
  _isClaimable = reward && state == ClaimingState::Claimable;
  EnableInClassList("season-tier-item--claimable", _isClaimable);  // cells are used again
  // Off the screen no tween is started; OnDisplayBegin makes up for it. This stands before the
  // return for an empty tile, so that a bounce from an earlier binding stops there too.
  Bounce(_isClaimable && IsDisplayed());
  if (!reward) return;
  SetRarityClass(*this, reward->Rarity);
  LoadItemImage(*_mainItem, *reward);
  const bool isCollected = state == ClaimingState::Claimed;
  EnableInClassList("season-tier-reward--collected", isCollected);
  _claimIndicator->SetDisplay(_isClaimable);
  _collectedMark->SetDisplay(isCollected);
  // What has been collected shows its mark and no lock, even without the pass.
  _lock->SetDisplay(isLocked && !isCollected);
  // A single item goes without a number; from 2 on the amount is shown.
  _amountLabel->SetDisplay(reward->Amount > 1);
  _amountLabel->SetText(Strings::x_amount, reward->Amount);
}

void UISeasonTierReward::PrepareForReuse() { Bounce(false); }

void UISeasonTierReward::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  Bounce(_isClaimable);
}
void UISeasonTierReward::OnDisplayEnd() {
  Bounce(false);
  UIView::OnDisplayEnd();
}

void UISeasonTierReward::Bounce(bool isClaimable) {
  // Whether the tween is valid serves as the state, so asking twice for the same changes nothing:
  // a running bounce isn't started over, and a resting one isn't stopped again.
  if (isClaimable == _bouncing.IsValid()) return;
  if (isClaimable) {
    _bouncing = UIAnimation::ClaimIndicatorBounce(*_claimIndicator, 0.75f, 3).Play();
  } else {
    _bouncing.Stop(false);
    // The stop can leave the indicator in the middle of a bounce, so its offset is taken back.
    _claimIndicator->Style().SetTranslate(Engine::Translate{});
  }
}

// --- A tier

void UISeasonPassTierCell::SetDetached(bool isDetached) {
  // BindTier reads this for the separators and the user's picture, so it has to be set before the
  // tier is bound.
  _isDetached = isDetached;
  EnableInClassList("season-pass-tier-cell--detached", isDetached);
}

void UISeasonPassTierCell::PrepareForReuse() {
  // The tiles are views within the cell, not recyclable cells themselves, so their tweens have to
  // be stopped from here.
  _basicReward->PrepareForReuse();
  _premiumReward->PrepareForReuse();
  UIRecyclableCell::PrepareForReuse();
}

void UISeasonPassTierCell::BindTier(const SeasonTierDisplayItem& item, OnTierPress onPress) {
  const bool isReached = item.IsReachedOrCurrent();
  // LastRegularReached counts both as current and as last: the user stands on it, and no separator
  // goes on below.
  const bool isCurrent = item.State == TierState::Current || item.State == TierState::LastRegularReached;
  const bool isLast = item.State == TierState::LastRegular || item.State == TierState::LastRegularReached;
  // With the user's picture on it the tier loses its number. A detached cell, or one without a
  // local user, keeps the number even if the tier is current.
  const bool standsHere = isCurrent && !_isDetached && User::Local();
  _tierIndexLabel->SetPrelocalizedText(fmt::to_string(item.TierIndex));
  _tierIndexLabel->SetDisplay(!standsHere);
  EnableInClassList("season-pass-tier-cell--reached", isReached);
  EnableInClassList("season-pass-tier-cell--current", standsHere);
  EnableInClassList("season-pass-tier-cell--last-regular", isLast);
  _me->SetDisplay(standsHere);
  if (standsHere) _me->Load(User::Local());

  // The way that lies behind one has the season's colour.
  const auto color = [&](VisualElement& part, bool isBehind) {
    // Null takes the inline colour away, so a cell that is used again falls back to its stylesheet
    // and doesn't keep the colour of a tier that had been reached.
    if (isBehind) part.Style().SetBackgroundColor(item.SeasonColor);
    else part.Style().SetBackgroundColor(Engine::StyleKeyword::Null);
  };
  // The first tier has nothing above it and the last regular one nothing below; a detached cell
  // has neither.
  _separatorTop->SetDisplay(item.TierIndex > 1 && !_isDetached);
  color(*_separatorTop, isReached);
  _separatorBottom->SetDisplay(!isLast && !_isDetached);
  color(*_separatorBottom, isReached);
  _separatorFade->SetDisplay(item.State == TierState::Current && !_isDetached);
  if (isReached && !standsHere) _separatorMiddle->Style().SetBackgroundImageTintColor(item.SeasonColor);
  else _separatorMiddle->Style().SetBackgroundImageTintColor(Engine::StyleKeyword::Null);

  const auto& tier = *item.Tier;
  _basicReward->BindReward(FirstOf(tier.BasicRewards), item.BasicClaimingState(), false);
  _premiumReward->BindReward(FirstOf(tier.PremiumRewards), item.PremiumClaimingState(), !item.UserHasPremium);
  // The item is copied into each handler, since the reference is only good for this call. The flag
  // tells the sides apart: false for basic, true for premium.
  BindPress(*_basicReward, [item, onPress] { onPress(item, false); });
  BindPress(*_premiumReward, [item, onPress] { onPress(item, true); });
}

// --- Beyond the last

void UISeasonTierLastCell::BindTier(const SeasonTierDisplayItem& item, OnTierPress onPress) {
  const auto season = CurrentSeason();
  if (!season) return;
  // Two separate questions: whether the user is beyond the last tier, and whether rewards wait
  // there. The second alone decides about the button, the bounce and the tap.
  const bool isReached = item.State == TierState::LastReached, isClaimable = season->NumOfFinalToClaim > 0;
  _itemQuantity->SetDisplay(item.FinalReward != nullptr);
  if (item.FinalReward) {
    LoadItemImage(*_itemImage, *item.FinalReward);
    _itemQuantity->SetText(Strings::x_amount, item.FinalReward->Amount);
  }
  EnableInClassList("season-tier-last-cell--reached", isReached);
  EnableInClassList("season-tier-last-cell--claimable", isClaimable);
  _descriptionLabel->SetText(isReached ? Strings::bonus_tier_description_completed : Strings::bonus_tier_description);
  _progress->SetProgressColor(item.SeasonColor);
  // Rewards that wait fill the ring. Otherwise it shows the way to the next one, so 200 of 500
  // points is 40 percent, and before the last tier is reached it stays empty.
  _progress->SetProgress(isClaimable ? 100
                         : isReached ? Percent(season->FinalRewardProgressXp(), season->FinalRewardRepeatXp)
                                     : 0);
  _claimButton->SetDisplay(isClaimable);
  _claimLabel->SetPrelocalizedText(fmt::format("{} (x{})", std::string(Strings::claim), season->NumOfFinalToClaim));
  // The cell may be bound again while it bounces, so the old tween ends before a new one begins.
  _bouncing.Stop(false);
  if (isClaimable) _bouncing = UIAnimation::ClaimIndicatorBounce(*_claimButton).Play();
  // Without a claim the handler is removed, or a tap would still call that of the binding before.
  if (isClaimable) BindPress(*this, [item, onPress] { onPress(item, false); });
  else BindPress(*this, nullptr);
}

void UISeasonTierLastCell::OnDisplayEnd() {
  _bouncing.Stop(false);
  UIView::OnDisplayEnd();
}

// --- What leads there

Ref<UISeasonTierRewardInfo> UISeasonTierRewardInfo::Instantiate(const SeasonTierDisplayItem& item,
                                                                Ref<const GameItem> reward, bool isPremium) {
  auto info = UIView::Instantiate<UISeasonTierRewardInfo>();
  const auto season = CurrentSeason();
  if (!season) return info;
  info->_seasonId = season->Id;
  const auto& tier = *item.Tier;
  const bool isCollected = isPremium ? tier.PremiumCollected : tier.BasicCollected;
  const bool needsPass = isPremium && !season->HasPremium;
  // Claimable is never passed here, so the tile doesn't bounce; a tap on it only shows the item.
  info->_tierReward->BindReward(reward, isCollected ? ClaimingState::Claimed : ClaimingState::NotClaimable, needsPass);
  BindPress(*info->_tierReward, [reward] { ShowItemInfo({.Item = reward}); });
  info->_titleLabel->SetText(isPremium ? Strings::tier_num_premium_reward : Strings::tier_num_reward, item.TierIndex);
  if (isCollected) info->_descriptionLabel->SetText(Strings::already_claimed_this_reward);
  else info->_descriptionLabel->SetText(Strings::reach_tier_to_unlock, item.TierIndex);
  info->_neededXp = tier.MinXp;
  // Without the pass, points alone don't open the reward, so reaching them must not close the
  // popup. These fields come before ShowProgress, which reads two of them.
  info->_isAwaited = !isCollected && !needsPass;
  info->_isCollected = isCollected;
  info->ShowProgress(*season);
  info->_xpIcon->Load(season->StoryPointIconUrl);
  info->_progressFill->Style().SetBackgroundColor(season->Color);
  // The button goes when there is nothing to gain from it: the reward is collected, or it needs a
  // pass that the season doesn't have.
  info->_advanceButton->SetDisplay(!isCollected && (!needsPass || season->PremiumPass));
  info->_advanceButtonLabel->SetText(needsPass ? Strings::upgrade_to_premium : Strings::advance_to_this_tier);
  BindPress(*info->_advanceButton, [info = info.get(), number = item.TierIndex, needsPass] {
    info->Advance(number, needsPass);
  });
  // Asked after the button's display has been set. When it is hidden, the cancel button takes its
  // room and confirms instead.
  const bool isAlone = !info->_advanceButton->IsDisplayed();
  info->_cancelButton->EnableInClassList("grow", isAlone);
  if (isAlone) info->_cancelLabel->SetText(Strings::got_it);
  BindPress(*info->_cancelButton, [info = info.get()] { ClosePopupOrNavigateBack(*info); });
  return info;
}

void UISeasonTierRewardInfo::ShowProgress(const Season& season) {
  // Points beyond the tier are cut off: 1300 collected with 1000 needed reads "1000 / 1000", and
  // the bar can't grow past its end.
  const auto reached = std::min(season.CollectedXp, _neededXp);
  const bool isThere = reached == _neededXp;  // then only the pass is missing
  // Once the points are there, being told to reach the tier would be wrong, so that text goes; the
  // one about a collected reward stays.
  _descriptionLabel->SetDisplay(_isCollected || !isThere);
  _progress->SetDisplay(!isThere);
  _progressFill->Style().SetWidth(Length::Percent(Percent(reached, _neededXp)));
  _progressLabel->SetPrelocalizedText(fmt::format("{} / {}", reached, _neededXp));
}

void UISeasonTierRewardInfo::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  // This popup stays open beneath the purchase of tiers and goes once that is completed.
  ListenWhileDisplayed<Signals::SeasonTierPurchaseCompleted>([this](auto&) { ClosePopupOrNavigateBack(*this); });
  ListenWhileDisplayed<Signals::SeasonUpdated>([this](auto&) {
    const auto season = CurrentSeason();
    // A missing season counts as over, and this is asked first, so the season is there wherever it
    // is read below.
    const bool isOver = !season || season->Id != _seasonId;
    if (isOver || (_isAwaited && season->CollectedXp >= _neededXp)) ClosePopupOrNavigateBack(*this);
    else ShowProgress(*season);
  });
}

void UISeasonTierRewardInfo::Advance(int32_t tier, bool needsPass) {
  if (!CurrentSeason()) return;
  // Leaves this popup open, to be closed by the purchase signal, while the way to the pass closes
  // it at once.
  if (!needsPass) return UISeasonPurchaseTier::Open(tier);
  UISeasonPremiumPass::Open();
  ClosePopupOrNavigateBack(*this);
}

}  // namespace Vaziza::UI
