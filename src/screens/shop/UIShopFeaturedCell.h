/*
 * Declares the large shop cell, which draws one ShopPageLink at a time. Its creator hands over a
 * click callback, then BindShopPageLink is called for each link to show, and PrepareForReuse
 * empties the cell in between.
 */
#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {

namespace Shop {
struct ShopPageLink;
}

namespace UI {

class UIButton;
class UICurrency;
class UIImage;
class UILabel;

// A drop in a large window. Before it starts it says when, and offers to tell the user then.
class UIShopFeaturedCell : public UIRecyclableCell {
  VIEW(UIShopFeaturedCell)

 public:
  using OnClick = std::function<void(const Ref<Shop::ShopPageLink>&)>;
  static Ref<UIShopFeaturedCell> Instantiate(OnClick onClick);
  void BindShopPageLink(Ref<Shop::ShopPageLink> link);

  void PrepareForReuse() override;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  // Runs on each bind and every half second while displayed, so it must stay cheap and repeatable.
  void Tick();
  void SetNotification(bool isWanted);

  BIND(UIImage, _banner);
  BIND(VisualElement, _scarcityBadge);
  BIND(UIImage, _scarcityIcon);
  BIND(UILabel, _scarcityLabel);
  BIND(UILabel, _caption);
  BIND(UILabel, _title);
  BIND(UICurrency, _price);
  BIND(UILabel, _altPrice);
  BIND(UIButton, _notifyButton);
  BIND(VisualElement, _subscribedIcon);
  BIND(VisualElement, _newBadge);
  BIND(VisualElement, _eventBadge);
  BIND(VisualElement, _timerContainer);
  BIND(UILabel, _hoursValue);
  BIND(UILabel, _minutesValue);
  BIND(UILabel, _secondsValue);
  // Null before the first bind and after PrepareForReuse, so Tick and the cell's press check it.
  Ref<Shop::ShopPageLink> _link;
  OnClick _onClick;
};

}  // namespace UI

}  // namespace Vaziza
