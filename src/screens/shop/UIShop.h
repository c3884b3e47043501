#pragma once
#include "ui/pages/UINavigationView.h"

namespace Vaziza::UI {

class UIHamburgerButton;
class UIShopFeatured;
class UIShopFeaturesHeader;
class UIWallet;

// The shop's first page: a shelf with what there is, and windows with what is new.
class UIShop : public UINavigationView {
  VIEW(UIShop)

 public:
  void Reset() override;
  bool DuplicatesView(const UINavigationView& other) const override { return dynamic_cast<const UIShop*>(&other); }

 protected:
  void Bind() override;
  void OnDisplayBegin() override;

 private:
  BIND(UIWallet, _wallet);
  BIND(UIHamburgerButton, _hamburgerButton);
  BIND(UIShopFeaturesHeader, _features);
  BIND(UIShopFeatured, _drops);
  std::vector<Connection> _news;
};

}  // namespace Vaziza::UI
