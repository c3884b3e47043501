#pragma once
#include "ui/UIView.h"

namespace Vaziza {

namespace Shop {
enum class ShopPageIdentifier : int32_t;
}

namespace UI {

class ShopItemsProvider;
class UICollectionCells;

// The things on one tab of the shop, and what narrows them down.
class UIShopItems : public UIView {
  VIEW(UIShopItems)

 public:
  static Ref<UIShopItems> Instantiate(Shop::ShopPageIdentifier page, std::string tabId);
  void Reset() override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void SetUpFilters();

  BIND(UICollectionCells, _itemCells);
  BIND(VisualElement, _filters);
  Ref<ShopItemsProvider> _provider;
};

}  // namespace UI

}  // namespace Vaziza
