#pragma once
#include "screens/gacha/box/BlindboxProgress.h"
#include "ui/UIView.h"
#include "ui/pages/UIPageView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UILabel;
class UITinyItemCard;

// Something that a box gives beside its items, and how far it is.
class UIBlindboxGachaBonusReward : public UIView {
  VIEW(UIBlindboxGachaBonusReward)

 public:
  static Ref<UIBlindboxGachaBonusReward> Instantiate(const CompletionRewardDisplayItem& item);
  void Refresh(const CompletionRewardDisplayItem& item);

 private:
  BIND(UITinyItemCard, _rewardImage);
  BIND(UILabel, _title);
  BIND(UILabel, _timeLabel);
  BIND(VisualElement, _timeIcon);
  BIND(VisualElement, _progressContainer);
  BIND(VisualElement, _progressBar);
  Countdown _countdown;
};

// Those of one kind, a page each. It begins with the one that comes next.
class UIBlindboxGachaPagedBonusRewards : public UIView, private UIPageViewProvider {
  VIEW(UIBlindboxGachaPagedBonusRewards)

 public:
  using Rewards = std::vector<CompletionRewardDisplayItem>;

  static Ref<UIBlindboxGachaPagedBonusRewards> Instantiate(Rewards rewards);
  void Refresh(Rewards rewards);
  static int FarthestUncompletedPage(const Rewards& rewards);

 protected:
  void Bind() override;

 private:
  Ref<UIView> ViewForPage(int pageIndex) override;

  BIND(UIPageView, _pageView);
  BIND(UIPageIndicator, _pageIndicator);
  Rewards _rewards;
  std::vector<Ref<UIBlindboxGachaBonusReward>> _views;  // none before they are seen
};

// All of them.
class UIBlindboxGachaBonusRewards : public UIView {
  VIEW(UIBlindboxGachaBonusRewards)

 protected:
  std::vector<CompletionRewardDisplayItem> _allProgressItems;
};

// The same, kind by kind in little room.
class UIBlindboxGachaCompactBonusRewards : public UIBlindboxGachaBonusRewards {
  VIEW(UIBlindboxGachaCompactBonusRewards)

 public:
  void Setup(const Shop::Gacha& gacha);

 private:
  std::vector<std::pair<int, size_t>> _groups;  // the kinds that there are, and how many of each
};

}  // namespace Vaziza::UI
