#pragma once
#include "events/season/Season.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UICurrency;
class UILabel;
class UIScrollView;

// Tiers for gold: how far, what is on the way there, and what it costs.
class UISeasonPurchaseTier : public UIView {
  VIEW(UISeasonPurchaseTier)

 public:
  static void Open(int32_t targetTier);  // on the whole way, from 1
  static Ref<UISeasonPurchaseTier> Instantiate(int32_t targetTier);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Show();
  void Move(int32_t by);
  void Buy();
  std::optional<CurrencyCost> Price(const Season& season) const;  // none: they aren't for sale

  BIND(UILabel, _descriptionLabel);
  BIND(UIButton, _minusButton);
  BIND(UIButton, _plusButton);
  BIND(UILabel, _tierCountLabel);
  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _rewardsContainer);
  BIND(UIButton, _cancelButton);
  BIND(UIButton, _purchaseButton);
  BIND(UICurrency, _price);
  int32_t _targetTier = 0, _count = 0;  // so many tiers are to be bought
};

}  // namespace Vaziza::UI
