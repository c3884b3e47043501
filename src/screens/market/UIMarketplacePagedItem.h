#pragma once
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UIPageView.h"

namespace Vaziza::UI {

class MarketplaceItemsProvider;

// The items of a list, one page each. The next ones are asked for when the last is reached.
class UIMarketplacePagedItem : public UINavigationView, private UIPageViewProvider {
  VIEW(UIMarketplacePagedItem)

 public:
  static Ref<UIMarketplacePagedItem> Instantiate(int index, Ref<MarketplaceItemsProvider> items);

 protected:
  void OnCreated() override;
  void Bind() override;
  void OnDispose() override;

 private:
  Ref<UIView> ViewForPage(int index) override;
  void AddPages();
  void LoadMoreIfNeeded();

  BIND(UIPageView, _pageView);
  Ref<MarketplaceItemsProvider> _items;
  Connection _loaded;
};

}  // namespace Vaziza::UI
