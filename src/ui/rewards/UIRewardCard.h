#pragma once
#include "ui/UIView.h"

namespace Vaziza {

class GameItem;

namespace UI {

class UIImage;
class UILabel;

// An item with its name, its amount and the colours of its rarity.
class UIRewardCard : public UIView {
  VIEW(UIRewardCard)

 public:
  static Ref<UIRewardCard> Instantiate(const GameItem& item);
  void BindItem(const GameItem& item);

 private:
  BIND(UIImage, _picture);
  BIND(UILabel, _name);
  BIND(UILabel, _amount);
};

}  // namespace UI

}  // namespace Vaziza
