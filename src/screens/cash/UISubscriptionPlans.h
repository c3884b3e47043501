#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
struct ActiveSubscriptionInfo;
namespace Shop {
struct CashShop;
struct IapItem;
}
}  // namespace Vaziza

namespace Vaziza::UI {

class UIButton;
class UICurrency;
class UIImage;
class UILabel;

// So much gold a month. The chosen one stands lit.
class UISubscriptionPlanCell : public UIView {
  VIEW(UISubscriptionPlanCell)

 public:
  static Ref<UISubscriptionPlanCell> Instantiate(Ref<const Shop::IapItem> plan);
  const Ref<const Shop::IapItem>& Plan() const { return _plan; }
  void Select(bool isSelected);
  void ShowPrice();

 private:
  BIND(VisualElement, _tile);
  BIND(UIImage, _planImage);
  BIND(UICurrency, _goldReward);
  BIND(UILabel, _price);
  BIND(UILabel, _additionalValue);
  Ref<const Shop::IapItem> _plan;
};

// The plans side by side, to subscribe to one or to change to another.
class UISubscriptionPlans : public UINavigationView {
  VIEW(UISubscriptionPlans)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();
  void Show(const Shop::CashShop& shop);
  void Select(const Ref<const Shop::IapItem>& plan);
  void UpdateButton();
  void Subscribe();
  void OnSubscribed();
  std::string CurrentPlanId() const;  // that a store of devices sells; empty: none

  BIND(UILabel, _title);
  BIND(UILabel, _subtitle);
  BIND(VisualElement, _failed);
  BIND(VisualElement, _plansContainer);
  BIND(UILabel, _upgradeInfo);
  BIND(VisualElement, _upgradeInfoLink);
  BIND(UILabel, _multipleSubscriptionsDisclaimer);
  BIND(UILabel, _disclaimer);
  BIND(UIButton, _subscribeButton);
  BIND(UILabel, _subscribeButtonLabel);
  Ref<const Shop::IapItem> _selected;
  Ref<const ActiveSubscriptionInfo> _active;
  std::vector<Ref<UISubscriptionPlanCell>> _cells;
};

// The ways there from the shop: for those who have no subscription, and for those who have one
class UICashShopSubscriptionCell : public UIView {
  VIEW(UICashShopSubscriptionCell)

 protected:
  void Bind() override;

 private:
  BIND(UIButton, _seePlans);
};
class UICashShopActiveSubscriptionCell : public UIView {
  VIEW(UICashShopActiveSubscriptionCell)

 protected:
  void Bind() override;

 private:
  BIND(UIButton, _manageSubscription);
};

}  // namespace Vaziza::UI
