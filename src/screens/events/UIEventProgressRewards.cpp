/*
 * Lists the reward tiers of a rank, with a panel for the next tier the user hasn't reached and a
 * shortcut to the last one. Instantiate fills the list, finds the next tier and passes its index
 * to ShowNext, which sets up the panel and scrolls the list there. The cells are recycled, so
 * BindReward has to set up a cell completely for whichever tier it gets. Both parts count a tier
 * as reached once the tickets equal its minimum.
 */
#include "screens/events/UIEventProgressRewards.h"

#include "events/EventInfo.h"
#include "l10n/strings/screens/events.h"
#include "social/StringExtensions.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/UIImage.h"
#include "ui/images/UIProgressBar.h"
#include "ui/lists/UICollection.h"
#include "ui/lists/UICollectionCells.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventProgressRewardCell, UIRecyclableCell)
VIEW_CLASS(UIEventProgressRewards, UINavigationView)

void UIEventProgressRewardCell::BindReward(const Events::TierReward& tier, int64_t tickets, EventProgressType type,
                                           bool isLast) {
  const auto item = ShownReward(tier);
  const bool isReached = tickets >= tier.Min;
  // The cell may have shown another tier before, whose rarity would otherwise remain. For the same
  // reason the classes below are switched by a condition instead of only being added.
  RemoveRarityClasses(*this);
  ShowOnPlinth(*this, *_itemImage, item.get());
  _name->SetPrelocalizedText(item ? item->DisplayName() : "");
  // A single item needs no number, so the label shows from 2 upwards.
  _amountLabel->SetDisplay(item && item->Amount > 1);
  if (item) SetAmount(*_amountLabel, item->Amount);
  EnableInClassList("event-step--reached", isReached);
  EnableInClassList("event-step--last", isLast);
  // The icon is either a checkmark or the tickets, never both, and the number beside it goes once
  // the tier is reached.
  _icon->EnableInClassList("icon-checkmark", isReached);
  _icon->EnableInClassList(TicketsIconClass(type), !isReached);
  _ticketCount->SetPrelocalizedText(Events::FormatTickets(tier.Min));
  _ticketCount->SetDisplay(!isReached);
  BindPress(*_rewardContainer, [this, item, type, tickets, needed = tier.Min] {
    ShowRewardInfo(item, type, tickets, needed, *this);
  }, {.effect = PressEffect::Highlight});
}

Ref<UIEventProgressRewards> UIEventProgressRewards::Instantiate(Ref<const Events::TierRank> rank, EventProgressType type) {
  auto page = UIView::Instantiate<UIEventProgressRewards>();
  const auto tickets = Saturate<int64_t>(double(rank->Tickets));
  const int count = int(rank->Rewards.size());
  // Rank and type must be set before ShowNext, which reads both.
  page->_rank = rank;
  page->_type = type;
  page->_rewardCells->SetProvider(std::make_shared<UICollectionDelegateProvider>(
      [](int) { return UIView::Instantiate<UIEventProgressRewardCell>(); },
      [=](UIView& cell, int index) {
        const auto& tier = rank->Rewards[size_t(index)];
        static_cast<UIEventProgressRewardCell&>(cell).BindReward(tier, tickets, type, index + 1 == count);
      }));
  // The cells come first, because ShowNext ends by scrolling to one of them.
  page->_rewards->PerformUpdates([&] { page->_rewardCells->AddCells(count); });
  // Takes the first tier above the tickets, so the tiers must be in ascending order. With minimums
  // 10, 50 and 100 and 50 tickets, the second is reached and index 2 is next.
  const auto next = std::ranges::find_if(rank->Rewards, [&](auto& tier) { return tier.Min > tickets; });
  page->ShowNext(next == rank->Rewards.end() ? -1 : int(next - rank->Rewards.begin()));
  return page;
}

void UIEventProgressRewards::Bind() { NavigationItem().SetTitle(Strings::progress_rewards); }

// Below 0: all are reached.
void UIEventProgressRewards::ShowNext(int next) {
  _nextReward->SetDisplay(next >= 0);
  if (next < 0) return;
  const auto& tier = _rank->Rewards[size_t(next)];
  const auto item = ShownReward(tier);
  const auto tickets = double(_rank->Tickets);
  ShowOnPlinth(*_nextStand, *_rewardImage, item.get());
  _amountLabel->SetDisplay(item && item->Amount > 1);
  if (item) SetAmount(*_amountLabel, item->Amount);
  _ticketsIcon->AddToClassList(TicketsIconClass(_type));
  // A minimum of 0 is divided by as 1. With 30 tickets and a minimum of 120 the bar stands at
  // 0.25.
  _progressBar->SetProgress(float(tickets / std::max<uint32_t>(tier.Min, 1)));
  _progressLabel->SetText(Strings::progress_reward_ticket_count, Boldened(LocalizedValue(_rank->Tickets).Value),
                          Events::FormatTickets(tier.Min));
  BindPress(*_rewardImage, [this, item, tickets, needed = tier.Min] {
    ShowRewardInfo(item, _type, Saturate<int64_t>(tickets), needed, *_nextStand);
  });
  BindPress(*_homingButton, [this, next] { ScrollTo(next); });
  const int last = int(_rank->Rewards.size()) - 1;
  const auto& best = _rank->Rewards.back().Rewards;
  // The last tier gets its own picture only if it lies beyond the next one. With five tiers, last
  // is 4: it shows while next is 3 and goes when next is 4, where the panel already shows that
  // tier.
  _finalRewardContainer->SetDisplay(last > next && !best.empty());
  ShowOnPlinth(*_finalRewardContainer, *_finalRewardImage, best.empty() ? nullptr : best.back().get());
  BindPress(*_finalRewardContainer, [this, last] { ScrollTo(last); });
  ScrollTo(next);
}

void UIEventProgressRewards::ScrollTo(int tier) { _rewardCells->ScrollTo(tier, 120); }

}  // namespace Vaziza::UI
