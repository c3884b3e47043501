/*
 * Puts the numbers of an event into three small views: the sum that an action will bring, what it
 * brought, and a thing to use with its amount. ConfigureTickets and Setup can be called again with
 * new values, as they set both what is shown and what is hidden. UIEventItemCell is filled once,
 * in Instantiate.
 */
#include "screens/events/EventTickets.h"

#include "items/GameItem.h"
#include "l10n/Culture.h"
#include "l10n/strings/screens/events.h"
#include "ui/VisualElementExtensions.h"
#include "ui/images/ItemImages.h"
#include "ui/texts/UILabel.h"
#include "ui/texts/UserLabels.h"

namespace Vaziza::UI {

VIEW_CLASS(UIEventTickets, UIView)
VIEW_CLASS(UIEventTicketAndRankResults, UIView)
VIEW_CLASS(UIEventItemCell, UIView)

// With as many decimals as it has, up to so many.
static std::string Short(double value, int decimals) {
  // 1.5 with 2 decimals: 150 becomes 15 and one decimal is left, so "1.5"; 2 gives 200, then 2,
  // and no decimals. Rounding keeps a value stored a little too low from losing its last digit.
  auto digits = int64_t(std::llround(value * std::pow(10, decimals)));
  for (; decimals > 0 && digits % 10 == 0; digits /= 10) --decimals;
  return Localization::Culture::Current().FormatNumber(value, decimals);
}

void UIEventTickets::ConfigureTickets(const Events::TicketSum& sum) {
  _baseTicketCount->SetPrelocalizedText(Short(sum.Lifted(), 1));
  _boostTicketCount->SetPrelocalizedText(Short(sum.Boost.value_or(1), 2) + "x");
  _resultTicketCount->SetPrelocalizedText(LocalizedValue(sum.Result()));
  // Without a boost only the result is left: a sum times 1 tells nothing.
  for (VisualElement* part : std::initializer_list<VisualElement*>{&*_baseTicketCount, &*_xMultiplier, &*_boostTicketCount, &*_equals}) {
    part->SetDisplay(sum.Boost.has_value());
  }
  _streakLabel->SetDisplay(sum.Streak > 0);
  _streakLabel->SetText(Strings::count_streak, sum.Streak);
  _superBoostLabel->SetDisplay(sum.SuperBoost > 1);
  // A factor of 1.3 is shown as 30. Rounded, since 1.3 stored a little too low gives 29.99999,
  // which a bare cast would cut to 29.
  _superBoostLabel->SetText(Strings::plus_super_boost, int64_t(std::nearbyint((double(sum.SuperBoost) - 1) * 100)));
}

void UIEventTicketAndRankResults::Setup(int64_t ticketsTotal, int64_t ticketsWon, int64_t newRank, int64_t ranksAdvanced,
                                        const std::vector<Ref<GameItem>>& actionRewards) {
  // Only the first reward has a place here.
  const auto* reward = actionRewards.empty() ? nullptr : actionRewards.front().get();
  _actionRewardContainer->SetDisplay(reward != nullptr);
  if (reward) {
    LoadItemImage(*_actionRewardIcon, *reward);
    _actionRewardLabel->SetPrelocalizedText(fmt::format("+{} {}", LocalizedValue(reward->Amount).Value, reward->DisplayName()));
  }
  _ticketsTotal->SetPrelocalizedText(LocalizedValue(ticketsTotal));
  _ticketsWon->SetDisplay(ticketsWon > 0);
  _ticketsWon->SetPrelocalizedText("+ " + LocalizedValue(ticketsWon).Value);
  _currentRank->SetText(Strings::rank_value, newRank);
  _rankDiff->SetDisplay(ranksAdvanced != 0);
  _rankDiffIcon->SetDisplay(ranksAdvanced != 0);
  _rankDiff->SetPrelocalizedText(LocalizedValue(std::abs(ranksAdvanced)));
  // 0 counts as up, but the arrow is hidden then; -3 shows as 3 with the arrow down.
  _rankDiffIcon->EnableInClassList("icon-little-arrow-up", ranksAdvanced >= 0);
  _rankDiffIcon->EnableInClassList("icon-little-arrow-down", ranksAdvanced < 0);
  EnableInClassList("event-results--lost", ranksAdvanced < 0);
}

Ref<UIEventItemCell> UIEventItemCell::Instantiate(const Content& content, std::function<void()> onPress) {
  auto cell = UIView::Instantiate<UIEventItemCell>();
  cell->_itemImage->Load(content.ImageUrl);
  cell->_subtitleLabel->SetDisplay(!content.Subtitle.empty());
  cell->_subtitleLabel->SetPrelocalizedText(content.Subtitle);
  cell->_amountLabel->SetDisplay(content.Owned.has_value());
  const int owned = Saturate<int32_t>(content.Owned.value_or(0));
  if (content.Cost > 0) SetAmountAndMin(*cell->_amountLabel, owned, content.Cost);
  else SetAmount(*cell->_amountLabel, owned);
  // A Cost of 0 takes one: with none owned the cell is marked, as with 2 owned of 3. No Owned, no
  // mark. The press is bound either way.
  cell->EnableInClassList("event-item-cell--none", content.Owned && owned < std::max(content.Cost, 1));
  BindPress(*cell, std::move(onPress));
  return cell;
}

}  // namespace Vaziza::UI
