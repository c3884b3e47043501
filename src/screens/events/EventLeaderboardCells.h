/*
 * Declares the four kinds of line that a ranking is made of, each a recyclable cell with a
 * BindItem of its own. The provider makes the one that suits a row, finds its type again with
 * dynamic_cast and binds it. The ranks of an open tier are separate cells below it, not children
 * of its cell.
 */
#pragma once
#include "screens/events/EventLeaderboardProvider.h"
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza::UI {

class UIImage;
class UILabel;
class UIUserThumbnail;

// Where the user stands, or their crew. A tap opens the profile.
class UIEventLeaderboardRankInfo : public UIRecyclableCell {
  VIEW(UIEventLeaderboardRankInfo)

 public:
  // A ticketsToNextRank of 0 hides the line about the next tier.
  void BindItem(EventLeaderboardPage page, const Events::EventRank& rank, uint64_t ticketsToNextRank);

 private:
  BIND(UIUserThumbnail, _userThumbnail);
  BIND(UIImage, _crewFlag);
  BIND(UIImage, _rankIcon);
  BIND(UILabel, _rankLabel);
  BIND(VisualElement, _ticketsIcon);
  BIND(UILabel, _ticketsLabel);
  BIND(UILabel, _nextTierLabel);
};

// What there is for some ranks. A tap tells who has them.
class UIEventLeaderboardTierRewardItemCell : public UIRecyclableCell {
  VIEW(UIEventLeaderboardTierRewardItemCell)

 public:
  // isOpen only sets the look; the opening itself is up to toggle.
  void BindItem(const Events::TierReward& tier, bool isOpen, std::function<void()> toggle);

 private:
  BIND(VisualElement, _card);
  BIND(UIImage, _rankIcon);
  BIND(UILabel, _rankLabel);
  BIND(VisualElement, _rewardsGrid);
  BIND(VisualElement, _collapseButton);
};

class UIEventLeaderboardRankItemCell : public UIRecyclableCell {
  VIEW(UIEventLeaderboardRankItemCell)

 public:
  // isLast marks the end of a tier, not of a loaded page.
  void BindItem(EventLeaderboardPage page, const Events::EventRank& rank, bool isLast);

 private:
  BIND(VisualElement, _card);
  BIND(UILabel, _rank);
  BIND(UIUserThumbnail, _thumbnail);
  BIND(UILabel, _name);
  BIND(VisualElement, _ticketsIcon);
  BIND(UILabel, _ticketsLabel);
};

class UIEventLeaderboardLoadMoreCell : public UIRecyclableCell {
  VIEW(UIEventLeaderboardLoadMoreCell)

 public:
  void BindItem(std::function<void()> load);
};

}  // namespace Vaziza::UI
