/*
 * Builds the cards that show how the user stands in an event: progress towards a reward, a place
 * in a ranking, and the look submitted to a style event. The first two are filled once, from the
 * rank they are given, when they are instantiated. The third reads the active event itself and
 * refreshes when it is displayed and whenever the theme changes during that time. Presses schedule
 * commands that open the matching page, apart from the reward image, which shows its details
 * directly.
 */
#include "screens/events/EventCards.h"

#include "avatar/Outfit.h"
#include "commands/Items.h"
#include "commands/People.h"
#include "commands/PopupCommands.h"
#include "events/EventInfo.h"
#include "events/EventManager.h"
#include "events/EventSignals.h"
#include "l10n/strings/screens/events.h"
#include "screens/events/UIEventLeaderboard.h"
#include "screens/events/UIEventProgressRewards.h"
#include "social/StringExtensions.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/buttons/UIButton.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIProgressBar.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventProgressReward, UIView)
VIEW_CLASS(UIEventRank, UIView)
VIEW_CLASS(UIModelOutfitSubmissionStatus, UIView)

// --- Rewards for taking part

Ref<UIEventProgressReward> UIEventProgressReward::Instantiate(Ref<const Events::TierRank> rank,
                                                              EventProgressType type) {
  auto card = UIView::Instantiate<UIEventProgressReward>();
  // Takes the first reward that needs more tickets than the user has, so the list has to be in
  // ascending order. With rewards at 10, 50 and 100, a user with 50 tickets sees the one at 100.
  const auto next = std::ranges::find_if(rank->Rewards, [&](auto& tier) { return tier.Min > rank->Tickets; });
  // Past the last reward, that one stays on show. With no rewards at all there is no tier, and the
  // item below is null as well.
  const auto* tier = next != rank->Rewards.end() ? &*next : rank->Rewards.empty() ? nullptr : &rank->Rewards.back();
  const auto item = tier ? ShownReward(*tier) : nullptr;
  ShowOnPlinth(*card, *card->_rewardImage, item.get());
  card->_ticketsIcon->AddToClassList(TicketsIconClass(type));
  // With 30 tickets and 70 to go, 100 are needed and the bar stands at 0.3. Both numbers become
  // doubles before they are added, so the sum cannot overflow an integer. If nothing is needed the
  // bar stays at 0, which avoids a division by zero.
  const auto needed = double(rank->Tickets) + double(rank->TicketsToNext);
  card->_progressBar->SetProgress(needed > 0 ? float(double(rank->Tickets) / needed) : 0);
  card->_progressLabel->SetText(Strings::progress_reward_ticket_count, Boldened(Events::FormatTickets(double(rank->Tickets))),
                                Events::FormatTickets(needed));
  // A single item goes without a number.
  card->_amountLabel->SetDisplay(item && item->Amount > 1);
  if (item) SetAmount(*card->_amountLabel, item->Amount);
  card->_effectsIcon->SetDisplay(item && item->HasEffects());
  // The image has its own press, which explains this reward; a press on the rest of the card opens
  // the full list. The handler captures the card as a plain pointer, because a Ref would make the
  // card hold itself.
  BindPress(*card->_rewardImage, [self = card.get(), item, type, rank, needed = tier ? tier->Min : 0] {
    ShowRewardInfo(item, type, Saturate<int64_t>(double(rank->Tickets)), needed, *self->_rewardImage);
  });
  BindPress(*card, [rank, type] {
    ScheduleCommand(OpenFullscreen{.View = UIEventProgressRewards::Instantiate(rank, type)});
  }, {.effect = PressEffect::Highlight});
  return card;
}

// --- Places

static LocalizedString TitleOf(UIEventRank::EventRankType kind) {
  using enum UIEventRank::EventRankType;
  switch (kind) {
    // Leaves the switch for the title below, which also serves any value that has no case.
    case Individual: break;
    case Judge: return Strings::judge_rank_plain_title;
    case Crew: return Strings::crew_rank_plain_title;
    case Model: return Strings::model_rank_plain_title;
  }
  return Strings::individual_rank_title;
}

