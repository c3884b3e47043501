/*
 * Draws one cycle of crew chests as a card: the time left, progress towards the last tier, and a
 * tile per tier that either claims the tier or explains its first reward. Instantiate stores the
 * callback before it calls Show, because Show hands it to the countdown. Show rebuilds the tiles
 * from a snapshot of the cycle, and Claim returns to Show with a snapshot in which that tier is
 * claimed. Whether the join button or the progress appears is decided apart from this, from the
 * local user, when the card is displayed and when that user changes.
 */
#include "screens/events/UIEventCrewChestCycle.h"

#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "core/signals/UserSignals.h"
#include "device/audio/PlaySound.h"
#include "events/EventManager.h"
#include "l10n/strings/screens/events.h"
#include "screens/events/EventLook.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIProgressBar.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventCrewChestCycle, UIView)
VIEW_CLASS(UIEventCrewChestyCycleReward, UIView)

using fbs::events::CrewChestTierState;

Ref<UIEventCrewChestCycle> UIEventCrewChestCycle::Instantiate(Ref<const Events::CrewChestCycle> chest,
                                                              std::function<void()> lookAnew) {
  auto card = UIView::Instantiate<UIEventCrewChestCycle>();
  card->_lookAnew = std::move(lookAnew);
  card->Show(std::move(chest));
  return card;
}

void UIEventCrewChestCycle::Bind() {
  BindPress(*_joinCrewButton, [] { ScheduleCommand(RouteToJoinCrew()); });
}

void UIEventCrewChestCycle::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Signals::UserUpdated>([this](auto& signal) {
    if (signal.User->IsLocal()) ShowMembership();
  });
  ShowMembership();
}

void UIEventCrewChestCycle::ShowMembership() {
  // No local user counts as no crew: the join button shows, and the bar and its text go.
  const bool isMember = User::Local() && User::Local()->Crew;
  _joinCrewButton->SetDisplay(!isMember);
  _progressBar->SetDisplay(isMember);
  _progressStatus->SetDisplay(isMember);
}

void UIEventCrewChestCycle::Show(Ref<const Events::CrewChestCycle> chest) {
  _crewChest = std::move(chest);
  ClearAndDisposeChildren(*_rewardsContainer);
  // A cycle that is already over gets no OnEnd. With one, the countdown could end at once, the
  // reload could bring the same finished cycle, and the next card would start that round again.
  const bool isOver = _crewChest->EndsAt <= Clock::Current().UtcNow();
  _countdown.Start(*_timeLeft, {.End = _crewChest->EndsAt, .Text = [this](int seconds) {
    constexpr auto soon = std::chrono::hours(24);
    EnableInClassList("event-crew-chest-cycle--expiring-soon", std::chrono::seconds(seconds) < soon);
    return Strings::expires_in.Format(LocalizedValue::TimeLeft(seconds));
  }, .OnEnd = isOver ? nullptr : _lookAnew});
  // The last tier's requirement is the goal of the whole bar, so the tiers must be in ascending
  // order. With requirements 10, 50 and 200 and a progress of 50, the text says 50 out of 200 and
  // the bar stands at 0.25. Without tiers the goal is 0, and the check below avoids dividing by
  // it.
  const int64_t goal = _crewChest->Tiers.empty() ? 0 : _crewChest->Tiers.back().Requirement;
  _progressStatus->SetText(Strings::max_combo_streaks,
                           Strings::num_out_of.Format(Boldened(LocalizedValue(_crewChest->Progress).Value), goal));
  _progressBar->SetProgress(goal > 0 ? float(double(_crewChest->Progress) / double(goal)) : 0);
  for (int i = 0; i < std::ssize(_crewChest->Tiers); ++i) {
    const auto& tier = _crewChest->Tiers[size_t(i)];
    auto reward = UIEventCrewChestyCycleReward::Instantiate(tier);
    // The tile is captured as a plain pointer, since a Ref inside its own press handler would keep
    // it alive for good. The tier is looked up by index at the press.
    BindPress(*reward, [this, i, origin = reward.get()] {
      const auto& tier = _crewChest->Tiers[size_t(i)];
      if (tier.State == CrewChestTierState::ReadyToClaim) return Claim(i);
      if (tier.Rewards.empty()) return;
      ShowItemInfo({.Item = tier.Rewards.front(),
                    .Details = ItemInfoConfiguration::EventCrewChestCycleTierInfo{
                        Saturate<int32_t>(_crewChest->Progress), Saturate<int32_t>(tier.Requirement)}},
                   origin->Share());
    });
    _rewardsContainer->Add(std::move(reward));
  }
}

void UIEventCrewChestCycle::Claim(int tier) {
  RunAsync([this, tier](Ref<AsyncContext>) -> Task<> {
    auto& manager = *Events::EventManager::Instance();
    const auto event = manager.ActiveEvent();
    if (!event) co_return;
    Events::EventManager::Rewards rewards;
    try {
      rewards = co_await manager.ClaimCrewChestTierAsync(event->EventId, _crewChest->CrewChestId, tier);
    } catch (...) {  // it may have been taken already, with another device
      // The reload shows the state the tier has now. The rethrow matters too: without it the code
      // would go on to the sound and the popup with no rewards.
      if (_lookAnew && !IsDisposed()) _lookAnew();
      throw;
    }
    PlaySound("events/Tier");
    ScheduleCommand(OpenRewardPopup{.Rewards = {rewards.begin(), rewards.end()}});
    // The card may have gone while the claim was under way. The popup opens regardless, and only
    // the redraw needs the card.
    if (!IsDisposed()) Show(_crewChest->WithClaimedTier(tier));
  });
}

Ref<UIEventCrewChestyCycleReward> UIEventCrewChestyCycleReward::Instantiate(const Events::CrewChestTier& tier) {
  auto view = UIView::Instantiate<UIEventCrewChestyCycleReward>();
  // Only the first reward stands on the tile; a tier without rewards leaves the plinth with a null
  // item.
  const auto* item = tier.Rewards.empty() ? nullptr : tier.Rewards.front().get();
  ShowOnPlinth(*view, *view->_rewardImage, item);
  if (item) SetAmount(*view->_amountLabel, item->Amount);
  view->EnableInClassList("event-crew-chesty-cycle-reward--claimed", tier.State == CrewChestTierState::Claimed);
  view->EnableInClassList("event-crew-chesty-cycle-reward--ready-to-claim", tier.State == CrewChestTierState::ReadyToClaim);
  return view;
}

}  // namespace Vaziza::UI
