#pragma once
#include "events/CrewChestCycle.h"
#include "ui/UIView.h"
#include "ui/texts/Countdown.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UIProgressBar;

// The chests that a crew opens together. What can be taken now stands on the tile.
class UIEventCrewChestCycle : public UIView {
  VIEW(UIEventCrewChestCycle)

 public:
  static Ref<UIEventCrewChestCycle> Instantiate(Ref<const Events::CrewChestCycle> chest,
                                                std::function<void()> lookAnew = {});

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void ShowMembership();
  void Show(Ref<const Events::CrewChestCycle> chest);
  void Claim(int tier);

  BIND(UILabel, _timeLeft);
  BIND(UILabel, _progressStatus);
  BIND(UIProgressBar, _progressBar);
  BIND(UIButton, _joinCrewButton);
  BIND(VisualElement, _rewardsContainer);
  Ref<const Events::CrewChestCycle> _crewChest;
  std::function<void()> _lookAnew;  // at what there is now: another one may have begun
  Countdown _countdown;
};

class UIEventCrewChestyCycleReward : public UIView {
  VIEW(UIEventCrewChestyCycleReward)

 public:
  static Ref<UIEventCrewChestyCycleReward> Instantiate(const Events::CrewChestTier& tier);

 private:
  BIND(UIImage, _rewardImage);
  BIND(UILabel, _amountLabel);
};

}  // namespace Vaziza::UI
