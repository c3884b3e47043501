#pragma once
#include "ui/UIView.h"
#include "ui/rewards/RewardItem.h"

namespace Vaziza::UI {

// Takes all rewards that are left at once. Those that can be opened show what is in them.
class UIOpenAllButton : public UIView {
  VIEW(UIOpenAllButton)

 public:
  std::function<void(const Rewards&)> OnFinishedWithItems;
  std::function<void()> OnNestedFlowWillStart;
  int CurrentRewardIndex = -1;  // none is shown yet

  void BindItems(GameItems items) { _items = std::move(items); }

 protected:
  void Bind() override;

 private:
  void OnOpenAll();

  GameItems _items;
};

}  // namespace Vaziza::UI
