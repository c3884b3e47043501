#pragma once
#include "events/EventRoom.h"
#include "ui/UIView.h"

namespace Vaziza {
class GameItem;
}

namespace Vaziza::UI {

class UIImage;
class UILabel;

// What the next thing one does brings, as a sum: the base, what lifts it, what comes out.
class UIEventTickets : public UIView {
  VIEW(UIEventTickets)

 public:
  void ConfigureTickets(const Events::TicketSum& sum);

 private:
  BIND(VisualElement, _ticketsIcon);
  BIND(UILabel, _baseTicketCount);
  BIND(VisualElement, _xMultiplier);
  BIND(UILabel, _boostTicketCount);
  BIND(VisualElement, _equals);
  BIND(UILabel, _resultTicketCount);
  BIND(UILabel, _streakLabel);
  BIND(UILabel, _superBoostLabel);
};

// What came of it: tickets, the place among others, and something on top.
class UIEventTicketAndRankResults : public UIView {
  VIEW(UIEventTicketAndRankResults)

 public:
  void Setup(int64_t ticketsTotal, int64_t ticketsWon, int64_t newRank, int64_t ranksAdvanced,
             const std::vector<Ref<GameItem>>& actionRewards);

 private:
  BIND(VisualElement, _actionRewardContainer);
  BIND(UIImage, _actionRewardIcon);
  BIND(UILabel, _actionRewardLabel);
  BIND(UILabel, _ticketsTotal);
  BIND(UILabel, _ticketsWon);
  BIND(UILabel, _currentRank);
  BIND(VisualElement, _rankDiffIcon);
  BIND(UILabel, _rankDiff);
};

// Something that one can use: how much of it there is, and how much it takes.
class UIEventItemCell : public UIView {
  VIEW(UIEventItemCell)

 public:
  struct Content {
    std::string ImageUrl{}, Subtitle{};
    std::optional<int64_t> Owned{};  // none: it is always there
    int Cost = 0;                    // 0: one, and nobody needs to be told
  };
  static Ref<UIEventItemCell> Instantiate(const Content& content, std::function<void()> onPress);

 private:
  BIND(UIImage, _itemImage);
  BIND(UILabel, _subtitleLabel);
  BIND(UILabel, _amountLabel);
};

}  // namespace Vaziza::UI
