#pragma once
#include "analytics/ShopTracking.h"
#include "shop/SaleGroups.h"
#include "ui/UIView.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class UICashShopSaleFooter;
class UIImage;
class UILabel;

// A sale, or a pack with all that comes with it: its picture, what is in it, how long, and the whole price.
class UICashShopSingleSale : public UIView {
  VIEW(UICashShopSingleSale)

 public:
  using Drop = Ref<const ShopTracking::DropAnalyticsData>;
  static Ref<UICashShopSingleSale> Instantiate(const Shop::CashShopSaleEntry& entry,
                                               std::optional<ShopTracking::IapSaleSource> source, Drop drop);

 protected:
  void OnDisplayBegin() override;

 private:
  void PresentSale(Drop drop);
  void PresentGoldPack(const Shop::IapItem& pack);
  void PresentRewards(const Shop::Rewards& rewards, std::function<bool(const GameItem&)> isPremium,
                      std::function<bool(const GameItem&)> isForWeb);
  void Tick();
  void LogSaleImpression();

  BIND(UIImage, _backgroundImage);
  BIND(VisualElement, _rewardsSection);
  BIND(UICashShopSaleFooter, _footer);
  BIND(VisualElement, _timeLeft);
  BIND(UILabel, _timeLeftLabel);
  Ref<const Shop::IAPSaleV2> _sale;  // none for a pack
  std::optional<ShopTracking::IapSaleSource> _source;
};

// Sales of one group, one at a time.
class UICashShopSaleCell : public UIView, public UIPageViewProvider {
  VIEW(UICashShopSaleCell)

 public:
  static Ref<UICashShopSaleCell> Instantiate(Shop::CashShopSaleGroup group,
                                             std::optional<ShopTracking::IapSaleSource> source = std::nullopt,
                                             UICashShopSingleSale::Drop drop = nullptr);
  Ref<UIView> ViewForPage(int index) override;

 protected:
  void Bind() override;

 private:
  BIND(UIPageView, _pageView);
  BIND(UIPageIndicator, _pageIndicator);
  Shop::CashShopSaleGroup _group;
  std::optional<ShopTracking::IapSaleSource> _source;
  UICashShopSingleSale::Drop _drop;
};

}  // namespace Vaziza::UI
