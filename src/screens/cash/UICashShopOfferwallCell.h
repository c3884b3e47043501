#pragma once
#include "shop/Offerwalls.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;

// Somebody who pays the user for what they watch or do
class UICashShopOfferwallCell : public UIView {
  VIEW(UICashShopOfferwallCell)

 public:
  static Ref<UICashShopOfferwallCell> Instantiate(Ref<Shop::Offerwalls::Offerwall> offerwall);

 private:
  BIND(UIImage, _iconView);
  BIND(UILabel, _label);
  BIND(UIButton, _button);
};

// Leads to the shop on the web, for those who come often.
class UILoyaltyWebShop : public UIView {
  VIEW(UILoyaltyWebShop)

 protected:
  void Bind() override;

 private:
  BIND(UIButton, _button);
};

// What it offers stands in its markup.
class UISell : public UIView {
  VIEW(UISell)
};

}  // namespace Vaziza::UI
