#pragma once

namespace Vaziza {

class GameItem;

// Where else an item can be had: an entry of its menu.
struct GetFromOtherPlaceConfig {
  std::string Title, IconClass, DeeplinkUrl;

  static GetFromOtherPlaceConfig Grab(std::string_view grabId);
  static GetFromOtherPlaceConfig Marketplace(const GameItem& item);
  static GetFromOtherPlaceConfig SetSale(std::string_view saleId);
  void OpenDeepLink() const;
};

}  // namespace Vaziza
