#pragma once
#include "ui/lists/UIRecyclableCell.h"

namespace Vaziza {

namespace Shop {
struct ItemCollection;
struct ShopPageLink;
}  // namespace Shop

namespace UI {

class UICurrency;
class UIImage;
class UILabel;

// A small window: a drop, a collection or whatever else has a picture and a name, and leads somewhere.
class UIShopBannerCell : public UIRecyclableCell {
  VIEW(UIShopBannerCell)

 public:
  using OnClick = std::function<void(const Ref<Shop::ShopPageLink>&)>;
  static Ref<UIShopBannerCell> Instantiate(OnClick onClick = nullptr);  // none: the link opens

  void BindShopPageLink(Ref<Shop::ShopPageLink> link);
  void BindItemCollection(const Shop::ItemCollection& collection);
  void BindBanner(const std::string& imageUrl, std::optional<Color> backgroundColor, std::string title,
                  std::function<void()> onPress);

  void PrepareForReuse() override;
  void ForgetCallbacks() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Tick();

  BIND(UIImage, _banner);
  BIND(VisualElement, _scarcityBadge);
  BIND(UIImage, _scarcityIcon);
  BIND(UILabel, _scarcityLabel);
  BIND(UILabel, _title);
  BIND(UICurrency, _price);
  BIND(UILabel, _altPrice);
  BIND(VisualElement, _machine);
  BIND(VisualElement, _newBadge);
  BIND(VisualElement, _eventBadge);
  Ref<Shop::ShopPageLink> _link;
  OnClick _onClick;
  std::function<void()> _onPress;
};

}  // namespace UI

}  // namespace Vaziza
