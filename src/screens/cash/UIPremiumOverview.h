#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {
struct Subscription;
struct SubscriptionFeatureInfo;
namespace Shop {
struct CashShop;
}
}  // namespace Vaziza

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;
class UIUserThumbnail;

// One of the things that members get
class UIPremiumFeatureCell : public UIView {
  VIEW(UIPremiumFeatureCell)

 public:
  static Ref<UIPremiumFeatureCell> Instantiate(const SubscriptionFeatureInfo& feature);

 private:
  BIND(UIImage, _icon);
  BIND(UILabel, _title);
  BIND(UILabel, _description);
};

// What one gets for a subscription: oneself, glad about it, and a line for each thing.
class UIPremiumOverview : public UINavigationView {
  VIEW(UIPremiumOverview)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();

  BIND(VisualElement, _closeButton);
  BIND(UIUserThumbnail, _self);
  BIND(VisualElement, _featuresContainer);
  BIND(UIButton, _seePlansButton);
};

// A plan that the user has
class UIManageSubscriptionPlanCell : public UIView {
  VIEW(UIManageSubscriptionPlanCell)

 public:
  static Ref<UIManageSubscriptionPlanCell> Instantiate(const Subscription& subscription, int32_t goldStipend);

 private:
  BIND(UILabel, _planName);
  BIND(UILabel, _planCaption);
};

// The plans that the user has, and whether they can be changed here.
class UIManageSubscriptionPlan : public UINavigationView {
  VIEW(UIManageSubscriptionPlan)

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Show();

  Ref<const Shop::CashShop> _shop;
  bool _isLoaded = false;

  BIND(UILabel, _currentPlans);
  BIND(VisualElement, _plansContainer);
  BIND(UILabel, _infoLabel);
  BIND(UIButton, _changePlanButton);
  BIND(UILabel, _changePlanLabel);
  BIND(UIButton, _cancelButton);
};

}  // namespace Vaziza::UI
