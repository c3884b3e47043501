/*
 * Fills the lines of an event's ranking with what they are handed, and says where a tap leads. A
 * cell may be bound again for another row, so BindItem sets display and style classes afresh
 * rather than count on how the cell was left. ShowTickets and OpenWhoeverHas serve both the line
 * of the local user and those of the ranks. Opening a tier and loading more are callbacks, so the
 * cells keep no state of the list.
 */
#include "screens/events/EventLeaderboardCells.h"

#include "commands/Main.h"
#include "commands/People.h"
#include "events/EventInfo.h"
#include "l10n/strings/screens/events.h"
#include "screens/events/EventLook.h"
#include "social/Crew.h"
#include "social/User.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIUserThumbnail.h"
#include "ui/images/UserImages.h"
#include "ui/items/UITinyItemCard.h"
#include "ui/texts/UILabel.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventLeaderboardRankInfo, UIRecyclableCell)
VIEW_CLASS(UIEventLeaderboardTierRewardItemCell, UIRecyclableCell)
VIEW_CLASS(UIEventLeaderboardRankItemCell, UIRecyclableCell)
VIEW_CLASS(UIEventLeaderboardLoadMoreCell, UIRecyclableCell)

static void ShowTickets(Engine::VisualElement& icon, UILabel& label, EventLeaderboardPage page, int64_t tickets) {
  using enum EventProgressType;
  // A reused cell may still wear the icon of another page, and two of these classes at once would
  // mix.
  for (const auto type : {Individual, Judge, Model}) icon.RemoveFromClassList(TicketsIconClass(type));
  const bool isJudge = page == EventLeaderboardPage::Judge || page == EventLeaderboardPage::Crew;
  // Judge and Crew pages show the judge icon, Model its own, and Prank and Donate fall through to
  // the individual one.
  icon.AddToClassList(TicketsIconClass(isJudge ? Judge : page == EventLeaderboardPage::Model ? Model : Individual));
  label.SetPrelocalizedText(LocalizedValue(tickets));
}

// The crew goes first if both are set; with neither, a tap does nothing.
static void OpenWhoeverHas(const Events::EventRank& rank) {
  if (rank.Crew) ScheduleCommand(RouteToCrewProfile{rank.Crew});
  else if (rank.User) ScheduleCommand(PushUserProfileToCurrentNavigationStack{rank.User});
}

void UIEventLeaderboardRankInfo::BindItem(EventLeaderboardPage page, const Events::EventRank& rank,
                                          uint64_t ticketsToNextRank) {
  const auto& user = User::Local();
  // The crew is that of the local user, not one from rank; somebody without a crew gets their own
  // picture even on the Crew page.
  const auto crew = page == EventLeaderboardPage::Crew && user ? user->Crew : nullptr;
  _userThumbnail->SetDisplay(!crew);
  _crewFlag->SetDisplay(crew != nullptr);
  if (crew) LoadCrewFlag(*_crewFlag, crew);
  else if (user) _userThumbnail->Load(rank.EntryOutfit ? user->CopyWithUpdatedOutfit(rank.EntryOutfit, nullptr) : user);
  const bool isRanked = rank.Rank > 0;
  _rankIcon->SetDisplay(isRanked && !rank.IconUrl.empty());
  if (isRanked) _rankIcon->Load(rank.IconUrl);
  if (isRanked) _rankLabel->SetPrelocalizedText("#" + LocalizedValue(rank.Rank).Value);
  else _rankLabel->SetText(Strings::not_ranked);
  ShowTickets(*_ticketsIcon, *_ticketsLabel, page, rank.Tickets);
  _nextTierLabel->SetDisplay(isRanked && ticketsToNextRank > 0);
  _nextTierLabel->SetText(Strings::tickets_to_next_tier, ticketsToNextRank);
  // By value: user is a reference up there, but the handler keeps a copy of its own.
  BindPress(*this, [crew, user] { OpenWhoeverHas({.User = user, .Crew = crew}); }, {.effect = PressEffect::Highlight});
}

void UIEventLeaderboardTierRewardItemCell::BindItem(const Events::TierReward& tier, bool isOpen,
                                                    std::function<void()> toggle) {
  _rankIcon->SetDisplay(!tier.IconUrl.empty());
  // Unloaded first, so that a reused cell doesn't keep the icon of the tier it showed before.
  _rankIcon->Unload();
  _rankIcon->Load(tier.IconUrl);
  if (tier.Min == tier.Max) _rankLabel->SetText(Strings::tier_rewards_no_range, fmt::to_string(tier.Min));
  else _rankLabel->SetText(Strings::tier_rewards, fmt::to_string(tier.Min), fmt::to_string(tier.Max));
  ClearAndDisposeChildren(*_rewardsGrid);
  for (auto& item : tier.Rewards) {
    auto card = UIView::Instantiate<UITinyItemCard>();
    card->BindItem(*item, UITinyItemCardOptions::Quantity);
    // A plain pointer: the card holds this handler, so a Ref in it would keep the card alive for
    // good. Share makes one at the tap.
    BindPress(*card, [item, self = card.get()] { ShowItemInfo({.Item = item}, self->Share()); });
    _rewardsGrid->Add(std::move(card));
  }
  EnableInClassList("event-tier--open", isOpen);
  BindPress(*_card, std::move(toggle), {.effect = PressEffect::Highlight});
}

void UIEventLeaderboardRankItemCell::BindItem(EventLeaderboardPage page, const Events::EventRank& rank, bool isLast) {
  const auto& local = User::Local();
  _rank->SetPrelocalizedText(Events::FormatRank(rank.Rank));
  bool isLocal = false;
  if (rank.Crew) {
    _thumbnail->Load(rank.Crew);
    _name->SetEmojiPrelocalizedText(rank.Crew->Name);
    isLocal = local && local->Crew && local->Crew->Id == rank.Crew->Id;
  } else {
    _thumbnail->Load(rank.User);
    _name->SetEmojiPrelocalizedText(rank.User ? rank.User->ShownName() : "");
    // Without the first test, a line with no user would pass for the local one whenever there is
    // no local user: both are null.
    isLocal = rank.User && rank.User == local;
  }
  ShowTickets(*_ticketsIcon, *_ticketsLabel, page, rank.Tickets);
  EnableInClassList("event-leaderboard-rank-item-cell__card-last", isLast);
  EnableInClassList("event-leaderboard-rank-item-cell__card-local", isLocal);
  // A copy of the rank, as the row behind the reference may be gone by the time of the tap.
  BindPress(*_card, [rank] { OpenWhoeverHas(rank); }, {.effect = PressEffect::Highlight});
}

void UIEventLeaderboardLoadMoreCell::BindItem(std::function<void()> load) { BindPress(*this, std::move(load)); }

}  // namespace Vaziza::UI
