#pragma once
#include "shop/CashShop.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza::UI {

class UIButton;
class UICurrency;
class UIImage;
class UILabel;
class UITextField;

enum class UICashShopOfferConfiguration { Items, Redeem };

// A gold bar: for its price, or how many of it are to become gold again
class UICashShopOfferCell : public UIView {
  VIEW(UICashShopOfferCell)

 public:
  static Ref<UICashShopOfferCell> Instantiate(Shop::CashShopItem offer, UICashShopOfferConfiguration configuration);
  const Shop::CashShopItem& Offer() const { return _offer; }
  int32_t RedeemAmount() const { return _redeemAmount; }
  void ClearRedeemAmount();
  void UpdateOwned();                                      // the user has more or less of it
  void ShowCooldown(int seconds, bool isBuyingAnything);  // until it can be bought again
  std::function<void()> OnPurchase, OnRedeemAmountChanged;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;

 private:
  BIND(UIImage, _image);
  BIND(UILabel, _nameLabel);
  BIND(UILabel, _ownedLabel);
  BIND(UIButton, _purchaseButton);
  BIND(UILabel, _purchaseButtonLabel);
  BIND(UICurrency, _purchaseButtonCurrency);
  BIND(UITextField, _redeemAmountField);
  Shop::CashShopItem _offer{};
  UICashShopOfferConfiguration _configuration{};
  int32_t _owned = 0, _redeemAmount = 0;
};

// All of them, to be bought or to be redeemed
class UICashShopOffers : public UIView {
  VIEW(UICashShopOffers)

 public:
  static Ref<UICashShopOffers> Instantiate(std::vector<Shop::CashShopItem> offers,
                                           UICashShopOfferConfiguration configuration);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void OfferToBuy(const Shop::CashShopItem& offer);
  void Buy(const Shop::CashShopItem& offer);
  void Redeem();
  void ShowReward(const Ref<const GameItem>& reward, const std::string& cooldown);
  void Update();
  int CooldownOf(const std::string& id) const;

  BIND(UILabel, _hint);
  BIND(VisualElement, _purchaseCells);
  BIND(UIButton, _redeemButton);
  BIND(UILabel, _redeemLabel);
  BIND(UICurrency, _redeemCurrency);
  std::vector<Ref<UICashShopOfferCell>> _cells;
  std::map<std::string, Clock::Utc> _cooldowns;  // of each item, and of what is redeemed
};

// Gold bars: gold that is kept, and can be given away.
class UICashShopVault : public UINavigationView, public UITabPageViewProvider {
  VIEW(UICashShopVault)

 public:
  static Ref<UICashShopVault> Instantiate(std::vector<Shop::CashShopItem> goldBarOffers);
  Ref<UIView> ViewForPage(int index) override;
  std::string TabTitleForPage(int index) override;

 protected:
  void Bind() override;

 private:
  BIND(UITabPageView, _pageView);
  std::vector<Shop::CashShopItem> _offers;
};

}  // namespace Vaziza::UI
