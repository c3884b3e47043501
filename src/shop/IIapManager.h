#pragma once
#include "engine/device/StorePlugin.h"

namespace Vaziza {

// The store of the device. Products go by its own ids, as servers name them.
class IIapManager {
 public:
  using Product = Engine::StorePlugin::Product;

  virtual ~IIapManager() = default;
  virtual bool IsStoreInitialized() const = 0;  // it has told what it sells, if anything
  virtual const std::vector<Product>& GetAllProducts() const = 0;
  virtual std::optional<Product> GetProduct(std::string_view productId) const = 0;  // none: it doesn't sell that
  virtual std::optional<Product> FindActiveSubscriptionInfo() const = 0;            // that the store knows of

  // Both give false if it can't begin. IShopManager is who to ask.
  virtual bool PurchaseProduct(const std::string& productId, const std::string& saleId,
                               const std::string& description) = 0;
  virtual bool UpgradeSubscription(const std::string& fromProductId, const std::string& toProductId) = 0;
};

namespace Shop {
struct PaymentMethod;

std::string GetInappPrice(std::string_view productId);       // "4,99 €"; "N/A" if the store doesn't sell it
std::string GetDisplayPrice(const PaymentMethod& method);    // of what costs money, or nothing
}  // namespace Shop

}  // namespace Vaziza
