#pragma once
#include "events/EventRanks.h"
#include "screens/events/EventLook.h"
#include "ui/lists/UIRecyclableCell.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UICollection;
class UICollectionCells;
class UIImage;
class UILabel;
class UIProgressBar;

// A step of the way: so many tickets, and what one gets there. What lies behind one is ticked off.
class UIEventProgressRewardCell : public UIRecyclableCell {
  VIEW(UIEventProgressRewardCell)

 public:
  void BindReward(const Events::TierReward& tier, int64_t tickets, EventProgressType type, bool isLast);

 private:
  BIND(VisualElement, _rewardContainer);
  BIND(UIImage, _itemImage);
  BIND(UILabel, _name);
  BIND(UILabel, _amountLabel);
  BIND(VisualElement, _icon);
  BIND(UILabel, _ticketCount);
};

// All rewards for taking part, one after the other, and below them always the next.
class UIEventProgressRewards : public UINavigationView {
  VIEW(UIEventProgressRewards)

 public:
  static Ref<UIEventProgressRewards> Instantiate(Ref<const Events::TierRank> rank, EventProgressType type);

 protected:
  void Bind() override;

 private:
  void ShowNext(int tier);
  void ScrollTo(int tier);

  BIND(UICollection, _rewards);
  BIND(UICollectionCells, _rewardCells);
  BIND(VisualElement, _nextReward);
  BIND(VisualElement, _nextStand);
  BIND(UIImage, _rewardImage);
  BIND(UILabel, _amountLabel);
  BIND(VisualElement, _ticketsIcon);
  BIND(UIProgressBar, _progressBar);
  BIND(UILabel, _progressLabel);
  BIND(VisualElement, _homingButton);
  BIND(VisualElement, _finalRewardContainer);
  BIND(UIImage, _finalRewardImage);
  Ref<const Events::TierRank> _rank;
  EventProgressType _type{};
};

}  // namespace Vaziza::UI
