#pragma once
#include "analytics/ShopTracking.h"
#include "core/Newest.h"
#include "shop/CashShopPage.h"
#include "ui/pages/UINavigationView.h"

namespace Vaziza {

namespace Shop {
class IAPSaleV2;
struct CashShop;
}  // namespace Shop

namespace UI {

class UIImage;
class UILabel;
class UIScrollView;

// The till: what is free today, gold, sales, and what else there is for money.
class UICashShop : public UINavigationView {
  VIEW(UICashShop)

 public:
  struct Options {
    CashShopPage Page = CashShopPage::Sales;  // where it begins
    Ref<Shop::IAPSaleV2> Sale{};              // that opens over it
    std::optional<ShopTracking::IapSaleSource> Source{};
  };
  static Ref<UICashShop> Instantiate(Options options);
  static bool ShowPage(CashShopPage page);  // in the one that is on the screen; false if there is none
  bool DuplicatesView(const UINavigationView& other) const override { return dynamic_cast<const UICashShop*>(&other); }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load(std::optional<CashShopPage> page);
  void Show();
  void ShowSales();
  void ShowPacks();
  void ShowPaymentCard();
  void ShowOfferwalls();
  void ShowMisc();
  void ShowSubscription();
  void ScrollTo(CashShopPage page);
  void OpenVault();

  BIND(UIScrollView, _scrollView);
  BIND(VisualElement, _skeletons);
  BIND(VisualElement, _failed);
  BIND(VisualElement, _content);
  BIND(VisualElement, _loyaltyWebShopSection);
  BIND(VisualElement, _dailyRewardsSection);
  BIND(VisualElement, _goldPacksHeaderSection);
  BIND(UILabel, _goldPacksBanner);
  BIND(VisualElement, _goldPacksSection);
  BIND(VisualElement, _salesHeader);
  BIND(VisualElement, _salesSection);
  BIND(VisualElement, _paymentCardSection);
  BIND(VisualElement, _subscriptionSection);
  BIND(VisualElement, _activeSubscriptionSection);
  BIND(VisualElement, _seasonPremiumPassSection);
  BIND(VisualElement, _vault);
  BIND(UIImage, _vaultImage);
  BIND(VisualElement, _offersSection);
  BIND(VisualElement, _miscSection);
  Options _options;
  Ref<const Shop::CashShop> _cashShop;  // none before it has come
  Newest _loading, _offerwalls;
};

}  // namespace UI

}  // namespace Vaziza
