#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {

namespace Shop {
class ShopPageOffer;
class ShopPageOfferEntry;
}  // namespace Shop

namespace UI {

class UIImage;
class UILabel;

// One of the boxes of a free offer
class UIShopOfferCellBox : public UIView {
  VIEW(UIShopOfferCellBox)

 public:
  void SetUp(const Shop::ShopPageOfferEntry* entry);  // none: it is not there
  void SetDisabled(bool isDisabled);
  void Unload();

 private:
  BIND(UIImage, _boxImage);
};

// Boxes of which the user may open one for nothing, now or soon.
class UIShopOfferCell : public UIRecyclableCell {
  VIEW(UIShopOfferCell)

 public:
  using OnClick = std::function<void(const Ref<Shop::ShopPageOffer>&, const Ref<const Shop::ShopPageOfferEntry>&)>;
  static Ref<UIShopOfferCell> Instantiate(OnClick onClick);
  void Bind(Ref<Shop::ShopPageOffer> offer);
  int SecondsLeft() const;  // rounded up

  void PrepareForReuse() override;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  std::array<UIShopOfferCellBox*, 3> Boxes() const { return {&*_leftBox, &*_centerBox, &*_rightBox}; }
  void MarkSeen();
  void Tick();

  BIND(UILabel, _titleLabel);
  BIND(UIShopOfferCellBox, _leftBox);
  BIND(UIShopOfferCellBox, _centerBox);
  BIND(UIShopOfferCellBox, _rightBox);
  Ref<Shop::ShopPageOffer> _offer;
  OnClick _onClick;
};

}  // namespace UI

}  // namespace Vaziza
