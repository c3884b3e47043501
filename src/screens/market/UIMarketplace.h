#pragma once
#include "commands/Shop.h"
#include "ui/pages/UINavigationView.h"
#include "ui/pages/UITabPageView.h"

namespace Vaziza::UI {

// Where users sell to each other: what is wanted, all that there is, and what the user sells.
class UIMarketplace : public UINavigationView, private UITabPageViewProvider {
  VIEW(UIMarketplace)

 public:
  using Route = OpenMarketplace::MarketplacePage;
  static Ref<UIMarketplace> Instantiate(Route route);

 protected:
  void OnCreated() override;
  void OnDisplayBegin() override;

 private:
  enum class MarketplacePage { Featured, AllListings, MyListings };
  Ref<Engine::VisualElement> TabForPage(int index) override;
  std::string TabTitleForPage(int) override { return {}; }
  Ref<UIView> ViewForPage(int index) override;

  BIND(UITabPageView, _tabPageView);
  Route _route{};
  Ref<UITabPageTitleView> _myListingsTab;
};

}  // namespace Vaziza::UI
