/*
 * Holds the state of a page that shows a gacha's rewards and can play the reveal of newly won
 * ones. Callers create it through Instantiate with a mode; after that, display events, presses and
 * GachaUpdated signals drive it. Revealing a piece changes _gacha, _parts and _seen together, and
 * the flags decide when a reveal may start, start again or end.
 */
#pragma once
#include "core/Newest.h"
#include "core/tween/Tween.h"
#include "shop/Gacha.h"
#include "ui/pages/UINavigationView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UIBlindboxGachaProgressHeader;
class UIBlindboxGachaSwapInfo;
class UIButton;
class UICollection;
class UICollectionCells;
class UICollectionSection;
class UIGachaWishButton;
class UIImage;
class UIItemCardRecyclable;
class UILabel;

// Standard can show the timer and the swap info and stays open. RewardsAnimation plays the unseen
// pieces on display and closes the page once they are reported.
enum class GachaRewardsInfoMode { Standard, RewardsAnimation };

// Everything that may be in a box, and what of it the user has. What was won since they looked last takes its place,
// piece by piece, and counts from then on.
class UIBlindboxGachaRewardsInfo : public UINavigationView, public IPanelConfigurator {
  VIEW(UIBlindboxGachaRewardsInfo)

 public:
  static Ref<UIBlindboxGachaRewardsInfo> Instantiate(const Ref<const Shop::Gacha>& gacha, GachaRewardsInfoMode mode);
  std::string_view PanelClass() const override { return "panel-controller-blindbox-gacha"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  // Section and Cells point to views bound by the page and are not owned here.
  struct Part {
    UICollectionSection* Section = nullptr;
    UICollectionCells* Cells = nullptr;
    std::vector<Shop::GachaReward> Rewards{};
    bool IsSecret = false;
  };

  void Setup(const Shop::Gacha& gacha);
  void ShowTradability();
  void ShowRewards(Part& part, std::vector<Shop::GachaReward> rewards);
  void BindReward(UIItemCardRecyclable& card, const Part& part, size_t index) const;
  void PlaySpinSequence();
  void FlyIn(const Part& part, int index);
  void SetSeen(const GameItem& item, bool counts);
  void OpenAllRewards();
  Task<> SendSeenRewards();
  void Finish();

  BIND(UICollection, _collection);
  BIND(UIImage, _logo);
  BIND(VisualElement, _timerContainer);
  BIND(UILabel, _timer);
  BIND(UIBlindboxGachaProgressHeader, _progressHeader);
  BIND(UIBlindboxGachaSwapInfo, _swapInfo);
  BIND(VisualElement, _swapInfoContainer);
  BIND(VisualElement, _closeSwapInfo);
  BIND(VisualElement, _tradabilityContainer);
  BIND(UILabel, _tradabilityInfoLabel);
  BIND(UILabel, _rewardsTitle);
  BIND(UICollectionSection, _featuredRewardsSection);
  BIND(UICollectionSection, _gachaRewardsSection);
  BIND(UICollectionSection, _secretRewardsSection);
  BIND(UICollectionCells, _featuredRewards);
  BIND(UICollectionCells, _gachaRewards);
  BIND(UICollectionCells, _secretRewards);
  BIND(VisualElement, _inputBlocker);
  BIND(UIButton, _fastForwardButton);
  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _infoButton);
  BIND(UIGachaWishButton, _wishButton);
  Ref<Shop::Gacha> _gacha;  // of this page: it changes with each piece
  GachaRewardsInfoMode _mode{};
  // Cell and tween callbacks keep references to single parts, so these must stay at a fixed
  // address.
  std::array<Part, 3> _parts;
  Shop::GachaItems _seen;  // that the servers don't know of yet
  // _isReporting admits one request at a time, _isPlaying holds Finish back, _hasFlipped stays set
  // once a reveal has begun, and _wasInterrupted asks the next showing for a replay.
  bool _isReporting = false, _hasFlipped = false, _isPlaying = false, _wasInterrupted = false;
  Newest _sequence;
  Countdown _countdown;
  Tween _openCardTween, _closeSwapInfoTween;
  std::vector<Connection> _listening;
};

}  // namespace Vaziza::UI
