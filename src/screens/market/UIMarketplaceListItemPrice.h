#pragma once
#include "shop/market/MarketplaceRecords.h"
#include "ui/UIView.h"

namespace Vaziza {
namespace Shop {
struct MarketplaceConfiguration;
}

namespace UI {

class UIButton;
class UICurrency;
class UIImage;
class UILabel;
class UIMarketplaceItemStats;
class UITextField;

// What an item shall cost that the user sells: one number, and what is left of it.
class UIMarketplaceListItemPrice : public UIView {
  VIEW(UIMarketplaceListItemPrice)

 public:
  // A listing that has expired has the item, and the price to begin with.
  static void Open(Ref<const GameItem> item, const Ref<const Shop::MyListing>& expired = nullptr);
  static Ref<UIMarketplaceListItemPrice> Instantiate(Ref<const GameItem> item,
                                                     const Ref<const Shop::MyListing>& expired = nullptr);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void OnStatsLoaded();
  void OnConfigurationLoaded(Ref<const Shop::MarketplaceConfiguration> configuration);
  void Propose(int32_t price);
  void SetPrice(int32_t price);
  void ShowPrice();
  int32_t LowestPrice() const;  // these two: that may be asked
  int32_t HighestPrice() const;
  int32_t AfterTax() const;
  void AskWhether();
  void Offer();

  BIND(UIImage, _image);
  BIND(UIMarketplaceItemStats, _stats);
  BIND(UITextField, _textField);
  BIND(VisualElement, _field);
  BIND(UILabel, _hintLabel);
  BIND(UICurrency, _afterTaxLabel);
  BIND(UIButton, _cancelButton);
  BIND(UIButton, _listButton);
  Ref<const GameItem> _item;
  Ref<const Shop::MyListing> _expired;
  Ref<const Shop::MarketplaceConfiguration> _configuration;  // none: not known, or nobody says
  int32_t _price = 0;
  bool _isTyped = false;  // the price is the user's, not a proposal
};

}  // namespace UI

}  // namespace Vaziza
