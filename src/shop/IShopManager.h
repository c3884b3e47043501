#pragma once

namespace Vaziza {

class GameItem;

namespace Shop {
class IAPSaleV2;
struct PaymentMethod;

struct ShowSalePopup {  // the servers want the user to see it
  Ref<IAPSaleV2> Sale;
};
}  // namespace Shop

// What can be had in the shop.
class IShopManager {
 public:
  virtual ~IShopManager() = default;
  virtual Task<std::vector<Ref<const GameItem>>> SearchItemsAsync(std::string query, int page) = 0;
  virtual Ref<const Shop::PaymentMethod> PurchaseInProgress() const = 0;  // how it is being paid; none: nothing is
};

}  // namespace Vaziza
