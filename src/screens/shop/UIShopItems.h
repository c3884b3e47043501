#pragma once
#include "ui/UIView.h"

namespace Vaziza {

struct ItemInfoConfiguration;
namespace Shop {
struct ShopItemEntry;
enum class ShopPageIdentifier : int32_t;
}

namespace UI {

class ShopItemsProvider;
class UICollectionCells;
class UIMyItemsFilters;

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
  void SetUpFilters(const std::vector<Ref<Shop::ShopItemEntry>>& entries);

  BIND(UIMyItemsFilters, _uiFilters);
  BIND(UICollectionCells, _itemCells);
  Ref<ShopItemsProvider> _provider;
};

// In the room designer, if this view of the shop is open there: it closes with it.
void ShowItemOfShop(const Engine::VisualElement& shop, ItemInfoConfiguration about);

}  // namespace UI

}  // namespace Vaziza
