#pragma once
#include "social/UnseenIndicators.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza {

namespace Shop {
struct ShopPage;
enum class ShopPageIdentifier : int32_t;
}  // namespace Shop

namespace UI {

// A page of the shop: what is featured there, and a tab for each kind of things.
class UITabbedShop : public UINavigationView, public UITabPageViewProvider {
  VIEW(UITabbedShop)

 public:
  static Ref<UITabbedShop> Instantiate(Shop::ShopPageIdentifier page);
  void Reset() override;
  bool DuplicatesView(const UINavigationView& other) const override;

  Ref<UIView> ViewForPage(int index) override;
  Ref<VisualElement> TabForPage(int index) override;
  std::string TabTitleForPage(int index) override;

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  void Load();
  void ShowTabs();
  Indicators::ShopTab TabAt(int index) const;  // the first has what is featured

  BIND(UITabPageView, _tabPageView);
  BIND(VisualElement, _failed);
  Shop::ShopPageIdentifier _shopPageId{};
  Ref<Shop::ShopPage> _shopPage;  // none before it has come
  std::vector<Ref<UITabPageTitleView>> _tabViews;
};

}  // namespace UI

}  // namespace Vaziza
