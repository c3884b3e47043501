#pragma once
#include "events/season/Season.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIButton;
class UIImage;
class UILabel;

// A part of what the pass brings: an item, or several that are equally rare.
struct PremiumPassDisplayItem {
  std::vector<Ref<const GameItem>> Items{};
  int64_t Quantity = 0;
};
std::vector<PremiumPassDisplayItem> PremiumPassItems(const PremiumSeasonPass& pass);

class UISeasonPremiumPassItemCell : public UIView {
  VIEW(UISeasonPremiumPassItemCell)

 public:
  static Ref<UISeasonPremiumPassItemCell> Instantiate(const PremiumPassDisplayItem& item);
  static Ref<UISeasonPremiumPassItemCell> Instantiate(const PremiumSeasonPassFeature& feature);

 private:
  BIND(UIImage, _otherIcon);
  BIND(UIImage, _itemIcon);
  BIND(UILabel, _quantityLabel);
};

// The pass of the season: what is in it, what it costs, and the way past it. In the cash shop it is one of the offers.
class UISeasonPremiumPass : public UINavigationView, public IPanelConfigurator {
  VIEW(UISeasonPremiumPass)

 public:
  static void Open();  // if the season has one
  void SetInCashShop(bool isInCashShop);
  std::string_view PanelClass() const override { return "panel-controller-season-premium-pass"; }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Show();
  void Buy();

  BIND(UIImage, _artImage);
  BIND(VisualElement, _closeButton);
  BIND(VisualElement, _mainContainer);
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _subtitleLabel);
  BIND(UILabel, _valueLabel);
  BIND(VisualElement, _smallItems);
  BIND(UIButton, _seeAllButton);
  BIND(UIButton, _buyButton);
  BIND(UILabel, _priceLabel);
  BIND(UIButton, _laterButton);
  BIND(UIButton, _gotItButton);
  Ref<const PremiumSeasonPass> _pass;  // none: there is none
  bool _isInCashShop = false;
};

class UISeasonPremiumPassPerkCell : public UIView {
  VIEW(UISeasonPremiumPassPerkCell)

 public:
  static Ref<UISeasonPremiumPassPerkCell> Instantiate(const PremiumSeasonPassFeature& feature);

 private:
  BIND(UIImage, _perkIcon);
  BIND(UILabel, _perkDescription);
};

// Every reward, then what else one gets.
class UISeasonPremiumPassContents : public UIView {
  VIEW(UISeasonPremiumPassContents)

 public:
  static Ref<UISeasonPremiumPassContents> Instantiate(const PremiumSeasonPass& pass);

 protected:
  void OnDisplayBegin() override;

 private:
  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _rewardsSection);
  BIND(VisualElement, _perksSection);
};

}  // namespace Vaziza::UI
