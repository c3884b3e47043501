#pragma once
#include "screens/items/ItemInfoPurchaseButtonState.h"
#include "ui/UIView.h"

namespace Vaziza::UI {

class UIButton;
class UICurrency;
class UILabel;
class UITextField;

// Buys what a sheet is about: an item of the shop, or an offer of a collection.
class UIItemInfoPurchaseButton : public UIView {
  VIEW(UIItemInfoPurchaseButton)

 public:
  // The sheet closes once that is over.
  void SetUp(const ItemInfoConfiguration& about, std::function<void()> onClose);
  void Refresh();  // offers begin, end, and sell out

 protected:
  void Bind() override;

 private:
  int32_t SelectedAmount() const;
  void Show(const ItemInfoPurchaseButtonState& state);
  void OnQuantityChange();
  void Press();
  void Buy(int32_t amount);
  Task<> BuyOffer(ItemInfoConfiguration::CollectionItemInfo offered, int32_t amount);
  Task<> BuyItem(Ref<const GameItem> item);
  void CloseSheet();

  BIND(UITextField, _shopQuantityInput);
  BIND(UIButton, _purchaseButton);
  BIND(UILabel, _purchaseButtonLabel);
  BIND(UICurrency, _purchaseButtonCurrency);
  ItemInfoConfiguration _configuration;
  std::function<void()> _onClose;
  std::optional<ItemInfoPurchaseButtonState> _state;
};

// How many more of an offer the user may buy, where that is limited.
class UIItemInfoPurchaseLimit : public UIView {
  VIEW(UIItemInfoPurchaseLimit)

 public:
  void SetUp(const ItemInfoConfiguration& about);

 private:
  BIND(UILabel, _limitInfoLabel);
};

}  // namespace Vaziza::UI
