#pragma once

namespace Vaziza {

class GameItem;

// What can be had in the shop.
class IShopManager {
 public:
  virtual ~IShopManager() = default;
  virtual Task<std::vector<Ref<const GameItem>>> SearchItemsAsync(std::string query, int page) = 0;
};

}  // namespace Vaziza
