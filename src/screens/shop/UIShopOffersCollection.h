#pragma once
#include "ui/UIView.h"

namespace Vaziza {

namespace Shop {
struct CollectionOfferItem;
struct ItemCollection;
struct ItemCollectionSection;
struct ItemCollectionStockUpdate;
}  // namespace Shop

namespace UI {

class ShopSectionOfferProvider;
class UIImage;
class UILabel;

// What a collection is: its picture, its name, what is special about it, how long or how many are left.
class UIShopOffersHeader : public UIView {
  VIEW(UIShopOffersHeader)

 public:
  void Show(Ref<const Shop::ItemCollection> collection, uint32_t stock);
  void UpdateStock(uint32_t stock);

 protected:
  void OnDisplayBegin() override;

 private:
  void ShowBadges();
  void Tick();

  BIND(UIImage, _banner);
  BIND(UILabel, _title);
  BIND(VisualElement, _left);
  BIND(VisualElement, _leftIcon);
  BIND(UILabel, _leftLabel);
  BIND(VisualElement, _badges);
  BIND(VisualElement, _hint);
  Ref<const Shop::ItemCollection> _itemCollection;
  uint32_t _stock = 0;  // of all its offers together
};

// What a part of it is
class UIShopSectionHeader : public UIView {
  VIEW(UIShopSectionHeader)

 public:
  static Ref<UIShopSectionHeader> Instantiate(const Shop::ItemCollectionSection& section, bool isFirst);

 private:
  BIND(VisualElement, _separator);
  BIND(UILabel, _titleLabel);
  BIND(UILabel, _descriptionLabel);
  BIND(VisualElement, _hint);
};

// The offers of a collection, part by part. It follows what others buy.
class UIShopOffersCollection : public UIView {
  VIEW(UIShopOffersCollection)

 public:
  using OnTap = std::function<void(const Ref<const Shop::CollectionOfferItem>&)>;
  static Ref<UIShopOffersCollection> Instantiate(Ref<const Shop::ItemCollection> collection, uint32_t stock, OnTap onTap);

 protected:
  void OnDisplayBegin() override;

 private:
  void UpdateStock(const Shop::ItemCollectionStockUpdate& update);

  Ref<const Shop::ItemCollection> _itemCollection;
  Ref<UIShopOffersHeader> _header;
  std::vector<Ref<ShopSectionOfferProvider>> _sections;
};

}  // namespace UI

}  // namespace Vaziza
