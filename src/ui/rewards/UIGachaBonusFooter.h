#pragma once
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UILabel;

// Tells for what a reward came that nobody has drawn. Not there for others.
class UIGachaBonusFooter : public UIView {
  VIEW(UIGachaBonusFooter)

 public:
  using BonusType = fbs::networking::socket::shop::GachaBonusRewardType;
  void SetUp(std::optional<BonusType> type, std::function<void()> onWooButtonPressed);

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _bonusTitleLabel);
  BIND(UILabel, _bonusDescriptionLabel);
  BIND(UIButton, _wooButton);
  std::function<void()> _onWooButtonPressed;
};

}  // namespace Vaziza::UI
