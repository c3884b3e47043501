#pragma once
#include "ui/UIView.h"

namespace Vaziza {

namespace Shop {
struct PaymentCard;
}

namespace UI {

class UIButton;
class UICurrency;
class UIImage;
class UILabel;

// A card that brings gold every day: before it is bought what it gives, afterwards what waits today.
class UIPaymentCardCell : public UIView {
  VIEW(UIPaymentCardCell)

 public:
  static Ref<UIPaymentCardCell> Instantiate(Ref<Shop::PaymentCard> card);

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Tick();
  void UpdatePurchase();
  void Buy();
  void Claim();

  BIND(UIImage, _offerImage);
  BIND(UILabel, _title);
  BIND(UILabel, _additionalValue);
  BIND(VisualElement, _infoIcon);
  BIND(UICurrency, _totalPriceCurrency);
  BIND(VisualElement, _purchaseContainer);
  BIND(UILabel, _rewardsDetailsLabel);
  BIND(UILabel, _rewardsDisclaimerLabel);
  BIND(UILabel, _purchasePrice);
  BIND(UIButton, _purchaseButton);
  BIND(VisualElement, _claimContainer);
  BIND(UILabel, _expiresInLabel);
  BIND(UILabel, _availableInLabel);
  BIND(UIButton, _claimButton);
  BIND(UICurrency, _claimCurrency);
  Ref<Shop::PaymentCard> _card;
};

// What exactly it gives, and when
class UIPaymentCardInfo : public UIView {
  VIEW(UIPaymentCardInfo)

 public:
  static Ref<UIPaymentCardInfo> Instantiate(const Shop::PaymentCard& card);

 protected:
  void Bind() override;

 private:
  BIND(UILabel, _title);
  BIND(UILabel, _description);
  BIND(UIButton, _gotItButton);
};

}  // namespace UI

}  // namespace Vaziza
