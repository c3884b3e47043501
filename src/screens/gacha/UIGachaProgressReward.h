#pragma once
#include "core/tween/Tween.h"
#include "items/ItemInfoConfiguration.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UILabel;
class UIProgressBar;
class UITinyItemCard;

// What somebody gets for having won or spun enough, and how far the user is.
struct GachaProgress {
  using Info = ItemInfoConfiguration::GachaItemInfo;
  Ref<const GameItem> Item;
  Info About;

  bool IsWon() const { return About.BonusRewardProgress >= About.BonusRewardRequired; }
  void ShowInfo() const;
};
std::vector<GachaProgress> GetProgress(const Shop::Gacha& gacha, GachaProgress::Info::BonusType type);

class UIGachaProgressReward : public UIView {
  VIEW(UIGachaProgressReward)

 public:
  void Update(const GachaProgress& reward);

 private:
  BIND(UITinyItemCard, _item);
  BIND(UILabel, _titleLabel);
  BIND(UIProgressBar, _progressBar);
  BIND(UILabel, _progressLabel);
  BIND(VisualElement, _won);
};

// All of them side by side. It begins with the one that comes next.
class UIGachaProgressRewardCell : public UIView, private UIPageViewProvider {
  VIEW(UIGachaProgressRewardCell)

 public:
  void Update(const Shop::Gacha& gacha);  // hidden if there are none

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnWillDispose() override { _waiting.Stop(false); }

 private:
  Ref<UIView> ViewForPage(int index) override;
  void ShowNext();

  BIND(UIPageView, _pageView);
  BIND(UIPageIndicator, _pageIndicator);
  std::vector<GachaProgress> _rewards;
  std::vector<Ref<UIGachaProgressReward>> _pages;  // none before they are seen
  Tween _waiting;
  bool _hasMoved = false;
};

}  // namespace Vaziza::UI
