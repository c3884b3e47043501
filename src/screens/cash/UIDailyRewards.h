#pragma once
#include "core/Newest.h"
#include "ui/UIView.h"

namespace Vaziza {
namespace Shop {
struct DailyVideoReward;
struct DailyVideoRewardList;
struct LuckyWheel;
}  // namespace Shop
}  // namespace Vaziza

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UIScrollView;

// One of today's gifts: taken, next, or for later
class UIDailyGiftComponentCell : public UIView {
  VIEW(UIDailyGiftComponentCell)

 public:
  static Ref<UIDailyGiftComponentCell> Instantiate(const Shop::DailyVideoReward& reward, bool isSelected);

 private:
  BIND(UIImage, _itemImage);
  BIND(UILabel, _amountLabel);
};

// What the user gets today, one after the other: for nothing, or for a film.
class UIDailyGiftsComponent : public UIView {
  VIEW(UIDailyGiftsComponent)

 public:
  void SetButton(UIButton& button, UILabel& label, VisualElement& filmIcon);  // stands beside that of the wheel
  void Load();

 protected:
  void OnDisplayBegin() override;

 private:
  void Show();
  void Tick();
  void Press();
  Task<> ClaimAsync();
  Ref<Shop::DailyVideoReward> NextReward() const;  // none: all are taken

  BIND(UIScrollView, _strip);
  BIND(VisualElement, _section);
  UIButton* _getButton = nullptr;
  UILabel* _getButtonLabel = nullptr;
  VisualElement* _getButtonIcon = nullptr;
  Ref<Shop::DailyVideoRewardList> _rewardList;
  int _nextPlace = -1;  // among them, of the one that can be taken
  Newest _loading;
  double _nextLoad = 0;
};

// What there is every day, as far as this device and the servers offer it: the gifts, and the way to the wheel.
class UIDailyRewards : public UIView {
  VIEW(UIDailyRewards)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();
  void Show(bool hasGifts, bool hasWheel);
  void UpdateWheel();
  void OpenWheel();

  BIND(UIDailyGiftsComponent, _dailyGifts);
  BIND(UIButton, _getButton);
  BIND(UILabel, _getButtonLabel);
  BIND(VisualElement, _getButtonIcon);
  BIND(UIButton, _spinButton);
  BIND(VisualElement, _spinAdIcon);
  BIND(UILabel, _spinLabel);
  BIND(VisualElement, _newGifts);
  BIND(VisualElement, _newWheel);
  Ref<Shop::LuckyWheel> _luckyWheel;  // none before it is known, or without one
};

}  // namespace Vaziza::UI
