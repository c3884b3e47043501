#pragma once
#include "ui/UIView.h"
#include "ui/rewards/RewardItem.h"

namespace Vaziza::UI {

class UIButton;
class UITextField;

// What can be done with the currency of a blind box that was won: spin it, so many times, or keep it for later.
class UIBlindboxSpinRewardButtons : public UIView {
  VIEW(UIBlindboxSpinRewardButtons)

 public:
  void BindItem(Ref<const GameItem> item);  // none: hides all of it
  void SetOnFinished(std::function<void()> action) { _onFinished = std::move(action); }

 protected:
  void Bind() override;

 private:
  std::optional<int> Quantity() const;  // from 1 to as many as there are
  void SeeRewards();
  void Spin();
  void Finish();

  BIND(UIButton, _seeRewardsButton);
  BIND(UITextField, _quantityInput);
  BIND(UIButton, _spinButton);
  BIND(UIButton, _laterButton);
  Ref<const GameItem> _item;
  int _maxQuantity = 1;
  std::function<void()> _onFinished;
};

}  // namespace Vaziza::UI