static EventLeaderboardPage PageOf(UIEventRank::EventRankType kind) {
  using enum UIEventRank::EventRankType;
  switch (kind) {
    case Individual: break;
    case Judge: return EventLeaderboardPage::Judge;
    case Crew: return EventLeaderboardPage::Crew;
    case Model: return EventLeaderboardPage::Model;
  }
  // The individual ranking depends on the event that is running: a prank event has its own page,
  // and anything else, including no event, leads to the donation page.
  const auto event = Module::Get<Events::EventManager>().ActiveEvent();
  const bool isPrank = event && event->Type == fbs::events::AnyEvent::prank_PrankEvent;
  return isPrank ? EventLeaderboardPage::Prank : EventLeaderboardPage::Donate;
}

Ref<UIEventRank> UIEventRank::Instantiate(EventRankType kind, const std::optional<Events::EventRank>& rank,
                                          EventProgressType type) {
  auto card = UIView::Instantiate<UIEventRank>();
  // A missing local user counts as having no crew.
  const bool lacksCrew = kind == EventRankType::Crew && !(User::Local() && User::Local()->Crew);
  // A rank of 0 is treated like no rank at all, although its tickets are still shown.
  const bool isRanked = rank && rank->Rank > 0;
  card->_rankTitle->SetText(TitleOf(kind));
  card->_joinCrewButton->SetDisplay(lacksCrew);
  card->_ticketsContainer->SetDisplay(!lacksCrew);
  card->_rankContainer->SetDisplay(!lacksCrew);
  card->_ticketsIcon->AddToClassList(TicketsIconClass(type));
  card->_ticketsAmount->SetPrelocalizedText(Events::FormatTickets(rank ? double(rank->Tickets) : 0));
  card->_rankIcon->SetDisplay(isRanked && !rank->IconUrl.empty());
  if (isRanked) card->_rankIcon->Load(rank->IconUrl);
  if (isRanked) card->_rankAmount->SetPrelocalizedText("#" + Events::FormatTickets(double(rank->Rank)));
  else card->_rankAmount->SetText(Strings::not_ranked);
  // Exactly one of the two presses is bound: without a crew there is no place to look up, so the
  // button leads to joining one and the card itself does nothing.
  if (lacksCrew) {
    BindPress(*card->_joinCrewButton, [] { ScheduleCommand(RouteToJoinCrew()); });
  } else {
    // The page is chosen at the press, not when the card is made, so the event active at that
    // moment decides.
    BindPress(*card, [kind] { ScheduleCommand(OpenFullscreen{.View = UIEventLeaderboard::Instantiate(PageOf(kind))}); },
              {.effect = PressEffect::Highlight});
  }
  return card;
}

// --- The user's own look

void UIModelOutfitSubmissionStatus::Bind() {
  const auto open = [] { ScheduleCommand(OpenClosetForStyleChallenge()); };
  BindPress(*this, open);
  // The thumbnail reports clicks through its own listener, so it is given the same action as the
  // card around it.
  _outfit->SetUserClickListener([open](auto&) { open(); });
}

void UIModelOutfitSubmissionStatus::OnDisplayBegin() {
  UIView::OnDisplayBegin();
  ListenWhileDisplayed<Events::EventThemeUpdated>([this](auto&) { Refresh(); });
  // Catches up with theme changes that were signalled while the card was not displayed.
  Refresh();
}

void UIModelOutfitSubmissionStatus::Refresh() {
  const auto* manager = Events::EventManager::Instance();
  const auto event = manager ? manager->ActiveEvent() : nullptr;
  const auto theme = event ? event->ThemeToShow() : nullptr;
  // Without a style theme or a local user the card keeps what it showed last.
  if (!theme || !theme->Style || !User::Local()) return;  // something else goes on by now
  const auto look = theme->SubmittedOutfit();
  EnableInClassList("model-outfit-submission-status--existing", look != nullptr);
  _title->SetText(look ? Strings::edit_your_model_look : Strings::submit_your_model_look);
  _description->SetEmojiPrelocalizedText(theme->Description);
  _alertBadge->SetDisplay(!look);
  // The thumbnail takes a user, not an outfit, so it is given a copy of the local user wearing the
  // submitted look.
  if (look) _outfit->Load(User::Local()->CopyWithUpdatedOutfit(look, nullptr));
  else _outfit->Unload();
}

}  // namespace Vaziza::UI
