#pragma once
#include "shop/SaleGroups.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;

// So much gold for so much money.
class UICashShopGoldPackCell : public UIView {
  VIEW(UICashShopGoldPackCell)

 public:
  static Ref<UICashShopGoldPackCell> Instantiate(Shop::GoldPackItem item);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Show();
  void UpdateButton();
  void Buy();

  BIND(UIImage, _image);
  BIND(UILabel, _rewardLabel);
  BIND(UILabel, _additionalRewardsLabel);
  BIND(VisualElement, _bonusReward);
  BIND(UIImage, _bonusRewardImage);
  BIND(UILabel, _bonusRewardLabel);
  BIND(VisualElement, _sale);
  BIND(UILabel, _saleLabel);
  BIND(VisualElement, _info);
  BIND(UIButton, _purchaseButton);
  BIND(UILabel, _purchaseButtonLabel);
  Shop::GoldPackItem _item;
  Ref<const Shop::PaymentMethod> _method;  // none: it isn't sold here
};

// All that comes with a pack
class UICashShopGoldPackInfo : public UIView {
  VIEW(UICashShopGoldPackInfo)

 public:
  static Ref<UICashShopGoldPackInfo> Instantiate(Shop::GoldPackItem pack);

 protected:
  void OnDisplayBegin() override;
};

// "+50 Vaziza+ Gold" and whatever else comes with it, a line for each
std::string DescribeAdditionalRewards(const Shop::IapItem& item);

}  // namespace Vaziza::UI
