#pragma once
#include "analytics/ShopTracking.h"
#include "core/Newest.h"
#include "items/CurrencyCost.h"
#include "l10n/strings/screens/cash.h"
#include "ui/UIView.h"

namespace Vaziza {

namespace Shop {
class IAPSaleV2;
struct PaymentMethod;
}  // namespace Shop

namespace UI {

class UIButton;
class UICurrency;
class UILabel;

using PaymentMethods = std::vector<Ref<const Shop::PaymentMethod>>;

// Buys a sale or a pack in one way, or asks in which. No button buys while another purchase runs.
class UICashShopSalePurchaseButton : public UIView {
  VIEW(UICashShopSalePurchaseButton)

 public:
  struct Offer {
    PaymentMethods Methods{};  // none: there is no such button
    std::string SaleId{};      // empty: it is a pack
    Ref<const ShopTracking::DropAnalyticsData> Drop{};
    bool IsSecond = false;            // a quieter one below the first
    bool IsUsingWebPurchase = false;  // which that one is for
  };
  void Bind(Offer offer);
  void BindComingSoon() { BindState(Strings::coming_soon); }
  void BindState(LocalizedString text);  // in which nobody can buy

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  struct Contents {
    std::string Text{};
    std::optional<CurrencyCost> Cost{};
    bool HasArrow = false;
  };
  Contents GetContents() const;
  void UpdatePurchase();
  void Press();
  void InitiatePurchase(const Ref<const Shop::PaymentMethod>& method);
  static Task<> PurchaseAsync(Ref<const Shop::PaymentMethod> method, Offer offer, std::string description);

  BIND(UIButton, _purchaseButton);
  BIND(UILabel, _priceLabel);
  BIND(UICurrency, _currency);
  BIND(VisualElement, _carrow);
  Offer _offer;
  std::optional<LocalizedString> _state;  // none: it can be bought
  Newest _descriptors;
};

// The buttons below a sale or a pack: the web first, or else the store, and below it what else there is.
class UICashShopSaleFooter : public UIView {
  VIEW(UICashShopSaleFooter)

 public:
  using Offer = UICashShopSalePurchaseButton::Offer;
  void BindSale(const Shop::IAPSaleV2& sale, Ref<const ShopTracking::DropAnalyticsData> drop);
  void UpdateTime(const Shop::IAPSaleV2& sale);  // it may have begun or ended meanwhile
  void BindMethods(const PaymentMethods& methods, std::string saleId = {},
                   Ref<const ShopTracking::DropAnalyticsData> drop = nullptr);

  static std::pair<Offer, Offer> Split(const PaymentMethods& methods);  // for the two buttons

 private:
  enum class State { Coming, Running, Ended };
  static State StateOf(const Shop::IAPSaleV2& sale);

  BIND(UICashShopSalePurchaseButton, _topButton);
  BIND(UICashShopSalePurchaseButton, _bottomButton);
  Ref<const ShopTracking::DropAnalyticsData> _drop;
  std::optional<State> _state;
};

}  // namespace UI

}  // namespace Vaziza
