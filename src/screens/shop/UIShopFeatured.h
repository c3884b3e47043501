#pragma once
#include "core/Newest.h"
#include "ui/UIView.h"

namespace Vaziza {

namespace Shop {
struct GachaSpinResult;
struct ShopPage;
enum class ShopPageIdentifier : int32_t;
}  // namespace Shop

namespace UI {

class UICollection;
class UICollectionCells;
class UIPullToRefresh;

// What is out and what is to come on a page of the shop: one list, or three beside each other in wide windows.
class UIShopFeatured : public UIView {
  VIEW(UIShopFeatured)

 public:
  static Ref<UIShopFeatured> Instantiate(Shop::ShopPageIdentifier page, Ref<Shop::ShopPage> known = nullptr);
  void SetUp(Shop::ShopPageIdentifier page, Ref<Shop::ShopPage> known = nullptr);  // none: it has to be asked for
  void Refresh(bool isAwaited = false);  // with what the servers say now
  void Reset() override;  // to its beginning
  void SetHeader(const Ref<VisualElement>& header);  // above the list, and scrolls with it if there is only one

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  struct List;
  std::vector<List> Lists() const;
  bool HasOpenedFreeBox(const Shop::GachaSpinResult& spin) const;
  Task<> Fetch(Newest::Turn turn);
  void Show();
  bool ShowFailure(const std::exception_ptr& error);

  BIND(UIPullToRefresh, _pullToRefresh);
  BIND(UICollection, _portrait);
  BIND(VisualElement, _portraitHeader);
  BIND(VisualElement, _landscapeHeader);
  BIND(UICollectionCells, _portraitCells);
  BIND(VisualElement, _landscape);
  BIND(UICollection, _offers);
  BIND(UICollection, _bigLinks);
  BIND(UICollection, _smallLinks);
  BIND(UICollectionCells, _offerLandscapeCells);
  BIND(UICollectionCells, _bigLandscapeCells);
  BIND(UICollectionCells, _smallLandscapeCells);
  std::optional<Shop::ShopPageIdentifier> _shopPageId;
  Ref<Shop::ShopPage> _shopPage;
  Ref<VisualElement> _header;
  Newest _loading;
};

// While nobody knows what there is
class UIShopDropSkeletons : public UIView {
  VIEW(UIShopDropSkeletons)
};

}  // namespace UI

}  // namespace Vaziza
