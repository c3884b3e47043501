#pragma once
#include "core/tween/Tween.h"
#include "screens/gacha/box/BlindboxProgress.h"
#include "ui/UIView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UILabel;
class UIScrollView;
class UITinyItemCard;

// One reward among those of a marker
class UIBlindboxGachaProgressRewardCard : public UIView {
  VIEW(UIBlindboxGachaProgressRewardCard)

 public:
  static Ref<UIBlindboxGachaProgressRewardCard> Instantiate(const ProgressRewardDisplayItem& reward);
  void ShowTimer(bool show);

 private:
  BIND(UITinyItemCard, _card);
  BIND(VisualElement, _cardTimer);
  BIND(UILabel, _timerLabel);
  ProgressRewardDisplayItem _reward;
  Countdown _countdown;
};

// So many different items, and what there is for them. Several rewards take turns at the front.
class UIBlindboxGachaProgressItem : public UIView {
  VIEW(UIBlindboxGachaProgressItem)

 public:
  static Ref<UIBlindboxGachaProgressItem> Instantiate(const ProgressDisplayItem& item);
  void SetUp(const ProgressDisplayItem& item);
  void UpdateWith(const ProgressDisplayItem& item);  // which may just have been won

 protected:
  void OnDisplayBegin() override;
  void OnDisplayEnd() override;
  void OnDispose() override;

 private:
  void Stack();
  void Cycle();

  BIND(UILabel, _indicatorLabel);
  BIND(VisualElement, _rewardItem);
  BIND(VisualElement, _glow);
  BIND(VisualElement, _container);
  bool _isWon = false;
  Tween _tween, _winningTween;
};

// How far the collection is, from reward to reward.
class UIBlindboxGachaProgressHeader : public UIView {
  VIEW(UIBlindboxGachaProgressHeader)

 public:
  void Setup(const Shop::Gacha& gacha);
  void IncrementProgress();  // somebody looks at one more item
  void UpdateCollectedLabel(const Shop::Gacha& gacha);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;
  void OnGeometryChanged(Engine::GeometryChangedEvent& event) override;
  void OnDispose() override;

 private:
  enum class DisplayMode { Proportional, EvenlySpaced, Scrollable, SingleItem };
  DisplayMode GetMode(float width) const;
  void LayOut();
  void ShowProgress(bool isAnimated, std::function<void()> onStop = nullptr);
  void OnScrolled();

  BIND(UILabel, _collectedCount);
  BIND(VisualElement, _mainContainer);
  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _itemsContainer);
  BIND(VisualElement, _progressFill);
  BIND(VisualElement, _lastItemContainer);
  BIND(UIBlindboxGachaProgressItem, _lastItem);
  BIND(VisualElement, _scrollIndicator);
  std::vector<ProgressDisplayItem> _displayItems;
  int _currentProgress = 0;
  float _width = 0, _firstMarker = 0;  // for which it is laid out; where the bar meets the first marker
  DisplayMode _mode{};
  Tween _tween;
  Connection _scrolling;
};

}  // namespace Vaziza::UI
