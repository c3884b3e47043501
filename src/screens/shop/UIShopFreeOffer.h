#pragma once
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza {

namespace Shop {
class Gacha;
class ShopPageOffer;
class ShopPageOfferEntry;
}  // namespace Shop

namespace UI {

// The boxes of a free offer, one on each page. The user may open one of them.
class UIShopFreeOffer : public UINavigationView, public UIPageViewProvider {
  VIEW(UIShopFreeOffer)

 public:
  static Ref<UIShopFreeOffer> Instantiate(Ref<const Shop::ShopPageOffer> offer,
                                          const Ref<const Shop::ShopPageOfferEntry>& entry);
  Ref<UIView> ViewForPage(int index) override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();
  void SetUp(int firstPage);
  void Turn(int page, bool animated);
  void Open(const Ref<const Shop::Gacha>& gacha);

  BIND(UIPageView, _pages);
  BIND(UIPageIndicator, _indicator);
  BIND(VisualElement, _skeletons);
  BIND(VisualElement, _failed);
  BIND(VisualElement, _closeButton);
  Ref<const Shop::ShopPageOffer> _offer;
  std::string _firstGachaId;
  std::vector<Ref<Shop::Gacha>> _gachas;
  double _nextTurn = 0;  // of the pages, by themselves
  bool _isInHand = false;  // the user has touched them, and turns them alone
  bool _isUnseen = false;  // another one has just come
  bool _isOpening = false;
  Connection _seeing;
};

}  // namespace UI

}  // namespace Vaziza
