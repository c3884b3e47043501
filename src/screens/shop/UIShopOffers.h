#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza {

namespace Shop {
struct CollectionOfferItem;
struct ItemCollection;
}  // namespace Shop
namespace ShopTracking {
struct DropAnalyticsData;
}

namespace UI {

class UIWallet;

// A collection: who wears it stands above, each piece below on its plinth, with its price.
class UIShopOffers : public UINavigationView {
  VIEW(UIShopOffers)

 public:
  static Ref<UIShopOffers> Instantiate(std::string collectionId, uint32_t stock = 0,
                                       Ref<const ShopTracking::DropAnalyticsData> drop = nullptr);
  bool DuplicatesView(const UINavigationView& other) const override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void UpdateContent();
  void SetUpUI(uint32_t stock);
  void OpenOffer(const Ref<const Shop::CollectionOfferItem>& offer);

  BIND(VisualElement, _content);
  BIND(VisualElement, _skeletons);
  BIND(VisualElement, _failed);
  BIND(VisualElement, _closeButton);
  BIND(UIWallet, _wallet);
  std::string _linkId;
  uint32_t _stock = 0;
  Ref<const ShopTracking::DropAnalyticsData> _drop;
  Ref<const Shop::ItemCollection> _itemCollection;  // none before it has come
};

}  // namespace UI

}  // namespace Vaziza
